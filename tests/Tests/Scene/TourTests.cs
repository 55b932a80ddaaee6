using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using vq;

namespace Larkfield.Tests.Scene;

/// The real server does all that it can do in an open field and in a dungeon, and the scene applies it.
public sealed class TourTests : PlayTest
{
    const int Capling = 2001, Barkbeast = 2012, Town = 1001, Ferry = 1004, Ring = 1009;

    /// The codes that the tour can't bring about. It must bring about every other one.
    static readonly int[] NotOnTheTour =
    [
        19,                                                                       // the connection takes it out
        40, 54, 55, 59, 62, 63, 84, 85, 126, 135, 141,                            // without a handler
        4, 5, 15, 21, 33, 53, 68, 86, 93, 100, 101, 119, 120, 127, 9, 12, 13, 102,   // the local world never sends them
        92, 94, 95, 117,                                                          // poles and team matches
        99, 113,                                                                  // news of shops, sieges and guilds
    ];

    readonly HashSet<string> applied = [];

    static KBattleScript Field => KBattleScript.s_instance!;

    MonsterUnit Place(MonsterKind kind, Vector3 offset)
    {
        var at = ServerHero.Field.Ground.Nearest(ServerHero.Position + offset);
        return ServerHero.Field.Spawns.Place(kind, new(at, 0), camp: 2);
    }

    /// Keeps the hero and these alive.
    void PlayUnharmed(double seconds, params Unit[] others)
    {
        for (; seconds > 0; seconds -= 0.25)
        {
            foreach (var unit in others.Append(ServerHero))
                unit.Stats[unit.Field.Content.Stat.Hp] = unit.HpMax;
            Play(0.25);
        }
    }

    void CastEverySkill()
    {
        var field = ServerHero.Field;
        var stats = field.Content.Monsters[Capling].Stats.ToArray();
        (stats[field.Content.Stat.HpMax], stats[field.Content.Stat.Speed]) = (5_000_000_000, 0);
        var foe = Place(field.Content.Monsters[Capling] with { Stats = stats }, new(0, 0, 3));
        foe.Slots.Clear();
        ServerHero.SetTarget(foe);
        foreach (var key in (Key[])[Key.D1, Key.D2, Key.D3])
            Hold(key, 2);
        var ofMonsters = field.Content.Monsters.Values.SelectMany(kind => kind.Brain.SKILLS).ToHashSet();
        foreach (var skill in field.Content.Skills.Values)
        {
            var (caster, target) = ofMonsters.Contains(skill.SKILL_IDX) ? ((Unit, Unit))(foe, ServerHero) : (ServerHero, foe);
            field.Blows.Begin(skill, new(1, 1, 1), caster, target, Flat.Heading(caster.Position, target.Position), false);
            PlayUnharmed(1, foe);
        }
        foreach (var monster in field.Units.OfType<MonsterUnit>().Where(monster => monster.Spawn == null).ToList())
            monster.Lose(monster.Hp, ServerHero);
    }

    void MeetEveryMonster()
    {
        foreach (var kind in ServerHero.Field.Content.Monsters.Values.Where(kind => kind.Brain.SKILLS.Length > 0))
        {
            var monster = Place(kind, new(2, 0, 7));
            monster.Taunt(ServerHero);
            PlayUnharmed(3);
            monster.Lose(monster.Hp, ServerHero);
        }
    }

    void GatherAndBreakOff()
    {
        var herb = Field.data.vobjects.Values.OfType<ZHerbalObject>().First();
        applied.Remove("CastingStart");
        Field.SendTrackedTargetToServer2(herb, []);
        PlayUntil(() => applied.Contains("CastingStart"), "gathering");
        Hold(Key.W, 0.3);
        Play(0.5);
        Field.SendTrackedTargetToServer2(herb, []);
        PlayUntil(() => applied.Contains("CastingDone"), "end of the gathering");
    }

    void ChangeTheSheet()
    {
        var sheet = ServerHero.Sheet;
        ServerHero.ChangeSheet(sheet with
        {
            Gear = [], Pet = 10601, Title = 1, PartyId = 5, GuildSeq = 3, GuildName = "등불",
            Skills = [.. sheet.Skills.Select(skill => skill with { Level = 2, IsOpen = !skill.IsOpen })],
        });
        Play(0.5);
        ServerHero.ChangeSheet(sheet);
        Play(0.5);
    }

    void FightTheFieldBoss()
    {
        var spawns = ServerHero.Field.Spawns;
        var lair = spawns.All.First(spawn => spawn.IsFieldBoss);
        spawns.WakeFieldBoss(lair.Row.MOB_IDX, DateTimeOffset.UtcNow.ToUnixTimeSeconds() + 600);
        PlayUntil(() => lair.Unit is { IsAlive: true }, "boss");
        var boss = lair.Unit!;
        ServerHero.Place(ServerHero.Field.Ground.Nearest(boss.Position + new Vector3(-12, 0, 0)), 0);
        PlayUnharmed(2);   // it takes its stance
        ServerHero.Place(ServerHero.Field.Ground.Nearest(boss.Position + new Vector3(4, 0, 0)), 0);
        Play(1);
        boss.Lose(boss.Hp * 2 / 3, ServerHero);
        PlayUnharmed(6);
        boss.Lose(boss.Hp, ServerHero);
        PlayUnharmed(4);
    }

    /// Each of its buttons, with the attack held down; then a ride.
    void FightAsASwordsman()
    {
        var stats = ServerHero.Field.Content.Monsters[Capling].Stats.ToArray();
        stats[ServerHero.Field.Content.Stat.HpMax] = 1_000_000;
        stats[ServerHero.Field.Content.Names.Number(BattleNames.Stat, "DODGE")] = 5000;
        var foe = Place(ServerHero.Field.Content.Monsters[Capling] with { Stats = stats }, new(0, 0, 3));
        foreach (var key in (Key[])[Key.D1, Key.D2, Key.Space])
            Hold(key, 3);
        ServerHero.Obey(new CUnitMsgAttack { SkillId = 4, Pressing = true });   // a passive skill: refused
        ServerHero.Obey(new CMsgImmovableClient());
        foe.Lose(foe.Hp, ServerHero);
        ServerHero.ChangeSheet(ServerHero.Sheet with { Ride = 10701 });
        Play(1);
        Field.Send(new CMsgRideSet());
        Play(1);
    }

    /// A chase begins with a compact step only when the monster has walked before and need not turn.
    void BeChasedAlongTheRoad()
    {
        var (start, chaser) = (ServerHero.Position, Place(ServerHero.Field.Content.Monsters[Capling], new(0, 0, -4)));
        chaser.Taunt(ServerHero);
        PlayUnharmed(2.5, chaser);
        applied.Remove("UnitMoveFirst_Simple_MOVE_TICK");
        ServerHero.Place(ServerHero.Field.Ground.Nearest(start + new Vector3(0, 0, 4)), 0);
        PlayUntil(() => applied.Contains("UnitMoveFirst_Simple_MOVE_TICK"), "second chase", seconds: 5);
        chaser.Lose(chaser.Hp, ServerHero);
    }

    void KillARival()
    {
        var sheet = HeroSheet.Plain(ServerHero.Field.Content, 77, "맞수", 102, 1);
        var rival = ServerHero.Field.Enter(sheet, new(new(ServerHero.Position + Vector3.UnitX, 0), Camp: 1002), null);
        Play(0.5);
        rival.Lose(rival.Hp, ServerHero);
        Play(0.5);
        ServerHero.Field.Leave(rival);
    }

    void GoTo(int stage)
    {
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(stage)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == stage, $"stage {stage}");
    }

    /// No stage has steps yet, so the ring gets two: a capling, then a boss.
    void ClearADungeon()
    {
        var plan = Server.Battles.Content!.Stages[Ring];
        (plan.Own.RULES, plan.Own.TIME, plan.Own.NEXT) = ("Steps", 120_000, Town);
        var spawns = (List<rk.StageMonster>)plan.Spawns;
        spawns.Clear();
        spawns.Add(new() { MOB_IDX = Capling, SPOT_NAME = "Owl", CAMP = 2, STEP = 1 });
        spawns.Add(new() { MOB_IDX = Barkbeast, SPOT_NAME = "Start", CAMP = 2, STEP = 2 });
        GoTo(Ring);
        foreach (var spawn in ServerHero.Field.Spawns.All)
        {
            PlayUntil(() => spawn.Unit is { IsAlive: true }, "wave");
            PlayUnharmed(4, spawn.Unit!);
            spawn.Unit!.Lose(long.MaxValue, ServerHero);
        }
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Town, "way out");
        Assert.Equal(1, Clock.Scale);
    }

    /// The lark is given a cast, which is broken once; then it flies.
    void WalkToTheLarkAndFly()
    {
        var lark = ServerHero.Field.Stage.Npcs.Single(stand => stand.Npc.NPC_TYPE == "NPC_PEGASUS");
        lark.Npc.CASTING_DUR = 1;
        var goal = new GPoint(lark.Spot.Position);
        var walk = new CMsgTrackTo { X = goal.X, Y = goal.Y, Z = goal.Z, MIN_DIS = 2500, NPC_IDX = lark.Npc.NPC_IDX };
        Field.Send(walk);
        PlayUntil(() => applied.Contains("NpcCastingStart"), "cast");
        Field.Send(walk);
        PlayUntil(() => applied.Contains("NpcCastingDone"), "end of the cast");
        Field.Send(new CMsgFlyStart { PREFAB_NAME = lark.Npc.PREFAB_NAME });
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Ferry, "landing");
    }

    [Fact]
    public void Every_skill_and_monster_is_shown_without_a_fault_and_leaves_nothing_open()
    {
        KeyValueStore.Set(GameOptionController.REVENGE_TO_MONSTER, "OFF");
        KBattleScript.onDispatch = message => applied.Add(message.GetType().Name["VMsg".Length..]);
        Enter("meadow:101");
        PlayUntil(() => !ServerHero.IsSafe, "end of the hero's protection");
        Hold(Key.W, 1.5);
        BeChasedAlongTheRoad();
        FightAsASwordsman();
        KillARival();
        CastEverySkill();
        ServerHero.Lift(500);   // the skills that lift and push may have missed
        PlayUnharmed(1);
        ServerHero.Push(0, 1);
        MeetEveryMonster();
        GatherAndBreakOff();
        ChangeTheSheet();
        FightTheFieldBoss();
        ServerHero.Lose(ServerHero.Hp, null);
        Play(1);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Revive(isFree: true));
        Play(1);
        ServerHero.Warp(ServerHero.Field.Stage.StartOf(ServerHero.Camp));
        ServerHero.RefuseZone();
        Play(30);

        Assert.DoesNotContain(Errors, error => error.StartsWith("key ", StringComparison.Ordinal));
        Assert.Empty(Field.data.effects2.Keys);
        Assert.Empty(Field.data.vobjects.Values.OfType<ZProjectile>());

        ClearADungeon();
        WalkToTheLarkAndFly();
        var missing = ServerPacket.Table.Types.Where((type, code) => type != null && !NotOnTheTour.Contains(code))
            .Select(type => type!.Name["VMsg".Length..]).Except(applied);
        Assert.Equal("", string.Join(' ', missing));
    }
}
