using System.Text.Json;
using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Progress in events: the attendance calendar, which gives a present for each day on which the player logs
/// in, and exchanges of items for rewards.</summary>
[Saved("events")]
sealed class EventLog : PlayerState
{
    const string Calendar = "ATTEND_28", Exchange = "ITEM_CHANGE";

    /// <summary>On how many days the player has signed in since the current attendance calendar began. Days beyond its end
    /// count for the next one, which begins when all presents of this one are taken.</summary>
    public int Days { get; set; }

    /// <summary>How many presents the player has claimed from the current attendance calendar.</summary>
    public int Presents { get; set; }

    /// <summary>The last day on which the player was online, as numbered by `Morning.DayOf`.</summary>
    public long LastDay { get; set; }

    /// <summary>How often the player has used each event in which he can exchange items, by `EVENT_SEQ`.</summary>
    public SortedDictionary<int, int> Exchanged { get; } = [];

    // --- Attendance

    [OnDeed]
    static void Come(Player player, SignedIn deed) => player.Get<EventLog>().Attend(isSigningIn: true);

    // Counts the current day in the attendance calendar. Also called for players who are already online when a day
    // begins.
    void Attend(bool isSigningIn = false)
    {
        if (Morning.DayOf(Tx) == LastDay || EventOf(Calendar) is not { } calendar)
            return;
        LastDay = Morning.DayOf(Tx);
        Days++;
        TurnPage(calendar);
        if (isSigningIn)
            Player.Get<AchievementLog>().CountQuietly(new Attended());
        else
            Player.Did(new Attended());
    }

    // Begins the next attendance calendar if the player has all presents of this one and has signed in after its end.
    void TurnPage(EventInfo calendar)
    {
        if (Presents >= calendar.MAX_VALUE && Days > calendar.MAX_VALUE)
            (Days, Presents) = (Days - calendar.MAX_VALUE, 0);
    }

    EventInfo? EventOf(string type) => Tx.Tables.Where((EventInfo row) => row.EVENT_TYPE, type).FirstOrDefault();

    EventReward[] LinesOf(int eventSeq) => [.. Tx.Tables.Where((EventReward row) => row.EVENT_SEQ, eventSeq)];

    Lua1 Describe(string? type)
    {
        if (type != Calendar || EventOf(Calendar) is not { } calendar)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        Attend();
        return new()
        {
            EVENT_INFO = calendar, REWARDS = LinesOf(calendar.EVENT_SEQ),
            USER_EVENT = new()
            {
                USER_SEQ = Player.UserSeq, EVENT_TYPE = Calendar, EVENT_SEQ = calendar.EVENT_SEQ,
                INT_VALUE = Math.Min(Days, calendar.MAX_VALUE), RECEIVE_GOAL = Presents, NOW_DAY = Morning.DayOf(Tx),
            },
        };
    }

    Lua1 TakePresent(string? type)
    {
        var calendar = Describe(type);
        if (Presents >= Days)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "오늘 선물은 이미 받았습니다. 내일 또 오세요.");
        Presents++;
        Give(calendar.REWARDS!.Where(line => line.GOAL == Presents), calendar.EVENT_INFO!.EVENT_SEQ);
        TurnPage(calendar.EVENT_INFO);
        return Describe(type);
    }

    List<Reward> Give(IEnumerable<EventReward> lines, int eventSeq)
    {
        List<Reward> given = [];
        foreach (var line in lines)
        {
            var goods = Goods.From(line.REWARD_TYPE!, line.REWARD_VALUE, line.REWARD_CNT);
            Player.Grant(goods, new("EVENT", eventSeq), WhenFull.Mail);
            given.Add(goods.ToReward());
        }
        Player.Push(new("CHECK_NEW_EVENT"), topic: "CHECK_NEW_EVENT");
        return given;
    }

    // --- Exchanges

    // Returns the exchange offers of an event, and how often the player has used them. `key` is the event's STR_VALUE.
    UserWorldSummary[] Exchanges(string key) =>
    [
        .. from row in Tx.Tables.Where((EventInfo row) => row.EVENT_TYPE, Exchange)
           where (row.STR_VALUE ?? "") == key
           select new UserWorldSummary
           {
               EVENT_INFO = row, REWARDS = LinesOf(row.EVENT_SEQ),
               USER_EVENT = new()
               {
                   USER_SEQ = Player.UserSeq, EVENT_TYPE = Exchange, EVENT_SEQ = row.EVENT_SEQ,
                   RECEIVE_GOAL = Exchanged.GetValueOrDefault(row.EVENT_SEQ),
               },
           },
    ];

    List<Reward> Trade(int eventSeq)
    {
        var (made, lines) = (Exchanged.GetValueOrDefault(eventSeq), LinesOf(eventSeq));
        if (Tx.Tables.Where((EventInfo row) => (row.EVENT_TYPE, row.EVENT_SEQ), (Exchange, eventSeq)).FirstOrDefault() is not { } row
            || row.MAX_VALUE >= 0 && made >= row.MAX_VALUE)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "더는 바꿀 수 없습니다.");
        foreach (var cost in lines.Where(line => line.GOAL == 0))
            Player.Pay(Goods.From(cost.REWARD_TYPE!, cost.REWARD_VALUE, cost.REWARD_CNT));
        Exchanged[eventSeq] = made + 1;
        return Give(lines.Where(line => line.GOAL > 0), eventSeq);
    }

    bool CanTrade(UserWorldSummary offer)
        => (offer.EVENT_INFO!.MAX_VALUE < 0 || offer.USER_EVENT!.RECEIVE_GOAL < offer.EVENT_INFO.MAX_VALUE)
            && offer.REWARDS!.Where(line => line.GOAL == 0)
                .All(cost => Player.CanPay(Goods.From(cost.REWARD_TYPE!, cost.REWARD_VALUE, cost.REWARD_CNT)));

    EVENT_CHECK Check()
    {
        Attend();
        static string Yes(bool isSo) => isSo ? "Y" : "N";
        return new()
        {
            ATTEND_28 = Yes(EventOf(Calendar) != null), ATTEND_28_REWARD = Yes(Presents < Days),
            ITEM_CHANGE = Yes(EventOf(Exchange) != null), ITEM_CHANGE_REWARD = Yes(Exchanges("").Any(CanTrade)),
            LVUP_PKG_REWARD = Yes(Player.Get<LevelPackages>().HasGoods), FLATRATE_1_REWARD = Yes(Player.Get<Passes>().HasGoods),
        };
    }

    // --- Handlers of client calls. Those for Lua scripts reply with JSON text.

    static EventLog Of(Call call) => call.Player.Get<EventLog>();
    static string Write<T>(T answer) => JsonSerializer.Serialize(answer, Json.Wire);

    [Handler]
    static user.get_all_access_event_info_res CheckAll(Call call, string data) => new() { _0 = Of(call).Check() };

    [Handler(Script = "user.get_all_access_event_info__lua__")]
    static string CheckAllForScript(Call call, string data) => Write(Of(call).Check());

    [Handler]
    static user.get_event_reward_info_res DescribeEvent(Call call, string data) => new() { _0 = Of(call).Describe(data) };

    [Handler(Script = "user.get_event_reward_info__lua__")]
    static string DescribeForScript(Call call, string data) => Write(Of(call).Describe(data));

    [Handler]
    static user.receive_event_reward_res Receive(Call call, string data) => new() { _0 = Of(call).TakePresent(data) };

    [Handler(Script = "user.receive_event_reward__lua__")]
    static string ReceiveForScript(Call call, string data) => Write(Of(call).TakePresent(data));

    [Handler]
    static user.get_user_change_event_res ListExchanges(Call call, string data) => new() { _0 = Of(call).Exchanges("") };

    [Handler(Script = "user.get_user_change_event__lua__")]
    static string ListForScript(Call call, string data) => Write(Of(call).Exchanges(""));

    [Handler]
    static user.get_user_change_event_strvalue_res ListKeyed(Call call, string data) => new() { _0 = Of(call).Exchanges(data) };

    [Handler]
    static user.receive_item_change_event_res Change(Call call, int eventSeq)
        => new() { _0 = true, _1 = [.. Of(call).Trade(eventSeq)] };

    [Handler(Script = "user.receive_item_change_event__lua__")]
    static string ChangeForScript(Call call, int eventSeq) => Write(Of(call).Trade(eventSeq));
}
