using Larkfield;

namespace rk;

public partial class Emblem
{
    /// <summary>The emblem's sprite; empty for 0, which means none, and for an unknown one.</summary>
    internal static string SpriteOf(int emblemIdx)
        => emblemIdx == 0 ? "" : MainDataProvider.getEmblemProvider()?.getInfo(emblemIdx)?.SPRITE ?? "";
}

public partial class GuildEmblem
{
    public Emblem? EMBLEM => e ??= MainDataProvider.getEmblemProvider()?.getInfo(EMBLEM_IDX);
}
