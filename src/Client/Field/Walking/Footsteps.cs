using System.Numerics;

namespace Larkfield;

/// Stands beside an animator whose clips say when a foot comes down: each step sounds as the ground there does.
public sealed class Footsteps : Component
{
    /// The ground where no `GroundSound` reaches.
    public string usual = "Grass";

    public void PlaySound(string name)
    {
        if (name == "Step")
            SoundGroups.PlayAt(Transform, GroundSound.At(Transform.Position, usual));
    }
}

/// What steps sound like around its object: "Stone" plays the sound group Step_Stone.
public sealed class GroundSound : Component
{
    static readonly List<GroundSound> all = [];

    public string ground = "Stone";

    /// In metres; up and down it reaches less.
    public float radius = 5, reachUp = 1.5f;

    string group = "";

    protected override void OnEnabled()
    {
        group = "Step_" + ground;
        all.Add(this);
    }

    protected override void OnDisabled() => all.Remove(this);

    internal static string At(Vector3 place, string usual)
    {
        foreach (var sound in all)
        {
            var way = place - sound.Transform.Position;
            if (MathF.Abs(way.Y) < sound.reachUp && way.X * way.X + way.Z * way.Z < sound.radius * sound.radius)
                return sound.group;
        }
        return usual switch { "Grass" => "Step_Grass", "Stone" => "Step_Stone", _ => "Step_" + usual };
    }
}
