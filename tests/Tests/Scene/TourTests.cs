using System.Numerics;
using System.Reflection;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using Larkfield.Tests.Pvp;
using Larkfield.Tests.Quests;
using vq;

namespace Larkfield.Tests.Scene;

/// <summary>Lists which battle messages are covered by which test, and which are never sent.</summary>
static class BattleMessages
{
    /// <summary>The codes of the messages that `MatchTourTests` covers.</summary>
    public static readonly int[] OfMatches = [92, 94, 95, 117, 99, 113];

    /// <summary>Messages that no tour has to cover.</summary>
    public static readonly int[] Unused =
    [
        19,   // VMsgTimeElapsed, which the connection handles itself
        126,   // a message that occurs only in recorded skill previews
        40, 54, 55, 59, 62, 63, 84, 85, 135, 141,   // messages that the scene ignores
        // The client only logs these messages, or ignores them.
        4, 5, 15, 21, 33, 53, 68, 86, 93, 100, 101, 119, 120, 127,
        // Movement messages of servers that move units every 33 ms. The local server moves them every 50 ms, and has
        // other messages for that.
        9, 12, 13,
        102,   // VMsgDebugDPS, a damage log for developers
    ];

    /// <summary>Messages that the client sends during the story. Covered by `StoryTourTests`.</summary>
    public static readonly Type[] OfStory =
    [
        typeof(CMsgTrackToSmooth), typeof(CMsgStopTrackTo), typeof(CMsgMoveZone), typeof(CMsgAnimState), typeof(CMsgCutScene),
        typeof(CMsgTauntAll), typeof(CNewNpcMonster), typeof(CNpcMonsterMove), typeof(CNpcMonsterClear),
    ];

    public static readonly Type[] NeverAsked =
    [
        typeof(CMsgSetUnit), typeof(CCheatMsg), typeof(CMsgSetSingleMode), typeof(CMsgHintSplit), typeof(CMsgMobIdle),
        typeof(CMsgRotateToDone), typeof(CMsgUICustomSkill),   // the client never sends these
        // Never sent, because no level has walls that appear or disappear.
        typeof(CMsgCreateWall), typeof(CMsgRemoveWall),
        typeof(CMsgImmovableClient),   // Never sent, because no skill keeps the hero in place while its button is held.
    ];
}

/// <summary>The real server sends everything that can occur in an open field and a dungeon. Checks that the scene
/// processes it.</summary>
public sealed class TourTests : PlayTest
{
    const int Capling = 2001, Barkbeast = 2012, Town = 1001, Ferry = 1004, Ring = 1009;

    readonly HashSet<string> applied = [];
    readonly HashSet<Type> asked = [];

    static KBattleScript Field => KBattleScript.s_instance!;

    MonsterUnit Place(MonsterKind kind, Vector3 offset)
    {
        var at = ServerHero.Field.Ground.Nearest(ServerHero.Position + offset);
        return ServerHero.Field.Spawns.Place(kind, new(at, 0), camp: 2);
    }

    // Lets time pass while keeping the hero and the given units alive.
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
        PlayUntil(() =>
        {
            // An attack can interrupt the gathering, so repeat the request.
            Field.SendTrackedTargetToServer2(herb, []);
            Play(0.3);
            return applied.Contains("CastingDone");
        }, "end of the gathering");
    }

    void ChangeTheSheet()
    {
        var sheet = ServerHero.Sheet;
        ServerHero.ChangeSheet(sheet with
        {
            Gear = [],
            Pet = 10601,
            Title = 1,
            PartyId = 5,
            GuildSeq = 3,
            GuildName = "등불",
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
        spawns.WakeFieldBoss(lair.Row.MOB_IDX, Server.Clock.Now.ToUnixTimeSeconds() + 600);
        PlayUntil(() => lair.Unit is { IsAlive: true }, "boss");
        var boss = lair.Unit!;
        ServerHero.Place(ServerHero.Field.Ground.Nearest(boss.Position + new Vector3(-12, 0, 0)), 0);
        PlayUnharmed(2);   // Wait until the boss has taken its fighting stance.
        ServerHero.Place(ServerHero.Field.Ground.Nearest(boss.Position + new Vector3(4, 0, 0)), 0);
        Play(1);
        boss.Lose(boss.Hp * 2 / 3, ServerHero);
        PlayUnharmed(6);
        boss.Lose(boss.Hp, ServerHero);
        PlayUnharmed(4);
    }

    // Fights a monster with each skill button of the swordsman, then mounts.
    void FightAsASwordsman()
    {
        var stats = ServerHero.Field.Content.Monsters[Capling].Stats.ToArray();
        stats[ServerHero.Field.Content.Stat.HpMax] = 1_000_000;
        stats[ServerHero.Field.Content.Names.Number(BattleNames.Stat, "DODGE")] = 5000;
        var foe = Place(ServerHero.Field.Content.Monsters[Capling] with { Stats = stats }, new(0, 0, 3));
        foreach (var key in (Key[])[Key.D1, Key.D2, Key.Space])
            Hold(key, 3);
        Input.Post(new(InputKind.KeyDown, Key: Key.D1));
        Hold(Key.A, 0.6);   // the hero can't walk during the attack, so he only turns
        Input.Post(new(InputKind.KeyUp, Key: Key.D1));
        // a passive skill, which the server must refuse
        ServerHero.Obey(new CUnitMsgAttack { SkillId = 4, Pressing = true });
        ServerHero.Obey(new CMsgImmovableClient());
        foe.Lose(foe.Hp, ServerHero);
        ServerHero.ChangeSheet(ServerHero.Sheet with { Ride = 10701 });
        Play(1);
        Field.Send(new CMsgRideSet());
        Play(1);
    }

    // Makes a monster chase the hero twice, because the server can begin a chase with two different messages.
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

    // Plays a dungeon with two steps. The game has none yet, so this changes a stage: first a small monster, then a
    // boss.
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

    // Takes a flight from the lark, an NPC. The first attempt is interrupted.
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
        KBattleNetConnect.OnSent = message => asked.Add(message.GetType());
        Enter("meadow:101");
        PlayUntil(() => !ServerHero.IsSafe, "end of the hero's protection");
        Hold(Key.W, 1.5);
        BeChasedAlongTheRoad();
        FightAsASwordsman();
        KillARival();
        CastEverySkill();
        ServerHero.Lift(500);   // lift, push and heal the hero directly, because the skills that do this may have missed
        PlayUnharmed(1);
        ServerHero.Push(0, 1);
        ServerHero.Lose(1, null);
        ServerHero.Heal(1);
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
        var missing = ServerPacket.Table.Types.Where((type, code) => type != null && !BattleMessages.OfMatches.Contains(code)
            && !BattleMessages.Unused.Contains(code)).Select(type => type!.Name["VMsg".Length..]).Except(applied);
        Assert.Equal("", string.Join(' ', missing));
        Assert.Empty(ClientPacket.Table.Types.OfType<Type>().Except(asked)
            .Except(BattleMessages.OfStory).Except(BattleMessages.NeverAsked).Select(type => type.Name));
    }
}

/// <summary>Covers the requests that the client sends during quest scenes and long walks.</summary>
public sealed class StoryTourTests : QuestPlayTest
{
    readonly HashSet<Type> asked = [];

    void Begin(string state)
    {
        KBattleNetConnect.OnSent = message => asked.Add(message.GetType());
        Enter(state);
    }

    [Theory]
    [InlineData(1003, 1, "CMsgTrackToSmooth CMsgMoveZone")]
    [InlineData(1008, 3, "CMsgStopTrackTo CMsgCutScene CNewNpcMonster CNpcMonsterMove CNpcMonsterClear")]
    public void On_the_way_of_a_quest(int quest, int order, string wanted)
    {
        Begin($"quest:{quest}:{order}");
        foreach (var name in wanted.Split(' '))
            PlayOn(quest, () => asked.Any(type => type.Name == name), name, seconds: 120);
    }

    [Fact]
    public void The_owl_is_called_and_a_bow_is_seen()
    {
        Begin("night:6");
        PlayUntil(() =>
        {
            ActInNight();
            return asked.Contains(typeof(CMsgTauntAll));
        }, "owl");
        KBattleScript.s_instance!.SetIdleEmotion("2");
        PlayUntil(() => asked.Contains(typeof(CMsgAnimState)), "bow", 5);
    }
}

/// <summary>Tests that the client receives the messages that only occur in matches and guilds.</summary>
public sealed class MatchTourTests : DuelTest
{
    const int Masterwork = 16101;

    readonly HashSet<int> applied = [];

    void Hear(object message)
    {
        if (message.GetType().GetCustomAttribute<CodeAttribute>() is { } code)
            applied.Add(code.Code);
    }

    void PlayUntilHeard(int code, string what, double seconds = 60)
    {
        applied.Remove(code);
        PlayUntil(() => applied.Contains(code), what, seconds);
    }

    void ForgeAMasterpiece()
    {
        var sword = Server.Store.Use(tx =>
        {
            var made = tx.GetPlayer(UserSeq).Get<Bag>().Create(tx.Tables.Get<rk.Item>(Masterwork));
            (made.Level, made.Tier) = (tx.Tables.Number("ITEM_LEVELUP_MAX"), tx.Tables.Number("ITEM_MASTERPIECE_TIER"));
            return made.Seq;
        });
        Server.Call<RC.item.item_masterpiece_res>(UserSeq, sword);
        PlayUntilHeard(99, "news of the masterpiece", 2);
    }

    void VisitTheTree()
    {
        Open("UI_GUILD");
        Click("UI Root (Guild)/Own/Home/Info/Town");
        PlayUntil(() => StageType == "GUILD_TOWN" && IsInField, "the guild's town");
        var guild = Server.Store.Use(tx =>
        {
            var own = tx.GetPlayer(UserSeq).Guild()!;
            own.Earn(exp: 100_000);
            return own.Seq;
        });
        Server.Call<RC.guild.guild_level_up_res>(UserSeq, guild);
        Server.Call<RC.guild.guild_tree_level_up_res>(UserSeq, guild);
        PlayUntilHeard(113, "growing tree", 2);
    }

    void FightForPoles()
    {
        VLTabManager.setTabMenu("BATTLE_LIST", "GUILD_WAR");
        Open("UI_PVP2");
        FindOpponents("Guild", "GUILD_WAR");
        PlayUntil(() => Rivals.Exists(ServerHero.CanAttack), "war", 100);
        ServerHero.Place(ServerHero.Field.Stage.SpotOf("Yard").Position, 0);
        PlayUntil(() => applied.IsSupersetOf([92, 94, 95]), "points for a pole", 120);
        Leave();
    }

    void FightForLevels()
    {
        VLTabManager.setTabMenu("BATTLE_LIST", "FIELD");
        Open("UI_PVP2");
        FindOpponents("Field", "PVP2");
        PlayUntil(() => Rivals.Exists(ServerHero.CanAttack), "start");
        Rivals.Find(ServerHero.CanAttack)!.Lose(long.MaxValue, ServerHero);
        PlayUntil(() => applied.Contains(117), "experience of the camp", 10);
    }

    void Leave()
    {
        MainDataManager.userInfoMgr!.EnterLobby(null);
        PlayUntil(() => StageType is not "GUILD_WAR" && IsInField, "way home");
    }

    [Fact]
    public void Poles_points_levels_news_and_the_tree_reach_the_player()
    {
        KBattleScript.onDispatch = Hear;
        Enter("lord");
        ForgeAMasterpiece();
        VisitTheTree();
        FightForPoles();
        FightForLevels();
        Assert.Empty(BattleMessages.OfMatches.Except(applied));
    }
}
