using System.Numerics;

namespace Larkfield;

/// <summary>Sets the sound of footsteps near its object: "Stone" plays the sound group Step_Stone.</summary>
public sealed class GroundSound : Component
{
    static readonly List<GroundSound> all = [];

    public string ground = "Stone";

    /// <summary>The horizontal and the vertical distance from this object within which footsteps have this sound, in
    /// metres.</summary>
    public float radius = 5, reachUp = 1.5f;

    string group = "";

    protected override void OnEnabled()
    {
        group = "Step_" + ground;
        all.Add(this);
    }

    protected override void OnDisabled() => all.Remove(this);

    /// <summary>Returns the sound group for a footstep at this position. The default is grass.</summary>
    internal static string At(Vector3 place)
    {
        foreach (var sound in all)
        {
            var way = place - sound.Transform.Position;
            if (MathF.Abs(way.Y) < sound.reachUp && way.X * way.X + way.Z * way.Z < sound.radius * sound.radius)
                return sound.group;
        }
        return "Step_Grass";
    }
}
