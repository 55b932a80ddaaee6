namespace Larkfield;

/// Raids.
public partial class RaidDataManager : DataManager
{
    public override Type getDataType() => typeof(rk.Raid);

    /// Tells who hurt the boss, the most first, and the player's rewards by their kind.
    public void getFieldBossResult(int bossIdx, Action<List<rk.UserDamageInfo>?, Dictionary<string, rk.DiceReward[]>?> cb)
        => RC.raid.get_field_boss_result(Server, bossIdx,
            OnReply<RC.raid.get_field_boss_result_res>(reply => cb(reply.list?.ToList(), reply.rewards)));
}
