using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using vq;

namespace Larkfield.Tests.Battle;

/// <summary>Fights between an honest player and a cheater, each with their own connection. Both fight automatically,
/// and the honest player has the stronger hero, so the cheater can win only if a trick works.</summary>
public sealed class CheatedFightTests : ConnectedTest
{
    const int Duel = 1302, Siege = 1402, Knothorn = 2002, StepsInSecond = 20;

    static readonly string[] tricks =
    [
        "never loads", "cuts the link", "claims peace and scenes", "mixes walking commands", "warps to the other",
        "changes the channel", "follows the other", "enters again", "changes hero and guild", "floods the field",
    ];

    public static TheoryData<string> Tricks => [.. tricks, "everything at once"];

    sealed record Fighter(BareClient Client, long UserSeq);

    Fighter Make(string name, int level)
    {
        var (client, userSeq) = SignIn(name, state: $"meadow:101:{level}");
        return new(client, userSeq);
    }

    static void Say(Fighter fighter, params IPacketEncoder[] messages)
    {
        var bytes = new MemoryStream();
        Array.ForEach(messages, message => PacketTable.Encode(message, new(bytes)));
        fighter.Client.SendData(Line, bytes.ToArray());
    }

    void Come(Fighter fighter, int stageIdx, bool loads = true)
    {
        Assert.Equal(0, fighter.Client.Try("user.enter_field", $"[{stageIdx},0]"));
        Connect(fighter, loads);
        StepUntil(() => Battles.HeroOf(fighter.UserSeq) != null);
    }

    void Connect(Fighter fighter, bool loads)
    {
        fighter.Client.SendSyn(Line, Battles.ServerOf(fighter.UserSeq), []);
        fighter.Client.SendData(Line, loads ? [.. Auth, .. Loaded] : Auth);
        Say(fighter, new CMsgSetAutoMode { Auto = 2 });
    }

    // Lets the cheater try his trick in this step of the fight. The test goes on even if the server refuses a call.
    void Cheat(string trick, Fighter cheat, Fighter honest, int step)
    {
        if (Battles.HeroOf(cheat.UserSeq) is not { } hero || honest.UserSeq == 0)
            return;
        var (isSecond, stage) = (step % StepsInSecond == 0, hero.Field.Stage.Idx);
        switch (trick)
        {
            case "cuts the link" when step % (4 * StepsInSecond) == 0:
                Connect(cheat, loads: false);
                break;
            case "claims peace and scenes":
                Say(cheat, new CMsgPeace { IsPeace = true }, new CMsgCutScene { IsScene = step % 2 == 0 });
                break;
            case "mixes walking commands":
                var away = new GPoint(hero.Position + hero.Speed * 0.055f * Flat.Direction(step / 40));
                var home = new GPoint(new Vector3());
                Say(cheat, new CMsgWalkTo { X = away.X, Y = away.Y, Z = away.Z, WalkSpeed = 9000, FrameCount = 1 }, new CMsgStop(),
                    new CMsgTrackTo { X = home.X, Y = home.Y, Z = home.Z, WALK_NOTIFY_ID = 1 });
                break;
            case "warps to the other" when isSecond:
                cheat.Client.Try("user.warp_to", $"[{stage},0,0,{honest.UserSeq}]");
                break;
            case "changes the channel" when isSecond:
                if (cheat.Client.Try("user.change_channel", $"[{stage},{1 + step / StepsInSecond % 3}]") == 0)
                    Connect(cheat, loads: true);
                break;
            case "follows the other" when isSecond:
                cheat.Client.Try("user.follow_enter", $"[{honest.UserSeq}]");
                break;
            case "enters again" when step % (3 * StepsInSecond) == 0:
                if (cheat.Client.Try("user.enter_field", $"[{stage},0]") == 0)
                    Connect(cheat, loads: true);
                break;
            case "changes hero and guild" when isSecond:
                var other = World.Server.Store.Use(tx => tx.GetPlayer(cheat.UserSeq).Heroes.First(one => !one.IsLeader).Seq);
                cheat.Client.Try("unit.set_leader_unit", $"[{other},true,false]");
                cheat.Client.Try("guild.leave_guild");
                break;
            case "floods the field":
                Say(cheat, [.. Enumerable.Repeat(new CMsgTrackToSmooth
                {
                    WAY_POINT = [.. Enumerable.Repeat(new GPoint(new Vector3(9999, 0, 9999)), 60)], WALK_NOTIFY_ID = 1,
                }, 9)]);
                break;
            case "everything at once":
                foreach (var one in tricks)
                    Cheat(one, cheat, honest, step);
                break;
        }
    }

    // Targets the nearest enemy, as a real client does.
    void Hunt(Fighter fighter)
    {
        if (Battles.HeroOf(fighter.UserSeq) is { IsAlive: true, Target: null } hero
            && hero.Field.Units.Where(hero.CanAttack).MinBy(hero.GapTo) is { } foe && hero.GapTo(foe) < 30)
        {
            Say(fighter, new CMsgSetTarget { ObjId = hero.Id, TargetId = foe.Id });
            // wait for the server's reply, so that a slow connection doesn't decide the fight
            fighter.Client.Ask("user.get_field");
        }
    }

    void Fight(string trick, Fighter honest, Fighter cheat, Func<bool> isOver, int seconds)
    {
        for (var step = 1; !isOver() && step < seconds * StepsInSecond; step++)
        {
            Hunt(honest);
            Hunt(cheat);
            Cheat(trick, cheat, honest, step);
            Step(1);
            if (step % (5 * StepsInSecond) == 0)
                foreach (var (client, _) in (Fighter[])[honest, cheat])
                {
                    client.Ask("user.get_field");   // this also reads all messages that arrived before the reply
                    client.Acknowledge();
                }
        }
    }

    [Theory, MemberData(nameof(Tricks))]
    public void A_duel(string trick)
    {
        var (honest, cheat) = (Make("정직", 20), Make("반칙", 18));
        Fighter[] both = [honest, cheat];
        World.Server.Store.Use(tx => Matches.Call(tx, new("PVP", 26001, Duel, 1, 2), [[honest.UserSeq], [cheat.UserSeq]]));
        World.Server.Store.Use(tx => Array.ForEach(both, one => Assert.True(tx.GetPlayer(one.UserSeq).EnterMatch("PVP"))));
        Come(honest, Duel);
        Come(cheat, Duel, loads: trick != "never loads");
        var rules = Battles.HeroOf(honest.UserSeq)!.Field.Rules;
        World.Server.Store.Use(tx => Array.ForEach(both, one => tx.GetPlayer(one.UserSeq).ReadyForMatch()));
        Fight(trick, honest, cheat, () => rules.IsDecided, seconds: 240);
        Step(4 * StepsInSecond);
        Assert.Equal([League.FirstScore + 20, League.FirstScore - 15],
            both.Select(one => World.Server.Store.Use(tx => tx.League("ARENA").Peek(one.UserSeq)!.Score)));
    }

    // The gates begin half destroyed. Otherwise each fight would take an hour.
    [Theory, MemberData(nameof(Tricks))]
    public void A_siege(string trick)
    {
        var master = StartingStates.Make(World.Server, "siege-day", "master", "길드장");
        var (honest, cheat) = (Make("정직", 24), Make("반칙", 18));
        var attackers = World.Server.Store.Use(tx =>
        {
            var guild = tx.GetPlayer(master).Guild()!;
            LocalWorld.Guilds.Join(guild, tx.GetPlayer(honest.UserSeq));
            LocalWorld.Guilds.Join(tx.Find<LocalWorld.Guild>(Castle.All(tx)[0].Lords)!, tx.GetPlayer(cheat.UserSeq));
            return guild.Seq;
        });
        Time.Advance(TimeSpan.FromMinutes(2));
        Come(honest, Siege);
        Come(cheat, Siege, loads: trick != "never loads");
        var field = Battles.HeroOf(honest.UserSeq)!.Field;
        field.Rules.Start();
        foreach (var gate in field.Units.OfType<MonsterUnit>().Where(unit => unit.Kind.IsWall))
            gate.Lose(gate.HpMax * 19 / 20, null);
        Fight(trick, honest, cheat, () => field.Rules.IsDecided, seconds: 240);
        Step(4 * StepsInSecond);
        Assert.Equal(attackers, World.Server.Store.Use(tx => Castle.All(tx)[0].Lords));
    }

    [Theory, MemberData(nameof(Tricks))]
    public void A_field_boss(string trick)
    {
        // The starting state "boss" sets the clock to a time at which the boss appears. 101 is the player's hero, and
        // 20 the hero's level.
        StartingStates.Make(World.Server, "boss:101:20", "herald", "알림이");
        var (honest, cheat) = (Make("정직", 30), Make("반칙", 20));
        Battles.KeepsTimetable = true;
        Time.Advance(TimeSpan.FromMinutes(1));
        Come(honest, 1002);
        Come(cheat, 1002, loads: trick != "never loads");
        var field = Battles.HeroOf(honest.UserSeq)!.Field;
        MonsterUnit? Boss() => field.Units.OfType<MonsterUnit>().FirstOrDefault(unit => unit.Kind.Row.MOB_IDX == Knothorn);
        StepUntil(() => Boss() != null);
        var boss = Boss()!;
        foreach (var one in (Fighter[])[honest, cheat])
            Battles.HeroOf(one.UserSeq)!.Place(boss.Position, 0);
        boss.Lose(boss.HpMax * 9 / 10, null);   // otherwise the boss would kill both players
        Fight(trick, honest, cheat, () => !boss.IsAlive, seconds: 120);
        Step(4 * StepsInSecond);
        var visits = World.Server.Store.Use(tx => tx.Get<FieldBosses>().Visits.Where(visit => visit.MobIdx == Knothorn).ToList());
        var hunters = visits.SelectMany(visit => visit.Hunters).OrderByDescending(hunter => hunter.Damage).ToList();
        Assert.Equal(honest.UserSeq, hunters[0].UserSeq);
        Assert.Equal(hunters.Count, hunters.DistinctBy(hunter => hunter.UserSeq).Count());
    }
}
