using RC;

namespace Larkfield;

// The challenges that are open only at certain times.
public partial class DungeonDataManager
{
    const int Today = 0, Yesterday = -1;

    // Today's and yesterday's challenges by `CHALLENGE_SEQ`, in the server's order. They are separate objects from the
    // rows of the table CHALLENGE.
    OrderedDictionary<int, rk.Challenge>? time_d_dic, time_yesterDay_dic;

    public override void InitUser() => LoadTimeDungeonList(() =>
    {
        LoadYesterDayTimeDungeonList(base.InitUser);
        LoadInfiniteTowerLayerAllUnits(null);
    });

    public void LoadTimeDungeonList(Action? cb) => LoadTimes(Today, list => time_d_dic = list, cb);
    public void LoadYesterDayTimeDungeonList(Action? cb) => LoadTimes(Yesterday, list => time_yesterDay_dic = list, cb);

    static void LoadTimes(int day, Action<OrderedDictionary<int, rk.Challenge>> take, Action? cb)
        => dungeon.get_time_dungeon_list(Server, day, OnReply<dungeon.get_time_dungeon_list_res>(reply =>
        {
            var list = new OrderedDictionary<int, rk.Challenge>();
            foreach (var challenge in reply.list ?? [])
                list[challenge.CHALLENGE_SEQ] = challenge;
            take(list);
            cb?.Invoke();
        }));

    /// <summary>Returns the challenge with today's opening hours, or null if it doesn't open today.</summary>
    public rk.Challenge? getChallengeInfo(int seq) => time_d_dic?.GetValueOrDefault(seq);
    public rk.Challenge? getYesterDayChallengeInfo(int seq) => time_yesterDay_dic?.GetValueOrDefault(seq);
    public OrderedDictionary<int, rk.Challenge>? getTimeDungeonDic() => time_d_dic;

    /// <summary>Returns the challenges of a type. For weekday dungeons, only the first open one of each
    /// difficulty.</summary>
    public List<rk.Challenge> getChallengeListByType(string type)
    {
        var rows = MainDataProvider.getChallengeProvider()?.getChallengeListByType(type) ?? [];
        return type != "WEEK_DUNGEON" ? rows
            : [.. rows.Where(row => getChallengeInfo(row.CHALLENGE_SEQ)?.IsInWindow(0) == true).DistinctBy(row => row.DIFFICULTY)];
    }

    public List<rk.Challenge> getSingleDungeonList()
        => MainDataProvider.getChallengeProvider()?.getChallengeListByType("SINGLE") ?? [];
    public List<rk.Challenge> getChallengeSelectList() => MainDataProvider.getChallengeProvider()?.getChallengeSelectList() ?? [];
    public List<rk.ChallengeGroup>? getWeekDungeonList() => null;
    public List<rk.ChallengeGroup>? getChallengeGroupListByType(string chg_type) => null;

    /// <summary>Whether the player can buy the rewards of dungeon entries left unused yesterday.</summary>
    public bool CheckRetrieve() => MainDataManager.getTryCountDataManager()?.GetRetrieveList() is { Count: > 0 };
}
