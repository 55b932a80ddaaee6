namespace Larkfield;

/// The castles that guilds fight for.
public partial class GuildCastleProvider() : DataProviderDicInt<rk.GuildCastle>(row => row.CASTLE_IDX)
{
    public override string RESOURCE_NAME => "GUILD_CASTLE";
}

/// Skills of guilds.
public partial class GuildSkillProvider() : DataProviderDicInt<rk.GuildSkill>(row => row.SKILL_IDX)
{
    public override string RESOURCE_NAME => "GUILD_SKILL";
}

/// The guild tree by level.
public partial class GuildTreeProvider() : DataProviderDicInt<rk.GuildTree>(row => row.TREE_IDX)
{
    public override string RESOURCE_NAME => "GUILD_TREE";
}

/// How the guild tree is cared for.
public partial class GuildTreeActionProvider() : DataProviderDicInt<rk.GuildTreeAction>(row => row.TREE_ACTION_IDX)
{
    public override string RESOURCE_NAME => "GUILD_TREE_ACTION";
}
