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

    [Fact]
    public void Every_skill_and_monster_is_shown_without_a_fault_and_leaves_nothing_open()
    {
        KeyValueStore.Set(GameOptionController.REVENGE_TO_MONSTER, "OFF");
        KBattleScript.onDispatch = message => applied.Add(message.GetType().Name["VMsg".Length..]);
        Enter();
        PlayUntil(() => !ServerHero.IsSafe, "end of the hero's protection");
        Hold(Key.W, 1.5);
        foreach (var key in (Key[])[Key.D2, Key.D1, Key.D3])
            Hold(key, 2);
        CastEverySkill();
        MeetEveryMonster();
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
        File.WriteAllText("/tmp/scene/applied", string.Join(' ', applied.Order()) + "\n\n" + string.Join(' ', KBattleScript.HandledMessages.Select(t => t.Name[4..]).Except(applied).Order()));
    }
}
