using System.Numerics;

namespace Larkfield;

/// Lets posts, trees and stalls fade while they stand between a camera and the one it follows.
sealed class SeeThrough
{
    sealed class Faded(MeshRenderer thing)
    {
        public readonly MeshRenderer Thing = thing;
        public readonly Material?[] Before = thing.Materials, Twins = Array.ConvertAll(thing.Materials, TwinOf);
        public float Alpha = 1;
    }

    /// What is wider is a wall. They fade to so much, in so many seconds.
    public const float MostWidth = 6.5f;
    const float Least = 0.22f, Time = 0.22f;

    static readonly int alphaId = ShaderProperty.Id("_Alpha");

    readonly List<MeshRenderer> between = [];
    readonly List<Faded> faded = [];

    /// What has no see-through shader, such as water, stays as it is.
    static Material? TwinOf(Material? material)
        => material.Alive() && Shader.Find(material.Shader.Name + "_Alpha") is { } glass ? new(material) { Shader = glass } : material;

    /// `aside` is half the width of the one who is to be seen.
    public void Update(Vector3 eye, Vector3 seen, Vector3 aside, float seconds)
    {
        between.Clear();
        for (var side = -1; side <= 1; side++)
            Scenery.FindBetween(eye, seen + aside * side, MostWidth, between);
        foreach (var thing in between)
            if (!Knows(thing))
                faded.Add(new(thing));
        for (var i = faded.Count - 1; i >= 0; i--)
            if (!Fade(faded[i], between.Contains(faded[i].Thing) ? -seconds / Time : seconds / Time))
                faded.RemoveAt(i);
    }

    /// All is whole again at once.
    public void End()
    {
        foreach (var one in faded)
            Fade(one, 1);
        faded.Clear();
    }

    bool Knows(MeshRenderer thing)
    {
        foreach (var known in faded)
            if (ReferenceEquals(known.Thing, thing))
                return true;
        return false;
    }

    /// False when it is whole again, or gone.
    static bool Fade(Faded one, float by)
    {
        if (!one.Thing.Alive())
            return false;
        one.Alpha = Math.Clamp(one.Alpha + by, Least, 1);
        for (var i = 0; i < one.Twins.Length; i++)
            if (one.Twins[i] != one.Before[i])
                one.Twins[i]!.SetFloat(alphaId, one.Alpha);
        one.Thing.Materials = one.Alpha < 1 ? one.Twins : one.Before;
        one.Thing.keepsShadow = one.Alpha < 1;
        return one.Alpha < 1;
    }
}
