using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// What a hero who fights by himself minds besides his target: the areas that are marked for a blow, and an ally whom he
// escorts.
public sealed partial class HeroUnit
{
    // Milliseconds between two looks at the ground: usually, and on the way out of a marked area. A hero who looked
    // all the time would be hit by nothing, and could fell alone what is meant for a party.
    const int BetweenGlances = 1500, BetweenQuickGlances = 250;

    // Metres: how far the hero keeps from a marked area, and the rings around him on which he looks for a free place.
    const float MarkMargin = 0.4f, NearestRing = 1.5f, FarthestRing = 7.5f;
    const int PlacesOnRing = 12;

    // Metres from an escorted ally within which the hero attacks foes, and within which he stays beside it meanwhile.
    const float GuardReach = 15, StaysBeside = 3;

    long glancesAt;
    bool isEvading;

    // Whether the hero uses all skills but the last by himself: in full automatic mode, or on a hunt.
    bool FightsAlone => autoMode == FullAuto || isTracking && isHunt && Now >= fightsByHandUntil;

    // Leaves a marked area. Returns whether the hero is on the way out.
    bool Evade()
    {
        if (Now < glancesAt)
            return isEvading;
        isEvading = Field.Blows.IsMarked(Position, this) && FindFreePlace() is { } place && Walk(place, Gait.Chase);
        glancesAt = Now + (isEvading ? BetweenQuickGlances : BetweenGlances);
        if (isEvading)
            (plannedFor, stuckSince) = (Position, Now);   // the way to the target must be planned anew
        return isEvading;
    }

    // The nearest place outside of all marked areas. Of several, the one nearest to the target.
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

    // Whether the place is marked for a blow from which the hero would use the skill.
    bool IsApproachMarked(Unit target, Slot slot)
    {
        var side = Flat.Direction(Flat.Heading(target.Position, Position));
        return Field.Blows.IsMarked(target.Position + side * StandOff(target, slot.Skill.RANGE / 1000f), this);
    }

    // Goes along with an ally who is to be escorted, while the target is far from it. Returns false when there is none.
    bool Escort(Unit foe)
    {
        if (Field.Rules.Escorted is not { } ally || ally.GapTo(foe) < GuardReach)
            return false;
        stuckSince = Now;
        if (GapTo(ally) > StaysBeside)
            CloseIn(ally, StaysBeside);
        else
            Halt();
        return true;
    }
}
