using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// Things that an automatically fighting hero considers besides his target: ground areas that are marked for an attack, his
// own wounds, and an ally whom he escorts.
public sealed partial class HeroUnit
{
    // How often an automatically fighting hero checks whether he stands in an area that is marked for an attack, in
    // milliseconds: normally, with less than half of his life, and while he is leaving one. The delay is deliberate, because
    // a hero who always reacts at once would never be hit.
    const int BetweenGlances = 1500, BetweenCarefulGlances = 500, BetweenQuickGlances = 250;

    // How far the hero stays away from an area that is marked for an attack, and the smallest and largest radius in
    // which he looks for a free place, in metres.
    const float MarkMargin = 0.4f, NearestRing = 1.5f, FarthestRing = 7.5f;
    const int PlacesOnRing = 12;

    // Distances in metres: an enemy this close to the escorted ally is attacked. Otherwise the hero stays this close to
    // the ally, and hurries if he is farther away than `CatchesUp`. A walk that ends this close to an enemy leads to it.
    const float GuardReach = 15, StaysBeside = 3, CatchesUp = 4, MeetsFoe = 8;

    // The shares of his life below which the hero rests before the next fight, and with which he goes on.
    const float Tired = 0.7f, Rested = 0.95f;

    // The longest rest after the hero has left battle mode, and the time after which a resting hero sits down, in
    // milliseconds. The next wave of enemies may appear before that.
    const int LongestRest = 15_000, SitsDownAfter = 3000;

    long glancesAt;
    bool isEvading;
    bool sitsToRest;
    long restBeganAt, lastRestedAt = long.MinValue / 2, restEndsAt, escortedAt = long.MinValue / 2;

    /// <summary>Whether the hero is resting between two fights. His companions wait for him.</summary>
    internal bool IsRecovering => Now - lastRestedAt <= Field.StepTime;

    // Whether the hero uses his skills automatically: in full automatic mode, or on a hunt.
    bool FightsAlone => autoMode == FullAuto || isTracking && isHunt && Now >= fightsByHandUntil;

    // Makes the hero leave an area that is marked for an attack. Returns whether he is doing so.
    bool Evade()
    {
        if (Now < glancesAt)
            return isEvading;
        isEvading = Field.Blows.IsMarked(Position, this) && FindFreePlace() is { } place && Walk(place, Gait.Chase);
        glancesAt = Now + (isEvading ? BetweenQuickGlances : Hp * 2 < HpMax ? BetweenCarefulGlances : BetweenGlances);
        if (isEvading)
            // The hero has left the path to his target, so he must plan a new one afterwards.
            (plannedFor, stuckSince) = (Position, Now);
        return isEvading;
    }

    // Finds the nearest position outside of all marked areas. If several are equally near, returns the one closest to
    // the target.
    Vector3? FindFreePlace()
    {
        var goal = Target?.Position ?? Position;
        for (var distance = NearestRing; distance <= FarthestRing; distance += NearestRing)
        {
            Vector3? best = null;
            for (var i = 0; i < PlacesOnRing; i++)
            {
                var direction = Flat.Direction(Heading + MathF.Tau * i / PlacesOnRing);
                var place = Field.Ground.Towards(Position, Position + direction * distance);
                if (!Field.Blows.IsMarked(place, this, MarkMargin)
                    && (best is not { } other || Flat.Distance(place, goal) < Flat.Distance(other, goal)))
                    best = place;
            }
            if (best != null)
                return best;
        }
        return null;
    }

    // Whether the hero would have to stand in a marked area to use this skill on the target.
    bool IsApproachMarked(Unit target, Slot slot)
    {
        var side = Flat.Direction(Flat.Heading(target.Position, Position));
        return Field.Blows.IsMarked(target.Position + side * StandOff(target, slot.Skill.RANGE / 1000f), this);
    }

    // Lets a wounded hero recover before he goes for the next enemies of a dungeon. Returns whether he is resting.
    bool Rest()
    {
        if (IsInBattle)
            restEndsAt = Now + LongestRest;
        if (Hp >= HpMax * (IsRecovering ? Rested : Tired) || Now >= restEndsAt || !FightsAlone || !Field.Rules.AllowsRest
            || IsCampAttacked())
        {
            if (sitsToRest)
                DropPose();
            sitsToRest = false;
            return false;
        }
        if (!IsRecovering)
            restBeganAt = Now;
        lastRestedAt = stuckSince = Now;
        Halt();
        if (Now == restBeganAt + SitsDownAfter)
        {
            TellOwner(Wire.Number(Id, Field.Content.Look("Rests"), 0));
            SetRiding(0);
            Pose(Field.Content.State("Sit_Start"), until: long.MaxValue);
            sitsToRest = true;
        }
        return true;
    }

    // Whether a monster is fighting somebody of the hero's camp.
    bool IsCampAttacked()
    {
        foreach (var unit in Field.Units)
            if (unit is MonsterUnit { IsAlive: true, Target: { } victim } && unit.Camp != Camp && victim.Camp == Camp)
                return true;
        return false;
    }

    // Stays with the ally to be escorted while the target is far from that ally. Returns false if the hero may attack
    // the target: also if it already fights him, because a monster that he leaves goes home and recovers.
    bool Escort(Unit foe)
    {
        if (Field.Rules.Escorted is not { } ally || ally.GapTo(foe) < GuardReach || foe.Target == this)
            return false;
        StayBeside(ally);
        return true;
    }

    // Stays with the ally to be escorted, instead of going ahead to enemies at `goal`. Returns false if the hero may go
    // there. This also holds for a click on the map, because the client requests that walk in the same way as a hunt's. To
    // go ahead all the same, the player has to steer.
    bool EscortTo(Vector3 goal)
    {
        if (Field.Rules.Escorted is not { } ally || Flat.Distance(ally.Position, goal) < GuardReach)
            return false;
        var foes = 0;
        foreach (var unit in Field.Units)
            if (CanAttack(unit) && Flat.Distance(unit.Position, goal) < MeetsFoe)
            {
                if (unit.Target == this)
                    return false;
                foes++;
            }
        if (foes > 0)
            StayBeside(ally);
        return foes > 0;
    }

    void StayBeside(Unit ally)
    {
        stuckSince = escortedAt = Now;
        if (GapTo(ally) > StaysBeside)
            CloseIn(ally, StaysBeside);
        else if (!ally.IsMoving)
            Halt();
    }

    // Beside the ally, the hero walks as slowly as he does. Otherwise, he would stop and start again at every step.
    private protected override float ChaseSpeed
        => Now - escortedAt <= Field.StepTime && Field.Rules.Escorted is { } ally && GapTo(ally) < CatchesUp
            ? MathF.Min(Speed, ally.Speed) : Speed;
}
