using Larkfield;

namespace rk;

public partial class Emblem
{
    /// <summary>Empty for none, which is 0, and for one that doesn't exist.</summary>
    internal static string SpriteOf(int emblemIdx)
        => emblemIdx == 0 ? "" : MainDataProvider.getEmblemProvider()?.getInfo(emblemIdx)?.SPRITE ?? "";
}

public partial class GuildEmblem
{
    public Emblem? EMBLEM => e ??= MainDataProvider.getEmblemProvider()?.getInfo(EMBLEM_IDX);
}
