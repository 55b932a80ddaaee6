using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// Control with the stick. The client moves its hero itself, and the server checks each step.
public sealed partial class HeroUnit
{
    // By which factor the client may exceed the hero's speed, and how many seconds of movement it may catch up on after
    // a delay.
    const float Leeway = 1.1f, SavedSeconds = 1;

    // The hero's steps may end this far outside of the walkable ground, in metres.
    const float StepTolerance = 0.35f;

    // In milliseconds: how long other clients animate each step of a hero steered with the joystick, and how long after
    // the last step the joystick counts as released.
    const int ShownStepTime = 100, StickSilence = 400;
    const int MostWalls = 64;

    readonly Dictionary<string, Wall> walls = [];
    float allowance;
    long lastStepAt = long.MinValue / 2;
    int toldStickPace;

    bool IsSteering => Now - lastStepAt < StickSilence;

    // Called in each step of the field, after `Hunt`, which may start a walk. Updates the distance that the player may
    // still steer the hero, which limits the hero's speed. Also notices when the stick is released.
    void StepStick()
    {
        var rate = Speed * Leeway;
        // The player may steer the hero `allowance` metres. This grows with time, but not while the server moves him,
        // or he could exceed his speed.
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
        // Not sent to the other clients: they stop the hero by themselves when no more steps arrive.
        toldStickPace = 0;
    }

    // Turns the hero, except while he uses a skill, because the skill's area keeps its original direction.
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

    // A wall that the hero can't enter. `Depth` is measured along `Heading`, and `Width` across it.
    readonly record struct Wall(Vector3 Centre, float Heading, float Depth, float Width)
    {
        public bool Holds(Vector3 point, float margin)
        {
            var offset = Flat.Relative(Centre, Heading, point);
            return MathF.Abs(offset.X) < Depth / 2 + margin && offset.Y < Width / 2 + margin;
        }
    }
}
