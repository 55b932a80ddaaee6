using RC;

namespace Larkfield;

/// Dungeons, and those that are open at certain hours.
public partial class DungeonDataManager : DataManager
{
    const int Today = 0, Yesterday = -1;

    public List<rk.Challenge> TimeDungeons { get; private set; } = [];
    public List<rk.Challenge> TimeDungeonsOfYesterday { get; private set; } = [];

    public override Type getDataType() => typeof(rk.Stage);

    /// With today's hours; none when it doesn't open today.
    public rk.Challenge? getChallengeInfo(int seq) => TimeDungeons.Find(today => today.CHALLENGE_SEQ == seq);

    public override void InitUser()
        => LoadTimeDungeons(Today, today =>
        {
            TimeDungeons = today;
            LoadTimeDungeons(Yesterday, yesterday =>
            {
                TimeDungeonsOfYesterday = yesterday;
                base.InitUser();
            });
        });

    static void LoadTimeDungeons(int day, Action<List<rk.Challenge>> take)
        => dungeon.get_time_dungeon_list(Server, day,
            OnReply<dungeon.get_time_dungeon_list_res>(reply => take([.. reply.list ?? []])));
}
