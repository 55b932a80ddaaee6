using System.Numerics;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Models;

/// <summary>Tests the characters of content/models in all of their animations, without a window.</summary>
public sealed class FigureTests : EngineTest
{
    // Parts of the body. Each reaches from one bone to another, and has a radius in metres.
    static readonly (string From, string To, float Radius)[] limbs =
        [("Hips", "Neck", 0.12f), ("Thigh.R", "Shin.R", 0.07f), ("Thigh.L", "Shin.L", 0.07f), ("Shin.R", "Foot.R", 0.06f),
            ("Shin.L", "Foot.L", 0.06f)];

    public FigureTests() => BuiltContent.Open();

    public override void Dispose()
    {
        base.Dispose();
        BuiltContent.Close();
    }

    static Bundle Models => Bundles.Find("models")!;

    /// <summary>Returns the clips that a character plays for the states of its animation controller.</summary>
    internal static AnimationClip[] ClipsOf(SceneObject figure)
    {
        var set = figure.GetComponent<Animator>()!.Controller!;
        return [.. set.Plan.clips.Select(c => set.FindClip(c!.Name[set.Plan.prefix.Length..])!).Distinct()];
    }

    // Puts the character into every pose of all its clips, one after the other.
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
            wounds.AddRange(limbs.Select(l => (Name: l.From, Shape: ContactShape.Capsule(At(l.From), At(l.To), l.Radius)))
                .Append((Name: "Head", Shape: ContactShape.Capsule(head, head, 0.17f)))
                .Where(part => blade.Touches(part.Shape))
                .Select(part => $"{clip.Name} at {time / clip.length:0.00}: {part.Name}"));
        }
        Assert.True(wounds.Count == 0, string.Join("; ", wounds));

        Vector3 At(string bone) => figure.FindBone(bone)!.Transform.Position;
    }

    // A part outside the bounds would disappear at the edge of the screen, and its shadow would be cut off.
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
                    if (Vector3.Transform(corner.Position,
                        skin.Mesh.BindPoses[corner.BoneAt(0)] * skin.Bones[corner.BoneAt(0)]!.LocalToWorld) is var at
                        && at != Vector3.Clamp(at, box.Min, box.Max))
                        Assert.Fail($"{skin.Name} reaches to {at} in {clip.Name} at {time} s");
            }
    }

    // A missing motion would otherwise go unnoticed, because the animation set silently uses Idle instead.
    [Theory]
    [InlineData("HaramA", 5), InlineData("DodamA", 5), InlineData("MirinaeA", 5)]
    [InlineData("Sporecap", 2), InlineData("KingCap", 4), InlineData("Mosshorn", 2), InlineData("Barkbeast", 4)]
    [InlineData("Scarecrow", 1), InlineData("Ferryman", 3), InlineData("Crow", 2), InlineData("Owl", 4)]
    public void A_fighter_has_a_motion_of_its_own_for_each_skill_a_hit_and_its_death(string name, int skills)
    {
        var set = Models.Load<SceneObject>(name)!.GetComponent<Animator>()!.Controller!;
        var clips = Enumerable.Range(1, skills).Select(n => "Skill" + n).Concat(["Hit", "Fall"])
            .Select(c => set.FindClip(c)!).ToList();
        Assert.All(clips, clip => Assert.False(clip.loop, clip.Name));
        Assert.Equal(clips.Count, clips.DistinctBy(clip => clip.rotations.Sum(turn => turn.X)).Count());
    }

    // The software renderer must be able to draw many characters at once.
    [Fact]
    public void No_figure_has_too_many_triangles() => Assert.All(Figures.All, name =>
    {
        var meshes = Models.Load<SceneObject>(name)!.GetComponentsBelow<SkinnedMeshRenderer>(includeInactive: true);
        var byLevel = meshes.ToLookup(m => char.IsDigit(m.Name[^1]) ? m.Name[^1] - '0' : 0, m => m.Mesh!.Indices.Length / 3);
        Assert.InRange(byLevel[0].Sum(), 100, 2500);
        Assert.InRange(byLevel[2].Sum(), 50, 1100);
    });

    [Theory]
    [InlineData(0, false), InlineData(1, true)]
    public void A_hero_who_strikes_on_the_move_keeps_running(float pace, bool liftsFoot)
    {
        var figure = Models.Load<SceneObject>("HaramA")!.Instantiate();
        var animator = figure.GetComponent<Animator>()!;
        animator.SetFloat("Vertical", pace);
        animator.Play("Skill_4");
        var highest = 0f;
        for (var step = 0; step < 15; step++)
        {
            animator.Step(1 / 30f);
            highest = Math.Max(highest, figure.FindBone("Foot.L")!.Transform.Position.Y);
        }
        Assert.Equal(liftsFoot, highest > 0.25f);
    }

    [Fact]
    public void A_scaled_figure_rests_as_it_was_modelled_and_holds_things_at_their_own_size()
    {
        var lark = Models.Load<SceneObject>("GreatLark")!.Instantiate();
        var skin = lark.GetComponentBelow<SkinnedMeshRenderer>()!;
        var slot = Array.IndexOf(skin.Mesh!.BoneNames, "Head");
        var head = skin.Mesh.Vertices.ToArray().First(v => v.BoneAt(0) == slot).Position;
        Assert.True(head.Y > 1.5f);
        Assert.True(Vector3.Distance(head,
            Vector3.Transform(head, skin.Mesh.BindPoses[slot] * skin.Bones[slot]!.LocalToWorld)) < 0.1f);
        var seat = lark.FindBone("RidePivot")!.Transform;
        Assert.Equal(1, Vector3.Distance(seat.Position, seat.ToWorld(Vector3.UnitX)), 0.05f);
    }

    [Fact]
    public void Every_sound_that_a_clip_asks_for_is_there()
    {
        Bundles.Find("audio")!.Load<SceneObject>("MasterAudio")!.Instantiate();
        var names = Models.Paths.Select(p => Models.Load<AnimationClip>(Path.GetFileNameWithoutExtension(p)))
            .OfType<AnimationClip>()
            // Leave out "Step", which is replaced by the sound of the ground.
            .SelectMany(c => c.events).Where(e => e.method == "PlaySound" && e.text != "Step")
            .Select(e => e.text!).ToList();
        Assert.NotEmpty(names);
        Assert.All(names, name => Assert.True(SoundGroups.Exists(name), name));
    }

    // The heroes of other players use the variant of a sound with the prefix "Remote_".
    [Fact]
    public void Every_sound_of_a_skill_is_there_for_its_user_and_for_others()
    {
        Bundles.Find("audio")!.Load<SceneObject>("MasterAudio")!.Instantiate();
        var rows = File.ReadAllLines(Path.Combine(BuiltContent.Root, "content/tables/Battle/S_LOOK.csv"))
            .Select(l => l.Split(','));
        var column = Array.IndexOf(rows.First(), "SOUND");
        var names = rows.Skip(1).Select(row => row[column]).Where(name => name != "").ToList();
        Assert.NotEmpty(names);
        Assert.All(names, name => Assert.True(SoundGroups.Exists(name) && SoundGroups.Exists("Remote_" + name), name));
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
