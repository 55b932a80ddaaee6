namespace Larkfield;

/// Challenges and the floors of the infinite tower.
public partial class ChallengeProvider() : DataProviderDicIntPK<rk.Challenge>("CHALLENGE_SEQ")
{
    public override string RESOURCE_NAME => "CHALLENGE";
}

/// Party dungeons.
public partial class DungeonProvider() : DataProviderDicInt<rk.Dungeon>(row => row.DUNGEON_IDX)
{
    public override string RESOURCE_NAME => "DUNGEON";
}

/// Raids.
public partial class RaidProvider() : DataProviderDicInt<rk.Raid>(row => row.RAID_IDX)
{
    public override string RESOURCE_NAME => "RAID";
}

/// PvP modes.
public partial class PvpProvider() : DataProviderDicInt<rk.Pvp>(row => row.PVP_IDX)
{
    public override string RESOURCE_NAME => "PVP";
}

/// What heroes wear in PvP stages.
public partial class PvpEquipProvider : DataProviderQueryCached<rk.PvpEquip>
{
    public override string RESOURCE_NAME => "PVP_EQUIP";
}
