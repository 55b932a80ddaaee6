using Larkfield;

namespace rk;

public partial class Emblem
{
    /// <summary>Returns the emblem's sprite name. Empty for 0 (no emblem) and for an unknown emblem.</summary>
    internal static string SpriteOf(int emblemIdx)
        => emblemIdx == 0 ? "" : MainDataProvider.getEmblemProvider()?.getInfo(emblemIdx)?.SPRITE ?? "";
}

public partial class GuildEmblem
{
    public Emblem? EMBLEM => e ??= MainDataProvider.getEmblemProvider()?.getInfo(EMBLEM_IDX);
}
