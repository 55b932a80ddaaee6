/*
 * Plays the walking screen from start to end: Open loads a place and puts the hero and the camera
 * there, posted clicks and keys lead him, and Step advances the time by frames, 60 to the second.
 * The tests then measure his position, speed, bones, camera and name plates instead of looking at
 * pictures. Click and WalkThere belong together: the first sets a goal by a click on visible
 * ground, the second follows him there and checks each frame of the way.
 */
using System.Numerics;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Walking;

/// The hero in the town square and the meadow, led by clicks and keys.
public sealed class WalkTests : EngineTest
{
    const float Basin = 2.55f;   // the fountain's radius; it stands in the middle of the square

    /// <summary>
    /// The test framework creates an object of this class for each test, so the content is opened
    /// before each test and closed after it.
    /// </summary>
    public WalkTests() => BuiltContent.Open();

    public override void Dispose()
    {
        // The base class cleans up first, while the content that its objects came from is still
        // open.
        base.Dispose();
        BuiltContent.Close();
    }

    /// <summary>
    /// These are looked up at each use, because opening a place can replace the objects; a stored
    /// reference could belong to an earlier scene.
    /// </summary>
    static SceneObject Hero => World.Find("WalkingHero")!;
    static Walker Walker => Hero.GetComponent<Walker>()!;
    static FollowCamera View => World.Find("Main Camera")!.GetComponent<FollowCamera>()!;
    static Vector3 Place => Hero.Transform.Position;

    /// <summary>
    /// Without `at`, the hero stays where the place itself puts him, and `yaw` is ignored.
    /// </summary>
    static void Open(string place, Vector3? at = null, float yaw = 0)
    {
        Assert.True(WalkScreen.Open(place));
        // The scene gets a few frames to start before the hero is moved, and later half a second
        // for him and the camera to come to rest.
        Step(3);
        if (at is { } there)
        {
            Assert.True(Walker.Place(there, yaw));
            View.Place(yaw);
        }
        Step(30);
    }

    /// Clicks where a place of the ground is seen.
    static void Click(Vector3 ground)
    {
        var pixel = View.Camera.WorldToScreen(ground);
        // The click hits whatever is in front at that pixel. Unless the ray meets the ground
        // within 0.3 of the wanted place, the test fails here with the reason, and not later with
        // a hero who went elsewhere.
        Assert.True(Scenery.Raycast(View.Camera.ScreenRay(new(pixel.X, pixel.Y)), out var seen) && Vector3.Distance(seen, ground) < 0.3f, $"{ground} is hidden by {seen}");
        Input.Post(new(InputKind.PointerDown, new(pixel.X, pixel.Y)));
        Input.Post(new(InputKind.PointerUp, new(pixel.X, pixel.Y)));
        Step(2);
    }

    /// Steps until he has arrived, and sees that nothing about his way is sudden.
    static float WalkThere(Vector3 goal)
    {
        Assert.NotNull(Walker.Goal);
        var (length, speed, frames) = (0f, Walker.Speed, 0);
        // The goal is gone before he stands still, so the loop also follows him while he slows
        // down.
        for (; Walker.Goal != null || Walker.Speed > 0; frames++)
        {
            var before = Place;
            Step();
            length += Vector3.Distance(before, Place);
            // The distance is measured from the origin, where the fountain stands, so he must keep
            // at least 0.2 away from its rim.
            Assert.InRange(new Vector2(Place.X, Place.Z).Length(), Basin + 0.2f, 40);
            // In one frame he may gain 0.2 of speed and lose 0.6, so reaching 4.2 takes at least
            // 21 frames.
            Assert.InRange(Walker.Speed - speed, -0.6f, 0.2f);
            speed = Walker.Speed;
            // 1200 frames are 20 seconds; the limit ends a walk that would never arrive.
            Assert.True(frames < 1200, $"He is still on his way, at {Place}");
        }
        Assert.True(Vector3.Distance(goal, Place) < 0.4f, $"He should be at {goal} but is at {Place}");
        return length;
    }

    [Fact]
    public void Clicks_lead_the_hero_behind_the_fountain_and_round_it()
    {
        Open("TownSquare", new(0, 0, -7), 0);
        Vector3 behind = new(-3, 0, 6.6f), beside = new(-5, 0, 1), before = new(0.5f, 0, -5);
        Click(behind);
        // The straight line is about 13.9 long and passes the centre at about 1.5, well inside the
        // basin, so 14 to 16 fits only a short way round it.
        Assert.InRange(WalkThere(behind), 14, 16);   // a straight way would lead through the water
        // The camera is turned so that the next goal is in view; Click needs to see it.
        View.Place(-110);
        Step(30);
        Click(beside);
        WalkThere(beside);
        View.Place(160);
        Step(30);
        Click(before);
        WalkThere(before);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Keys_lead_him_as_the_camera_sees_it_and_shift_slows_him_down()
    {
        Open("Meadow", new(0, 0, -36), 90);
        Input.Post(new(InputKind.KeyDown, Key: Key.W));
        Step(60);
        Assert.Equal(4.2f, Walker.Speed, 0.05f);
        Assert.True(Place.X > 2.5f && MathF.Abs(Place.Z + 36) < 0.3f, $"{Place}");   // the camera looks east
        // W is still held, so the same run becomes a walk. Shift stays down until the end, so the
        // stop comes from releasing W alone.
        Input.Post(new(InputKind.KeyDown, Key: Key.Shift));
        Step(60);
        Assert.Equal(1.25f, Walker.Speed, 0.05f);
        Input.Post(new(InputKind.KeyUp, Key: Key.W));
        Step(30);
        Assert.Equal(0, Walker.Speed);
    }

    [Fact]
    public void He_crosses_the_bridge_and_passes_below_it()
    {
        Open("Meadow", new(0, 0, -4));
        Assert.True(Walker.GoTo(new(0, 0.2f, 16)));
        // The loop ends midway, at z 6, where the ground has two heights: the bridge near 0 and
        // the bed near -3. The second walk reaches the same spot from the side, and only the
        // height tells which way he took.
        while (Walker.Goal != null && Place.Z < 6)
            Step();
        Assert.InRange(Place.Y, 0, 0.6f);
        Assert.True(Walker.Place(new(-8, -3, 6), 90));
        Assert.True(Walker.GoTo(new(8, -3, 6)));
        while (Walker.Goal != null && Place.X < 0)
            Step();
        Assert.InRange(Place.Y, -3.6f, -2.5f);
    }

    /// At any speed the foot that carries him stays where it is.
    [Theory]
    [InlineData(0.7f)]
    [InlineData(1.25f)]
    [InlineData(2.6f)]
    [InlineData(4.2f)]
    public void Feet_do_not_slide(float speed)
    {
        Open("Meadow", new(0, 0, -44));
        Walker.runSpeed = speed;
        Hero.GetComponent<Animator>()!.MovesUnseen = true;
        // The order, right then left, must match the pair of old positions taken in the loop.
        Transform[] feet = [Hero.FindBone("Foot.R")!.Transform, Hero.FindBone("Foot.L")!.Transform];
        Input.Post(new(InputKind.KeyDown, Key: Key.W));
        // One second lets him reach an even speed, so that starting up doesn't count as sliding.
        Step(60);
        var (slid, counted) = (0f, 0);
        for (var i = 0; i < 180; i++)
        {
            var (right, left) = (feet[0].Position, feet[1].Position);
            Step();
            // The lower foot after the step is taken as the one that carries him, and is compared
            // with its own position before the step.
            var (low, old) = feet[0].Position.Y < feet[1].Position.Y ? (feet[0], right) : (feet[1], left);
            if (low.Position.Y - Place.Y > 0.13f)
                continue;   // both are in the air
            // He runs along z, so only that direction counts.
            slid += MathF.Abs(low.Position.Z - old.Z);
            counted++;
        }
        // With too few frames on the ground the average would say little, and with none it would
        // be a division by zero.
        Assert.True(counted > 60);
        // The average slide per frame, times 60, is a speed, here as a share of his own: 0 is a
        // planted foot, 1 one that glides along with him. At 4.2 he moves 0.07 per frame, and the
        // foot may move about 0.025 of it.
        Assert.InRange(slid / counted * 60 / speed, 0, 0.35f);   // he rolls over it, so it isn't quite still
    }

    [Fact]
    public void He_changes_clothes_and_weapon_while_he_runs()
    {
        Open("Meadow", new(0, 0, -44));
        var (animator, wardrobe) = (Hero.GetComponent<Animator>()!, Hero.GetComponent<Wardrobe>()!);
        animator.MovesUnseen = true;
        Input.Post(new(InputKind.KeyDown, Key: Key.W));
        Step(40);
        var hand = Hero.FindBone("Hand.R")!.Transform;
        // Each row changes either the clothes or the weapon and names both, so a change that loses
        // the other one is found.
        foreach (var (change, mesh, thing) in new (Action, string, string?)[]
        {
            (() => wardrobe.Wear("Guard"), "Hero_Guard", "Sword"),
            (() => wardrobe.Hold("Staff"), "Hero_Guard", "LanternStaff"),
            (() => wardrobe.Wear("Stargazer"), "Hero_Stargazer", "LanternStaff"),
            (() => wardrobe.Hold("None"), "Hero_Stargazer", null),
        })
        {
            var time = animator.CurrentTime();
            change();
            for (var i = 0; i < 20; i++)
            {
                // The hand is measured relative to the hero, or his running would count as a jump.
                var before = Hero.Transform.ToLocal(hand.Position);
                Step();
                Assert.True(Vector3.Distance(before, Hero.Transform.ToLocal(hand.Position)) < 0.13f, "His hand jumps");
            }
            // 20 frames are a third of a second, and divided by 0.6 that is about 0.56. An
            // animation begun anew by the change would be behind this.
            Assert.Equal(time + 20 / 60f / 0.6f, animator.CurrentTime(), 0.05f);   // no step is begun anew
            Assert.Contains(Hero.GetComponentsBelow<SkinnedMeshRenderer>(), s => s.Mesh!.Name == mesh);
            // The sword is searched first, so one left behind in his hand would be found in place
            // of the staff.
            Assert.Equal(thing, new[] { "Sword", "LanternStaff" }.FirstOrDefault(t => Hero.FindBone(t).Alive()));
        }
        Assert.Equal(4.2f, Walker.Speed, 0.05f);
    }

    [Fact]
    public void No_wall_stands_between_the_camera_and_the_hero()
    {
        Open("TownSquare", new(-5.6f, 0, -13), 0);   // his back to a house
        for (var yaw = 0; yaw < 360; yaw += 30)
        {
            View.Place(yaw);
            Step(5);
            // The ray goes from his head to the camera and no further, so walls behind the camera
            // don't count.
            var eye = View.Transform.Position;
            var head = Place + new Vector3(0, 1.5f, 0);
            Assert.False(Scenery.Raycast(new(head, Vector3.Normalize(eye - head)), out var wall, Vector3.Distance(eye, head), SeeThrough.MostWidth), $"{wall} at {yaw}°");
        }
    }

    [Fact]
    public void Names_are_over_the_heads_of_those_who_are_seen()
    {
        Open("TownSquare", new(-4, 0, -3), -90);
        var plate = World.Find("NamePlates")!.Children.Single();
        Assert.Equal("보리", plate.Find("Name")!.GetComponent<Label>()!.text);
        var root = plate.GetComponentAbove<UIRoot>()!;
        var head = View.Camera.WorldToScreen(World.Find("Bori")!.Transform.Position + new Vector3(0, 2.05f, 0));
        // Brings both points into the same measure: the plate's place in the UI root is divided
        // into pixels from the centre, and half the screen is added to count from the corner, as
        // WorldToScreen does.
        var shown = (root.Transform.ToLocal(plate.Transform.Position) / root.PixelSizeAdjustment) + new Vector3(Screen.Size / 2, 0);
        Assert.True(Vector2.Distance(new(head.X, head.Y), new(shown.X, shown.Y)) < 1, $"{head} {shown}");
        Assert.Equal(1, plate.GetComponent<Panel>()!.alpha);
        // He walks off and looks away from her. The plate stays the same object and is only made
        // invisible.
        Walker.Place(new(0, 0, -12), 180);
        View.Place(180);
        Step(30);
        Assert.Equal(0, plate.GetComponent<Panel>()!.alpha);
    }

    [Fact]
    public void There_is_no_way_to_a_place_that_does_not_exist()
    {
        Assert.False(WalkScreen.Open("Nowhere"));
        // A failed start must not leave the walking screen's controls behind.
        Assert.Null(Scenes.Find("UI_Walk"));
    }
}
