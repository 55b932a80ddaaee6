using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// Walks that the client requests, and what the hero does at the goal, such as gathering a herb.
public sealed partial class HeroUnit
{
    const int MostHints = 64, GatherTime = 1500;

    // The duration in milliseconds of an additional last step, which the server sends when a walk ends. Without it, the
    // client may stop the hero up to a metre before the goal, for example just outside a portal.
    const int LastStepTime = 100;

    // How near the hero must be to a herb to gather it, to his goal to have arrived, and to an NPC to use him, in
    // metres.
    const float GatherReach = 1.2f, ArrivalSlack = 1.5f, NpcReach = 5;

    // A walk that the client has requested. `NpcIdx` is the NPC to use at the goal, or 0.
    sealed record Trip(Vector3 Goal, float StopShort, int NpcIdx)
    {
        public Vector3[] Hints { get; set; } = [];

        // The position where the hero last started to walk, or null if he hasn't started.
        public Vector3? SetOffAt { get; set; }

        // Whether a cut scene has begun during the walk. The hero then waits until it ends.
        public bool IsInterrupted { get; set; }
    }

    // An action that takes time: gathering `Herb`, or using an NPC. Moving or being hit interrupts it.
    sealed record Errand(uint Id, long EndsAt, MonsterUnit? Herb, int NpcIdx);

    Trip? trip;
    Errand? errand;
    byte walkId;

    void Travel(vq.GPoint goal, vq.GPoint[] hints, int stopShort, int npcIdx, byte walkId)
    {
        ClearWalk(keepMoving: true);
        this.walkId = walkId;
        isSentOut = true;
        trip = new(goal.toVector3, Math.Max(0, stopShort) / 1000f, npcIdx)
        {
            Hints = hints.Length <= MostHints ? Array.ConvertAll(hints, hint => hint.toVector3) : [],
        };
        if (!IsAlive)
            FinishWalk(isCancelled: true);
    }

    // Continues the requested walk. If a skill or stun has stopped the hero, he starts again, as long as he still gets
    // closer to the goal.
    void StepTrip()
    {
        var (goal, stopShort, npcIdx) = trip!;
        if (npcIdx == 0 && EscortTo(goal))
        {
            (trip.SetOffAt, trip.Hints) = (null, []);   // the client's path began where the hero was then
            return;
        }
        if (IsRooted || IsMoving && trip.SetOffAt != null)
            return;
        var distance = Flat.Distance(Position, goal);
        if (distance <= stopShort + (trip.SetOffAt == null ? 0.1f : ArrivalSlack))
        {
            // Nobody steps aside at a portal, because he might step out of it.
            if (trip.SetOffAt != null && NpcNear(npc => npc.NPC_TYPE == "PORTAL", PortalReach) == null && StepAside(goal))
                return;
            Halt();
            Tell(Wire.Move(Id, false, Position, Heading, LastStepTime));
            Arrive(npcIdx);
            return;
        }
        var isStuck = trip.SetOffAt is { } last && Flat.Distance(last, Position) < 0.1f;
        if (isStuck || !Walk(goal, Gait.Route, stopShort, trip.Hints))
        {
            FinishWalk(isCancelled: true);
            return;
        }
        trip.SetOffAt = Position;
        trip.Hints = [];
    }

    void Arrive(int npcIdx)
    {
        // The player's order to walk to an NPC ends when the hero arrives there. Any other order stays in force,
        // because the hero may have to fight at his destination.
        isSentOut &= npcIdx == 0;
        if (NpcNear(npc => npc.NPC_IDX == npcIdx && npc.CASTING_DUR > 0, NpcReach)?.Npc is not { } npc)
        {
            FinishWalk(isCancelled: false);
            return;
        }
        var time = npc.CASTING_DUR * 1000L;
        BeginErrand(time, null, npcIdx);
        TellOwner(Wire.NpcCastBegins(errand!.Id, time, Field.Content.Look("Cast").TEXT, npcIdx));
    }

    void GoGather(MonsterUnit herb)
    {
        if (GapTo(herb) > GatherReach)
        {
            if (!CloseIn(herb, GatherReach))
                GiveUpTarget();
            return;
        }
        Halt();
        Face(Flat.Heading(Position, herb.Position, Heading));
        BeginErrand(GatherTime, herb, 0);
        TellOwner(Wire.CastBegins(errand!.Id, GatherTime, Field.Content.Look("Cast").TEXT, herb.Name));
    }

    void BeginErrand(long time, MonsterUnit? herb, int npcIdx)
    {
        errand = new(Field.NewId(), Now + time, herb, npcIdx);
        SetRiding(0);
        Play("Gather");
    }

    void StepErrand()
    {
        if (Now < errand!.EndsAt)
            return;
        var herb = errand.Herb;
        EndErrand(isDone: herb?.IsAlive != false);
        if (herb == null)
            FinishWalk(isCancelled: false);
        else if (herb.IsAlive)   // Another hero may have gathered the herb first.
            herb.Gather(this);
    }

    // Cancels the hero's walk if he is already busy at its goal, for example gathering a herb.
    void CancelWalkIfCasting()
    {
        if (errand != null)
            CancelWalk();
    }

    void EndErrand(bool isDone)
    {
        if (errand == null)
            return;
        TellOwner(errand.Herb == null ? Wire.NpcCastEnds(errand.Id, isDone, errand.NpcIdx)
            : Wire.CastEnds(errand.Id, isDone, isDone ? "채집했습니다" : "끊겼습니다"));
        errand = null;
        if (IsAlive)
            Play("Locomotion");
    }

    void CancelWalk()
    {
        if (Target is MonsterUnit { Kind.IsHerb: true })
            SetTarget(null);
        FinishWalk(isCancelled: true);
    }

    void FinishWalk(bool isCancelled)
    {
        var id = walkId;
        ClearWalk();
        if (id != 0)
            TellOwner(Wire.WalkDone(id, isCancelled));
    }

    void ClearWalk(bool keepMoving = false)
    {
        EndErrand(isDone: false);
        walkId = 0;
        trip = null;
        isTracking = false;
        if (!keepMoving)
            Halt();
    }
}
