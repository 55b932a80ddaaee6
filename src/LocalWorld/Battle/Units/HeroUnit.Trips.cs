using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// The walks that a client asks for, and what a hero does at their end: gather a herb, or spend a while at an NPC.
// The newest request ends with exactly one VMsgDoneMoveTo; one that is replaced gets none.
public sealed partial class HeroUnit
{
    const int MostHints = 64, GatherTime = 1500;

    // Milliseconds of the last step, which is sent at the end of a walk. Without it the client would leave the hero
    // where it shows him then, up to a metre before the goal: just outside a portal he would wait in vain, and a new
    // request wouldn't move him.
    const int LastStepTime = 100;

    // Metres: from how far a herb is gathered, how far from its goal a walk may end, and from how far an
    // NPC is used.
    const float GatherReach = 1.2f, ArrivalSlack = 1.5f, NpcReach = 5;

    // A walk to a goal that the client has asked for. `NpcIdx` is the NPC to use there, or 0.
    sealed record Trip(Vector3 Goal, float StopShort, int NpcIdx)
    {
        public Vector3[] Hints { get; set; } = [];

        // Where the hero last set off; null before that.
        public Vector3? SetOffAt { get; set; }

        // Whether a scene has interrupted the trip. A trip that begins during a scene is part of it, and isn't held up.
        public bool IsInterrupted { get; set; }
    }

    // What takes the hero a while: gathering `Herb`, or the use of an NPC. A step or a blow interrupts it.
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

    // A skill or a stun may halt the hero on the way; it then sets off again, for as long as that gets it anywhere.
    void StepTrip()
    {
        var (goal, stopShort, npcIdx) = trip!;
        if (IsRooted || IsMoving && trip.SetOffAt != null)
            return;
        var distance = Flat.Distance(Position, goal);
        if (distance <= stopShort + (trip.SetOffAt == null ? 0.1f : ArrivalSlack))
        {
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
        isSentOut &= npcIdx == 0;   // at an NPC the order is done; elsewhere the hero may wait for its prey to come back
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
        else if (herb.IsAlive)   // another hero may have been quicker
            herb.Gather(this);
    }

    // Interrupts the hero's errand, if any. The client is told that its walk was cancelled, and asks for it again.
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
