using Larkfield;

namespace rk;

public partial class UserGuildTree
{
    /// The row of the tree's level.
    public GuildTree? GUILD_TREE => MainDataProvider.getGuildTreeProvider()?.getInfo(TREE_LEVEL);
}
