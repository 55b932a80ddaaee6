using System.Globalization;
using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.RandomPlay;

/// <summary>Plays quests at random: accepts them, does a part of them, gives them up, sells and wastes items, dies,
/// changes the hero and restarts the world. No quest may be stuck for days, and the client must not show an unfinished
/// step as finished. For longer runs than ./test does, set ERRAND_DAYS, ERRAND_SEEDS (first..last) and ERRAND_STATES
/// ("all" or a list).</summary>
[Takes(seconds: 15)]
public sealed class ErrandPlayTests : WorldTest
{
    const string Pid = "wanderer";
    const int ActsPerDay = 60, MostDaysAtOneStep = 3, Town = 1001;

    static readonly int days = int.Parse(Environment.GetEnvironmentVariable("ERRAND_DAYS") ?? "3", CultureInfo.InvariantCulture);

    readonly Dictionary<int, (int Order, string Status, int Days)> stands = [];
    readonly HashSet<int> workedOn = [];
    readonly SortedDictionary<int, int> finished = [];
    readonly SortedSet<string> faults = new(StringComparer.Ordinal);
    Random random = new();
    ToldCounts told = null!;
    ErrandHands hands = null!;
    long player;

    public static IEnumerable<TheoryDataRow<string, int>> Runs()
    {
        var wanted = Environment.GetEnvironmentVariable("ERRAND_STATES") ?? "fresh,quest:1018,member,morning,one-hero,veteran";
        var states = wanted == "all" ? StartingStates.Names.Where(state => state != "new") : wanted.Split(',');
        var seeds = (Environment.GetEnvironmentVariable("ERRAND_SEEDS") ?? "1").Split("..").Select(int.Parse).ToArray();
        return from state in states
               from seed in Enumerable.Range(seeds[0], seeds[^1] - seeds[0] + 1)
               select new TheoryDataRow<string, int>(state, seed);
    }

    T Ask<T>(Func<LocalWorld.Player, T> ask) => Server.Store.Use(tx => ask(tx.GetPlayer(player)));
    List<QuestProgress> Held => Ask(player => player.Get<QuestLog>().Held.Values.ToList());

    [Theory]
    [MemberData(nameof(Runs))]
    public void No_quest_stands_still(string state, int seed)
    {
        random = new(seed);
        player = StartingStates.Make(Server, state, Pid, "떠돌이");
        hands = new(() => Server, player, random);
        SignIn();
        for (var day = 0; day < days; day++)
        {
            for (var act = 0; act < ActsPerDay; act++)
                Act();
            foreach (var held in Held.Where(held => held.Status is QuestLog.Open or QuestLog.Done))
                Work(held, isDiligent: true);
            Sleep();
        }
        told.Dispose();
        Console.Error.WriteLine($"ERRANDS {state} {seed}: {finished.Count} quests, {finished.Values.Sum()} times, {faults.Count} faults; "
            + $"story at {string.Join(' ', Held.Where(held => held.Type == "MAIN").Select(held => $"{held.QuestIdx}/{held.Order}"))}; "
            + string.Join(' ', finished.Keys));
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    void SignIn()
    {
        told?.Dispose();
        told = new(Server, player, Pid);
        LoadCounts();
    }

    // Requests the progress of all open quests, as the client does whenever it redraws its quest list.
    void LoadCounts()
    {
        foreach (var held in Held.Where(held => held.Status == QuestLog.Open))
            hands.Try<quest.load_quest_condition_res>(held.QuestIdx, held.Order);
    }

    void Act()
    {
        var held = Held.FindAll(held => held.Status is QuestLog.Open or QuestLog.Done);
        switch (random.Next(100))
        {
            case < 60 when held.Count > 0:
                Work(held[random.Next(held.Count)], isDiligent: random.Next(2) == 0);
                break;
            case < 72:
                var quests = hands.Quests();
                hands.Try<quest.recieve_quest_res>(quests[random.Next(quests.Count)].QUEST_IDX, 1);
                break;
            case < 76 when held.Count > 0:
                hands.Try<quest.give_up_quest_res>(held[random.Next(held.Count)].QuestIdx);
                break;
            case < 88:
                hands.Waste();
                break;
            case < 91:
                LoseFight();
                break;
            case < 94:
                hands.GoTo(Town);
                break;
            case < 97:
                var heroes = Ask(player => player.Heroes.Select(hero => hero.Seq).ToList());
                hands.Try<unit.set_leader_unit_res>(heroes[random.Next(heroes.Count)], false, false);
                LoadCounts();
                break;
            case 97:
                Local.Restart();
                SignIn();
                break;
        }
        EndWhatLooksDone();
    }

    void LoseFight()
    {
        Server.Store.Use(tx =>
        {
            var loser = tx.GetPlayer(player);
            loser.Did(new Died(0, loser.Stage));
            loser.Did(new StageEnded(loser.Stage, new(false, 60, 0, 0, 0, 1)));
        });
        hands.Try<quest.reset_quest_by_stage_exit_res>(Ask(player => player.Stage));
        hands.GoTo(Town);
    }

    // Works on a quest until its current step is finished. Gives up after 40 attempts or, if not `isDiligent`, after 1
    // to 5.
    void Work(QuestProgress held, bool isDiligent)
    {
        workedOn.Add(held.QuestIdx);
        for (var tries = isDiligent ? 40 : random.Next(1, 6); tries > 0; tries--)
        {
            if (Held.Find(now => now.QuestIdx == held.QuestIdx) is not { } now || (now.Order, now.Status) != (held.Order, held.Status))
                return;
            if (now.Status == QuestLog.Done && hands.Try<quest.quest_receive_reward_res>(now.QuestIdx, now.Order))
                finished[now.QuestIdx] = finished.GetValueOrDefault(now.QuestIdx) + 1;
            else if (now.Status == QuestLog.Open)
                WorkOnce(now);
            EndWhatLooksDone();
        }
    }

    void WorkOnce(QuestProgress held)
    {
        var (step, rows) = StepOf(held);
        var heroIdx = Ask(player => player.MainHero!.HeroIdx);
        if (Ask(player => player.MainHero!.Level) < step.REQUIRE_LV)
            // Simulates the experience gained by hunting for a while.
            Server.Store.Use(tx => tx.GetPlayer(player).Grant(Goods.Exp(100_000), new("FIELD")));
        else if (held.Type == "HERO" && step.NPC_IDX != heroIdx)
            hands.Try<unit.set_leader_unit_res>(
                Ask(player => player.Heroes.Find(hero => hero.HeroIdx == step.NPC_IDX)!.Seq), false, false);
        else if (rows.Find(row => !told.IsMet(heroIdx, held, row)) is { } row)
            hands.Meet(step, row);
        else if (hands.GoTo(step.LOC_TARGET_IDX, held.QuestIdx))
            hands.Try<quest.quest_done_res>(held.QuestIdx, held.Order);
    }

    (rk.Quest Step, List<rk.QuestCondition> Rows) StepOf(QuestProgress held) => Server.Store.Use(tx => (
        QuestLog.StepOf(tx.Tables, held.QuestIdx, held.Order)!,
        tx.Tables.Where((rk.QuestCondition row) => (row.QUEST_IDX, row.QUEST_ORDER), (held.QuestIdx, held.Order))
            .Where(row => row.CHECK_TYPE != "CHG").ToList()));

    // Finishes all quest steps that look finished to the client, as the real client does automatically.
    void EndWhatLooksDone()
    {
        told.Listen();
        var (heroIdx, level) = Ask(player => (player.MainHero!.HeroIdx, player.MainHero.Level));
        foreach (var held in Held.Where(held => held.Status == QuestLog.Open))
        {
            var (step, rows) = StepOf(held);
            if (step.COMPLETE_TYPE != "SUMMARY" || level < step.REQUIRE_LV || held.Type == "HERO" && step.NPC_IDX != heroIdx
                || rows.Count == 0 || !rows.TrueForAll(row => told.IsMet(heroIdx, held, row)))
                continue;
            if (!hands.Try<quest.quest_done_res>(held.QuestIdx, held.Order))
                faults.Add($"{held.QuestIdx}/{held.Order} looks done, but: {hands.Refusal}");
            LoadCounts();
        }
    }

    // Ends the day. Reports a quest as stuck if the player has worked on the same step for several days.
    void Sleep()
    {
        var (before, now) = (stands.Keys.ToList(), Held.ToDictionary(held => held.QuestIdx));
        foreach (var quest in before.Where(quest => !now.TryGetValue(quest, out var held) || held.Status == QuestLog.RewardDone))
            stands.Remove(quest);
        foreach (var held in now.Values.Where(held => held.Status is QuestLog.Open or QuestLog.Done))
        {
            var last = stands.GetValueOrDefault(held.QuestIdx);
            var isSame = (last.Order, last.Status) == (held.Order, held.Status);
            var days = isSame && workedOn.Contains(held.QuestIdx) ? last.Days + 1 : 0;
            stands[held.QuestIdx] = (held.Order, held.Status, days);
            if (days >= MostDaysAtOneStep && StepOf(held).Step.OPEN_CONDITION_TYPE != "END")
            {
                WorkOnce(held);
                faults.Add($"{held.QuestIdx}/{held.Order} {held.Status} doesn't go on: {hands.Refusal}");
            }
        }
        workedOn.Clear();
        Time.Advance(TimeSpan.FromDays(1));
        Server.Store.Use(tx => tx.GetPlayer(player).Did(new Slept()));
    }
}
