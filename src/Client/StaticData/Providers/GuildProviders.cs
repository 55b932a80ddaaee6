namespace Larkfield;

/// <summary>The castles that guilds fight for.</summary>
public class GuildCastleProvider() : DataProviderDicInt<rk.GuildCastle>(row => row.CASTLE_IDX)
{
    public override string RESOURCE_NAME => "GUILD_CASTLE";

    /// <summary>Sorts the castles by camp, and returns the first one.</summary>
    public rk.GuildCastle? getFirstInfo()
    {
        list = [.. list.OrderBy(row => row.CAMP)];
        return list.FirstOrDefault();
    }
}

/// <summary>Guild skills, with one row per level. SKILL_IDX is also the index of the buff that the level
/// grants.</summary>
public class GuildSkillProvider() : DataProviderDicInt<rk.GuildSkill>(row => row.SKILL_IDX)
{
    readonly Dictionary<int, List<rk.GuildSkill>> groupDic = [];

    public override string RESOURCE_NAME => "GUILD_SKILL";

    public override void InitSerial()
    {
        foreach (var row in list)
            if (MainDataProvider.getBuffProvider()?.GetStatIdx(row.SKILL_IDX) is > 0 and var stat)
                VLUtil.AddDicList(groupDic, stat, row);
    }

    /// <summary>Returns all levels of the guild skill that raises the stat.</summary>
    public List<rk.GuildSkill> getGroupListByIdx(int stat_idx) => groupDic.GetValueOrDefault(stat_idx) ?? [];
}

/// <summary>The levels that a guild's tree can reach, each with its cost, growth time and model.</summary>
public class GuildTreeProvider() : DataProviderDicInt<rk.GuildTree>(row => row.TREE_IDX)
{
    public override string RESOURCE_NAME => "GUILD_TREE";
}

/// <summary>The actions with which players care for the guild tree.</summary>
public class GuildTreeActionProvider() : DataProviderDicInt<rk.GuildTreeAction>(row => row.TREE_ACTION_IDX)
{
    public override string RESOURCE_NAME => "GUILD_TREE_ACTION";
}
