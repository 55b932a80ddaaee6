using System.Numerics;

namespace Larkfield;

/// <summary>Sets the sound of steps around its object: "Stone" plays the sound group Step_Stone.</summary>
public sealed class GroundSound : Component
{
    static readonly List<GroundSound> all = [];

    public string ground = "Stone";

    /// <summary>How far the sound reaches in metres: sideways, and up or down.</summary>
    public float radius = 5, reachUp = 1.5f;

    string group = "";

    protected override void OnEnabled()
    {
        group = "Step_" + ground;
        all.Add(this);
    }

    protected override void OnDisabled() => all.Remove(this);

    /// <summary>The sound group of a step at this place; that of grass where no other ground reaches.</summary>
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
