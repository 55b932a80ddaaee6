using vw;

namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: RaidStatisticsPopup

public partial class RaidDataManager
{
    public static rk.Raid? SELECTED_RAID { get; set; }
    public List<rk.Mode> getModeSelectList() =>
    [
        .. (MainDataProvider.getDungeonProvider()?.getDungeonSelectList() ?? [])
            .Select(row => new rk.Mode(row.MODE_TYPE, row.DUNGEON_IDX, row.TYPE)),
        .. (MainDataProvider.getRaidProvider()?.getRaidSelectList() ?? [])
            .Select(row => new rk.Mode(row.MODE_TYPE, row.RAID_IDX, row.TYPE)),
    ];
    public void waitRaid(bool isDirect) => Awaited.Tell();
    public void cancelRaid(int raid_idx) => Awaited.Tell();
    public void _enterRaid(SceneObject? MatchingPopup) => Awaited.Tell();
    public void sendLoadingDoneMsg() => Awaited.Tell();
    public bool readyUser(long user_seq) => false;
    public void beginRaid() => Awaited.Tell();
    public void setReadyToFight(string? users) => Awaited.Tell();
}

public static partial class DiceRewardManager
{
    public static void diceResult(SessionMessage m) => Awaited.Tell(m);
    public static void ShowDiceRewardPopup(SessionMessage m) => Awaited.Tell(m);
    public static void ShowStageDiceResultPopup(string? rewards, Action done) => Awaited.Tell();
}
