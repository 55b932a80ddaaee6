using System.Text.Json;
using RC;

namespace Larkfield.LocalWorld;

/// <summary>A prize for which the players of a party roll dice.</summary>
[Saved("dice_rolls")]
sealed class DiceRoll : Entity
{
    public List<long> Players { get; init; } = [];
    public Goods Prize { get; init; }

    /// <summary>When the roll ends, in Unix seconds. Players who haven't answered by then count as having
    /// passed.</summary>
    public long EndsAt { get; set; }

    /// <summary>The number that each player has rolled, or 0 for one who passed.</summary>
    public Dictionary<long, int> Answers { get; init; } = [];

    /// <summary>The players for whom the roll was extended, because they had been gone.</summary>
    public HashSet<long> Returned { get; init; } = [];

    public string DiceKey => $"{Seq}";
}

/// <summary>Dice rolls for loot. Each player can roll once or pass. The highest number wins, and all players are told
/// the winner. Open rolls survive a server restart.</summary>
public static class DiceRolls
{
    const int Highest = 100;

    // How many seconds a player has to roll the dice or pass. This is the client's countdown plus some time for slow
    // connections.
    const int AnswerTime = 33;

    /// <summary>Picks the loot for which the players of a stage will roll dice.</summary>
    public static List<Goods> PrizesOf(Transaction tx, int stageIdx)
        => [.. tx.Tables.Where((rk.Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE), ("DICE", $"{stageIdx}"))
            .GroupBy(row => row.SYSTEM_KEY).Select(choice => Goods.From(tx.Chance.Pick(choice.ToList()), level: 1))];

    /// <summary>Starts a dice roll for a prize while the stage is still running. The client shows it without
    /// interrupting the fight.</summary>
    public static void Open(Transaction tx, IEnumerable<long> players, Goods prize)
    {
        var roll = Begin(tx, players, prize);
        foreach (var player in roll.Players.Select(tx.GetPlayer))
            Ask(player, roll);
    }

    static void Ask(Player player, DiceRoll roll) => player.Push(new("DICE_REWARD", roll.Prize.Type)
    {
        StringValue = roll.DiceKey, IntValue = roll.Prize.ToReward().REWARD_VALUE,
    });

    // Asks a player again who has started the client anew during a roll.
    [OnDeed]
    static void AskAgain(Player player, SignedIn deed)
    {
        foreach (var roll in GiveTime(player))
            Ask(player, roll);
    }

    // A client that had lost the connection may only now receive the offer.
    [OnDeed]
    static void WaitFor(Player player, PresenceChanged deed)
    {
        if (!deed.IsAway)
            GiveTime(player);
    }

    /// <summary>Lets the rolls that were open when the world ended wait until their players can have signed in again. Called at
    /// the world's start.</summary>
    internal static void WaitForReturn(Transaction tx)
    {
        const int day = 24 * 3600;
        // A player's own world starts with his game, whose title may stay open for long.
        var patience = tx.World.IsShared ? Absences.Longest : day;
        foreach (var roll in tx.All<DiceRoll>().ToList())
            roll.EndsAt = tx.Now + patience;
    }

    // Returns the rolls that the player hasn't answered yet. His client may only now begin to count down, so he gets the whole
    // time again, but only once for each roll, because the others wait for him.
    static List<DiceRoll> GiveTime(Player player)
    {
        var open = player.Tx.All<DiceRoll>().ToList().FindAll(roll => roll.EndsAt > player.Tx.Now
            && roll.Players.Contains(player.UserSeq) && !roll.Answers.ContainsKey(player.UserSeq));
        foreach (var roll in open)
            if (roll.Returned.Add(player.UserSeq))
                roll.EndsAt = Math.Max(roll.EndsAt, player.Tx.Now + AnswerTime);
        return open;
    }

    /// <summary>Lets the players roll dice for each prize at the end of a stage. Returns the text for `StringValue2` of
    /// the push "STAGE_DICE_RESULT", which shows the rolls in a popup.</summary>
    public static string OpenAtStageEnd(Transaction tx, IEnumerable<long> players, IEnumerable<Goods> prizes)
    {
        var party = players.ToList();
        return JsonSerializer.Serialize(prizes.Select(prize => new rk.DiceRewardToast
        {
            STATUS = "READY", REWARD_TYPE = prize.Type, REWARD_VALUE = prize.ToReward().REWARD_VALUE, NO = -1,
            DICE_KEY = Begin(tx, party, prize).DiceKey,
        }), Json.Wire);
    }

    static DiceRoll Begin(Transaction tx, IEnumerable<long> players, Goods prize)
    {
        var roll = tx.Add(new DiceRoll { Players = [.. players], Prize = prize, EndsAt = tx.Now + AnswerTime });
        // Dolls roll the dice two times out of three. They answer at once, so that a restart can't forget their answers.
        foreach (var doll in roll.Players.Where(player => tx.Find<Doll>(player) != null))
            roll.Answers[doll] = tx.Chance.Below(3) == 0 ? 0 : ThrowDice(roll);
        WatchTime(tx);
        return roll;
    }

    // Makes the battle server check once a second whether a dice roll has expired.
    static void WatchTime(Transaction tx)
    {
        var battles = tx.World.Battles;
        tx.AfterCommit(() => battles.HasDiceRolls = true, key: typeof(DiceRolls));
    }

    [Handler]
    static user.do_dice_res Roll(Call call, string key)
    {
        var roll = Find(call, key);
        var number = ThrowDice(roll);
        Answer(roll, call.UserSeq, number);
        return new() { _0 = true, _1 = number };
    }

    static int ThrowDice(DiceRoll roll)
    {
        var number = 1 + roll.Tx.Chance.Below(Highest);
        while (roll.Answers.ContainsValue(number))   // avoid ties by choosing the next free number
            number = number % Highest + 1;
        return number;
    }

    [Handler]
    static user.giveup_dice_res Pass(Call call, string key)
    {
        Answer(Find(call, key), call.UserSeq, 0);
        return new() { _0 = true };
    }

    static DiceRoll Find(Call call, string key)
        => long.TryParse(key, out var seq) && call.Find<DiceRoll>(seq) is { } roll && roll.Players.Contains(call.UserSeq)
            && !roll.Answers.ContainsKey(call.UserSeq) ? roll : throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    static void Answer(DiceRoll roll, long userSeq, int number)
    {
        roll.Answers[userSeq] = number;
        if (roll.Answers.Count == roll.Players.Count)
            Decide(roll);
    }

    /// <summary>Ends the dice rolls for loot whose time has expired. Called once a second until it returns false, when
    /// no roll is left.</summary>
    internal static bool CloseLate(Transaction tx)
    {
        var open = tx.All<DiceRoll>().ToList();
        // A full disk has refused the players' answers. While it is full, the new offer is refused, too, and tried again in
        // the next second.
        foreach (var hindered in open.Where(roll => tx.World.Store.RefusedAt > roll.EndsAt - AnswerTime))
            OfferAgain(hindered);
        foreach (var late in open.Where(roll => roll.EndsAt <= tx.Now))
            Decide(late);
        return open.Exists(roll => roll.EndsAt > tx.Now);
    }

    // Gives all players who haven't answered the whole time again.
    static void OfferAgain(DiceRoll roll)
    {
        roll.EndsAt = roll.Tx.Now + AnswerTime;
        foreach (var player in roll.Players.Except(roll.Answers.Keys).Select(roll.Tx.FindPlayer).OfType<Player>())
            Ask(player, roll);
    }

    static void Decide(DiceRoll roll)
    {
        var tx = roll.Tx;
        var (winner, number) = roll.Answers.Where(answer => answer.Value > 0).OrderByDescending(answer => answer.Value)
            .Select(answer => (tx.FindPlayer(answer.Key), answer.Value)).FirstOrDefault();
        // Players of different classes roll for the same gear.
        var prize = winner == null ? roll.Prize : Gear.Fitted(winner, roll.Prize);
        if (winner != null)
        {
            BattleFacts.Loot(winner, prize, new("DICE", roll.Seq));
            winner.Push(new("DICE_REWARD_RESULT") { IntValue = prize.Idx, IntValue2 = (int)prize.Amount });
        }
        var item = winner?.Get<Bag>().Items.LastOrDefault(item => item.ItemIdx == prize.Idx);
        foreach (var player in roll.Players.Select(tx.FindPlayer).OfType<Player>())
            player.Push(new("DICE_RESULT", $"{winner?.UserSeq ?? 0}")
            {
                StringValue = roll.DiceKey, IntValue = number, StringValue2 = winner?.Name ?? "", LongValue = item?.Seq ?? 0,
            });
        tx.Remove(roll);
    }
}
