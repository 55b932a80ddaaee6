using System.Numerics;
using vq;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Controls a companion's hero with the same commands and checks as a client. In open fields, the companion
/// follows the real players of its party, hunts monsters that nobody else fights, or strolls around. In a match, it
/// attacks every enemy, or goes to the rule set's goal when none is near. Against monsters, a real player leads: the
/// companion neither starts fights far from that player, or while he rests, nor goes further ahead alone.</summary>
sealed class CompanionBrain(HeroUnit hero)
{
    // Times in milliseconds that control what a companion does.
    const int Quick = 300, Slow = 900, LiesDead = 7000, ShortestRest = 2500, LongestRest = 9000;

    // Distances in metres that control the behaviour of a companion, a hero played by the server.
    const float Sight = 22, RivalSight = 12, BeginsFights = 12, Strolls = 9, KeepsNear = 5;

    long thinksAt, risesAt;

    long Now => hero.Field.Now;
    bool IsInMatch => !hero.Field.Stage.HasChannels;

    // With "REBIRTH_AUTO", the match raises everybody.
    bool MayRise => !IsInMatch || hero.Field.Stage.Row.ON_DEAD is "REBIRTH_FREE" or "REBIRTH_PAID";

    public void Step()
    {
        if (Now < thinksAt || !hero.IsInField)
            return;
        var chance = hero.Field.Chance;
        thinksAt = Now + chance.Next(Quick, Slow);
        if (hero.Hp == 0)
            Rise();
        else if (IsInMatch)
            Fight();
        else if (Rival() is { } rival)
            Attack(rival);
        else if (Leader() is { } leader)
            Follow(leader);
        else if (HuntedBoss() is { } boss)
            Help(boss);
        else if (Prey() is { } prey)
            Attack(prey);
        else if (hero.Target == null && !hero.IsMoving)
            Stroll(chance);
    }

    void Fight()
    {
        var leader = hero.Field.Rules.PeopleLead ? PersonToFollow() : null;
        if (hero.Target is { IsAlive: true } present && hero.CanAttack(present) && hero.GapTo(present) < Sight)
        {
            if (leader?.IsRecovering != true || present.Target != null)
                return;
            // The leader has begun to rest. Don't rouse the next enemies before he is ready.
            hero.Obey(new CMsgSetTarget());
        }
        var foe = hero.Field.Units.Where(unit => unit is HeroUnit or MonsterUnit { Kind.IsHerb: false } && hero.CanAttack(unit))
            .Where(unit => leader == null || unit.Target != null || !leader.IsRecovering && leader.GapTo(unit) < BeginsFights)
            .Select(unit => (Unit: unit, Gap: hero.GapTo(unit))).Where(found => found.Gap < Sight)
            .OrderBy(found => found.Gap).FirstOrDefault().Unit;
        if (foe != null)
            Attack(foe);
        else if (leader != null)
            StayWith(leader);
        else if (hero.Field.Rules.GoalOf(hero) is { } goal && Flat.Distance(hero.Position, goal) > KeepsNear)
            // Finds a way around walls. `WalkTo` would stop at the first one.
            GoTo(goal, stopShort: KeepsNear / 2);
    }

    // Returns the nearest living hero of the same camp that a real player controls, or null. One who fights comes before one
    // who may be standing far behind him.
    HeroUnit? PersonToFollow() => hero.Field.Heroes
        .Where(other => other is { Viewer: not null, IsLoading: false, IsAlive: true } && other.Camp == hero.Camp)
        .MinBy(other => (!other.IsInBattle, hero.GapTo(other)));

    // Returns the nearest hero of another camp if this is a field where two camps fight (RVR), otherwise null.
    HeroUnit? Rival() => hero.Field.Stage.Row.STAGE_TYPE != "RVR" ? null
        : hero.Field.Heroes.Where(other => hero.CanAttack(other) && hero.GapTo(other) < RivalSight).MinBy(hero.GapTo);

    void Rise()
    {
        if (!MayRise)
            return;
        risesAt = risesAt == 0 ? Now + LiesDead : risesAt;
        if (Now < risesAt)
            return;
        risesAt = 0;
        hero.Revive(atStart: true);
    }

    // Returns the player whom this companion follows: a party member with a connected client.
    HeroUnit? Leader() => hero.Sheet.PartyId == 0 ? null
        : hero.Field.Heroes.FirstOrDefault(other => other.Viewer != null && other.Sheet.PartyId == hero.Sheet.PartyId);

    void Follow(HeroUnit leader)
    {
        if (leader.Target is { } foe && hero.CanAttack(foe))
            Attack(foe);
        else
            StayWith(leader);
    }

    void StayWith(HeroUnit leader)
    {
        if (Flat.Distance(hero.Position, leader.Position) > KeepsNear)
            GoTo(hero.Field.Ground.Towards(leader.Position, PlaceBehind(leader)));
    }

    // Returns this companion's position behind the leader. The party's companions form an arc there.
    Vector3 PlaceBehind(HeroUnit leader)
    {
        const float step = 0.7f;
        var before = hero.Field.Heroes.Count(other => other != leader && other.Sheet.PartyId == hero.Sheet.PartyId && other.Id < hero.Id);
        return leader.Position + Flat.Direction(leader.Heading + MathF.PI + (before - 1.5f) * step) * KeepsNear / 2;
    }

    // Returns a field boss that a real player is fighting, or null. The boss is too strong for one player, so all dolls
    // in the channel come to help.
    MonsterUnit? HuntedBoss()
    {
        foreach (var unit in hero.Field.Units)
            if (unit is MonsterUnit { IsHuntedByPeople: true } boss && hero.CanAttack(boss))
                return boss;
        return null;
    }

    void Help(MonsterUnit boss)
    {
        if (hero.GapTo(boss) < Sight)
            Attack(boss);
        else if (!hero.IsMoving)
            GoTo(boss.Position, stopShort: Sight / 2);
    }

    // Returns the monster to hunt: the current target while it lives, otherwise the nearest ordinary one that no other
    // hero is fighting.
    Unit? Prey()
    {
        if (hero.Target is { IsAlive: true } present && hero.CanAttack(present))
            return present;
        var (nearest, least) = ((Unit?)null, Sight);
        foreach (var unit in hero.Field.Units)
        {
            if (unit is not MonsterUnit { Kind: { IsHerb: false, IsBoss: false } } || !hero.CanAttack(unit))
                continue;
            var distance = Flat.Distance(hero.Position, unit.Position);
            if (distance < least && !IsTaken(unit))
                (nearest, least) = (unit, distance);
        }
        return nearest;
    }

    bool IsTaken(Unit prey) => prey.Target is HeroUnit victim && victim != hero
        || hero.Field.Heroes.Any(other => other != hero && other.Target == prey);

    void Attack(Unit foe)
    {
        if (hero.Target == foe)
            return;
        hero.Obey(new CMsgSetAutoMode { Auto = 2 });
        hero.Obey(new CMsgSetTarget { TargetId = foe.Id });
        hero.Obey(new CMsgSetTrackTarget { TargetId = foe.Id });
    }

    void Stroll(Random chance)
    {
        thinksAt = Now + chance.Next(ShortestRest, LongestRest);
        if (chance.Next(5) == 0 && hero.Field.Content.Gestures is { Count: > 0 } gestures)
            hero.Obey(new CMsgAnimState { State = gestures[chance.Next(gestures.Count)] });
        else
            WalkTo(hero.Position + Flat.Direction(chance.NextSingle() * MathF.Tau) * chance.Next(3, (int)Strolls));
    }

    void WalkTo(Vector3 place) => GoTo(hero.Field.Ground.Towards(hero.Position, place));

    void GoTo(Vector3 place, float stopShort = 0)
    {
        var goal = new GPoint(place);
        hero.Obey(new CMsgTrackTo { X = goal.X, Y = goal.Y, Z = goal.Z, MIN_DIS = (int)(stopShort * 1000) });
    }
}
