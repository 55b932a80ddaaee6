using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// Steering with the stick. The client moves its hero itself, and the server checks each step.
public sealed partial class HeroUnit
{
    // How much faster than its speed a steered hero may be, as a factor, and for how many seconds it may save up
    // distance: the client's steps come in bursts.
    const float Leeway = 1.1f, SavedSeconds = 1;

    // Metres that a step may lie off the mesh.
    const float StepTolerance = 0.35f;

    // Milliseconds: the time over which other players see a step, and the silence after which the stick counts as
    // released. A client sends a step every 67 ms, but others get it with a step of the field, so they are shown longer
    // ones.
    const int ShownStepTime = 100, StickSilence = 400;
    const int MostWalls = 64;

    readonly Dictionary<string, Wall> walls = [];
    float allowance;
    long lastStepAt = long.MinValue / 2;
    int toldStickPace;

    bool IsSteering => Now - lastStepAt < StickSilence;

    // Called after `Hunt`, which may set the hero walking.
    void StepStick()
    {
        var rate = Speed * Leeway;
        // A hero that was slowed or has just dismounted keeps what it saved: its client learns of that late. While the
        // server moves the hero nothing is saved, or both together would be faster than walking.
        if (!IsMoving && allowance < rate * SavedSeconds)
            allowance = MathF.Min(allowance + rate * Field.StepTime / 1000, rate * SavedSeconds);
        if (toldStickPace != 0 && !IsSteering)
            ReleaseStick();
    }

    void TakeStep(vq.CMsgWalkTo step)
    {
        if (IsRooted || IsLoading)
            return;
        var isFirst = !IsSteering;
        isSentOut = false;
        CancelWalk();
        lastStepAt = Now;
        var wanted = new vq.GPoint(step.X, step.Y, step.Z).toVector3;
        var (place, length) = (wanted, float.PositiveInfinity);
        if (Flat.Distance(Position, wanted) <= allowance && Field.Ground.Sample(wanted, StepTolerance, out place))
            length = Field.Ground.WalkLength(Position, place);
        if (length > allowance)
        {
            Place(Position, Heading);
            return;
        }
        allowance -= length;
        DropPose();
        SetSteered(place, Flat.FromWire(step.DAngle));
        TellOwner(Wire.OwnStep(Id, Position, Heading));
        var pace = Math.Clamp(step.WalkSpeed, 1, (int)(Speed * 1000) + 1);
        if (pace != toldStickPace)
            TellOthers(Wire.Pace(Id, pace / 1000f));
        toldStickPace = pace;
        TellOthers(Wire.Move(Id, isFirst, Position, Heading, ShownStepTime));
    }

    void ReleaseStick()
    {
        lastStepAt = long.MinValue / 2;
        toldStickPace = 0;   // no message: other clients end the hero's walk by themselves
    }

    // Turns the hero, but not in the middle of a skill, whose shape keeps the heading with which it began.
    void TurnInPlace(short heading)
    {
        if (CanAct)
            Face(Flat.FromWire(heading));
    }

    void TellOthers(WireWriter message)
    {
        foreach (var viewer in Watchers)
            if (viewer != Viewer)
                viewer.Send(message);
    }

    void AddWall(vq.CMsgCreateWall wall)
    {
        if (walls.Count < MostWalls)
            walls[wall.Name ?? ""] = new(wall.Pos.toVector3, Flat.FromWire(900 - wall.RotY), wall.SizeY, wall.SizeX);
    }

    private protected override bool IsBarred(Vector3 position)
    {
        foreach (var wall in walls.Values)
            if (wall.Holds(position, Radius) && !wall.Holds(Position, Radius))
                return true;
        return false;
    }

    // A box around its centre, with its depth along the heading.
    readonly record struct Wall(Vector3 Centre, float Heading, float Depth, float Width)
    {
        public bool Holds(Vector3 point, float margin)
        {
            var offset = Flat.Relative(Centre, Heading, point);
            return MathF.Abs(offset.X) < Depth / 2 + margin && offset.Y < Width / 2 + margin;
        }
    }
}
