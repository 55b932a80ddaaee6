using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using vq;

namespace Larkfield.Tests.Scene;

/// The real server does all that it can do in an open field, and the scene applies it.
public sealed class TourTests : PlayTest
{
    const int Capling = 2001;

    /// The messages that the tour must bring about.
    const string Expected = """
        PlayerId LoadLevel SetupUI UnitInfo ObjectInfo HerbalInfo ObjectDestroyed FieldBoss MoveZoneCanceled TeleportEffDone
        MyUnitMove UnitMoveStart UnitMove UnitMove_By10_MOVE_TICK UnitMove_Simple_MOVE_TICK UnitIdleTo WalkSpeed RotateTo
        DoneMoveTo ManualImmovable ManualMovable UnitShortMove UnitKnockBack AirBoneStart AirBoneEnd SetUnitPos SetUnitPosRot
        AnimState AnimTrigger SkillInfo SkillUsed SkillUpdate SkillDisabled SkillEnabled SkillOpened SkillClosed
        SkillLevelUpdate CastingStart CastingCanceled CastingDone UnitTarget BattleMode Damaged TextUp TagExpire
        StatChanged StatChangedU32 StatChangedUInt8 OpenEffect OpenEffectTemplate OpenStaticEffect OpenClientEffect
        OpenClientEffect2 OpenClientEffect4 OpenAreaClientEffect OpenClientSkillEffect CloseEffect PlaySound
        Bullet HomingBullet Boomerang Mortar PierceBullet PierceBulletDestroy ThreadEffect ThreadEffectUpdate
        Dead Rebirth RebirthDebuff PartChanged GuildChanged PartyIdChanged
        """;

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
    }

    void ChangeTheSheet()
    {
        var sheet = ServerHero.Sheet;
        ServerHero.ChangeSheet(sheet with
        {
            Gear = [], PartyId = 5, GuildSeq = 3, GuildName = "등불",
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
        ServerHero.Place(ServerHero.Field.Ground.Nearest(boss.Position + new Vector3(4, 0, 0)), 0);
        Play(1);
        boss.Lose(boss.Hp * 2 / 3, ServerHero);
        PlayUnharmed(6);
        boss.Lose(boss.Hp, ServerHero);
        PlayUnharmed(4);
    }

    [Fact]
    public void Every_skill_and_monster_is_shown_without_a_fault_and_leaves_nothing_open()
    {
        KeyValueStore.Set(GameOptionController.REVENGE_TO_MONSTER, "OFF");
        KBattleScript.onDispatch = message => applied.Add(message.GetType().Name["VMsg".Length..]);
        Enter("meadow:103");
        PlayUntil(() => !ServerHero.IsSafe, "end of the hero's protection");
        Hold(Key.W, 1.5);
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
        ServerHero.Warp(null);
        ServerHero.RefuseZone();
        Play(30);

        Assert.DoesNotContain(Errors, error => error.StartsWith("key ", StringComparison.Ordinal));
        Assert.Empty(Field.data.effects2.Keys);
        Assert.Empty(Field.data.vobjects.Values.OfType<ZProjectile>());
        Assert.Empty(Expected.Split([' ', '\n'], StringSplitOptions.RemoveEmptyEntries).Except(applied));
    }
}
