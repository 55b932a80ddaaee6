using System.Numerics;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Models;

/// The figures of content/models in all that they do, without a window.
public sealed class FigureTests : EngineTest
{
    /// From a bone towards another, and how thick the body is there.
    static readonly (string From, string To, float Radius)[] limbs =
        [("Hips", "Neck", 0.12f), ("Thigh.R", "Shin.R", 0.07f), ("Thigh.L", "Shin.L", 0.07f), ("Shin.R", "Foot.R", 0.06f), ("Shin.L", "Foot.L", 0.06f)];

    public FigureTests() => BuiltContent.Open();

    public override void Dispose()
    {
        base.Dispose();
        BuiltContent.Close();
    }

    static Bundle Models => Bundles.Find("models")!;

    /// What a figure plays for the states of its controller.
    internal static AnimationClip[] ClipsOf(SceneObject figure)
    {
        var set = figure.GetComponent<Animator>()!.Controller!;
        return [.. set.Plan.clips.Select(c => set.FindClip(c!.Name[set.Plan.prefix.Length..])!).Distinct()];
    }

    /// Puts the figure into each pose of each of them.
    static IEnumerable<(AnimationClip Clip, float Time)> Poses(SceneObject figure)
    {
        figure.GetComponent<Animator>()!.Enabled = false;
        var player = figure.AddComponent<ClipPlayer>();
        foreach (var clip in ClipsOf(figure))
        {
            player.Play(clip);
            for (var time = 0f; time < clip.length; time += 1 / AnimationClip.PosesPerSecond)
                yield return (clip, player.Time = time);
        }
    }

    [Theory]
    [InlineData("HaramC", "HaramSwordC", 0.1f, 0.95f)]
    [InlineData("DodamA", "DodamArmA", 0.1f, 0.7f)]
    [InlineData("MirinaeA", "MirinaeStaffA", -0.7f, 0.9f)]
    public void No_hero_runs_his_weapon_through_himself(string hero, string weapon, float from, float to)
    {
        var figure = Models.Load<SceneObject>(hero)!.Instantiate();
        var held = figure.FindBone(weapon)!.Transform;
        var wounds = new List<string>();
        foreach (var (clip, time) in Poses(figure))
        {
            var blade = ContactShape.Capsule(held.ToWorld(new(0, from, 0)), held.ToWorld(new(0, to, 0)), 0);
            var head = figure.FindBone("Head")!.Transform.ToWorld(new(0, 0.2f, 0));
            wounds.AddRange(limbs.Select(l => (Name: l.From, Shape: ContactShape.Capsule(At(l.From), At(l.To), l.Radius))).Append((Name: "Head", Shape: ContactShape.Capsule(head, head, 0.17f)))
                .Where(part => blade.Touches(part.Shape)).Select(part => $"{clip.Name} at {time / clip.length:0.00}: {part.Name}"));
        }
        Assert.True(wounds.Count == 0, string.Join("; ", wounds));

        Vector3 At(string bone) => figure.FindBone(bone)!.Transform.Position;
    }

    /// What leaves its bounds is not drawn at the edge of the picture, and its shadow is cut.
    [Theory]
    [InlineData("HaramA")]
    [InlineData("Capling")]
    [InlineData("KingCap")]
    [InlineData("Barkbeast")]
    [InlineData("Crow")]
    [InlineData("Owl")]
    [InlineData("Gate")]
    public void Every_part_stays_within_its_bounds(string name)
    {
        var figure = Models.Load<SceneObject>(name)!.Instantiate();
        var skins = figure.GetComponentsBelow<SkinnedMeshRenderer>().Where(s => s.Name.EndsWith('2')).ToList();
        Assert.NotEmpty(skins);
        foreach (var (clip, time) in Poses(figure))
            foreach (var skin in skins)
            {
                var box = skin.WorldBounds;
                foreach (var corner in skin.Mesh!.Vertices)
                    if (Vector3.Transform(corner.Position, skin.Mesh.BindPoses[corner.BoneAt(0)] * skin.Bones[corner.BoneAt(0)]!.LocalToWorld) is var at && at != Vector3.Clamp(at, box.Min, box.Max))
                        Assert.Fail($"{skin.Name} reaches to {at} in {clip.Name} at {time} s");
            }
    }

    [Fact]
    public void Every_sound_that_a_clip_asks_for_is_there()
    {
        Bundles.Find("audio")!.Load<SceneObject>("MasterAudio")!.Instantiate();
        var names = Models.Paths.Select(p => Models.Load<AnimationClip>(Path.GetFileNameWithoutExtension(p))).OfType<AnimationClip>()
            .SelectMany(c => c.events).Where(e => e.method == "PlaySound" && e.text != "Step").Select(e => e.text!).ToList();   // steps sound as the ground does
        Assert.NotEmpty(names);
        Assert.All(names, name => Assert.True(SoundGroups.Exists(name), name));
    }

    [Fact]
    public void A_blow_makes_one_flinch_but_raises_nobody_from_the_dead()
    {
        var animator = Models.Load<SceneObject>("Capling")!.Instantiate().GetComponent<Animator>()!;
        foreach (var (state, after) in new[] { ("Locomotion", "Hit"), ("Dead", "Dead") })
        {
            animator.Play(state);
            animator.SetTrigger("Hit");
            Step(10);
            Assert.Equal(Animator.StringToHash(after), animator.CurrentState());
        }
    }
}
