using System.Globalization;

namespace Larkfield.LocalWorld;

/// <summary>Sends a mail to players who weren't there when the result of a stage or match was shown, because they had lost
/// the connection or closed the game. Otherwise they would never learn how it was counted, and what they have won.</summary>
static class MissedEnds
{
    // How many kinds of items a mail names. More wouldn't fit.
    const int MostItems = 6;

    // How many seconds the client may need from the request of the result until the player sees it.
    const int TimeToShow = 2;

    [OnDeed]
    static void TellLeaver(Player player, MatchLeft deed)
    {
        if (player.IsOnline || player.Tx.Find<Doll>(player.UserSeq) != null)
            return;
        var (paid, stageIdx) = (player.Get<PaidEntry>(), deed.Match.Plan.StageIdx);
        if (deed.Match.Plan.Type == "PVP")
        {
            paid.TryCntIdx = 0;
            Write(player, stageIdx, "끝나기 전에 자리를 비우셔서 진 싸움으로 적혔어요.");
            return;
        }
        var isGivenBack = paid.Settle(mayForgive: false);
        TellInterrupted(player, stageIdx, isGivenBack);
    }

    /// <summary>Writes to a player who can't continue in a stage whether he has his entry back. `isGivenBack` is null if
    /// it was free.</summary>
    internal static void TellInterrupted(Player player, int stageIdx, bool? isGivenBack)
        => Write(player, stageIdx, isGivenBack switch
        {
            true => "중간에 끊겨서 입장 횟수를 돌려드렸어요.",
            false => "중간에 끊겼지만 입장 횟수는 그대로 세었어요.",
            null => "끝나기 전에 자리를 비우셨어요.",
        });

    // The player has closed the game before its window with the result could open.
    [OnDeed]
    static void NoteUnseenResult(Player player, SignedOut deed)
    {
        var report = player.Get<StageReport>();
        report.IsRead &= report.ReadAt + TimeToShow <= player.Tx.Now;
    }

    // The stage ended while the player's client was gone, but before the hero was taken out of it.
    [OnDeed]
    static void TellResult(Player player, SignedIn deed)
    {
        var report = player.Get<StageReport>();
        if (report.Number == 0 || report.IsRead)
            return;
        (report.IsRead, report.ReadAt) = (true, 0);
        var outcome = report.Result switch { 1 => "승리로", 0 => "무승부로", _ => "패배로" };
        var gains = Describe(player.Tx.Tables, report.Gains);
        Write(player, report.StageIdx, $"자리를 비우신 사이에 {outcome} 끝났어요."
            + (gains == "" ? "" : $"\n그사이 얻으신 것: {gains}"));
    }

    // Lists gold, experience and the like, and then the last items that the player has got, because the prizes come at the end.
    static string Describe(Tables tables, List<Goods> gains)
    {
        var items = gains.FindAll(goods => goods.Type == Goods.ItemType).ConvertAll(goods => NameOf(tables, goods));
        var others = gains.FindAll(goods => goods.Idx == 0).ConvertAll(goods => NameOf(tables, goods));
        return string.Join(", ", others.Concat(items.TakeLast(MostItems))) + (items.Count > MostItems ? " 등" : "");
    }

    static string NameOf(Tables tables, Goods goods)
    {
        var amount = goods.Amount.ToString("#,0", CultureInfo.InvariantCulture);
        if (tables.Find<rk.Item>(goods.Idx) is { } item)
            return Announcements.NameOf(item) + (goods.Amount > 1 ? $" {amount}개" : "");
        var name = tables.Find<rk.UserResourceType>(goods.Type)?.RESOURCE_NAME ?? tables.Find<rk.TypeInfo>(goods.Type)?.NAME;
        return $"{name?.Split('|')[0]} {amount}";   // The name may be followed by a description.
    }

    static void Write(Player player, int stageIdx, string text) => player.Mailbox().Send(new()
    {
        From = "집배 종달새",
        Text = $"{player.Tx.World.Places.Find(stageIdx)?.STAGE_NAME}: {text}",
    });
}
