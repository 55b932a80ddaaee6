/*
 * Tests the engine's colliders, ray casts and falling bodies. The contact tests put a spy on a
 * trigger zone, move or switch colliders, and read what was reported through `Taken`, which runs
 * the frame itself. The shape test compares the engine's answers with separate distance formulas
 * on pseudo-random solids. Further tests cast rays along a row of balls and drop a coin into a
 * sketched level. The objects live in the process-wide world, which the base class resets before
 * and after a test.
 */
using System.Numerics;

namespace Larkfield.Tests.Engine;

public class ContactTests : EngineTest
{
    /// <summary>
    /// Turns both contact hooks into text. Through `react`, a test can change the world from inside
    /// a notification.
    /// </summary>
    sealed class ZoneSpy : Component, IContactListener
    {
        public readonly List<string> heard = [];
        public Action? react;
        public void OnContact(Collider other) => Hear("in " + other.Name);
        public void OnContactEnd(Collider other) => Hear("out " + other.Name);

        void Hear(string what)
        {
            // Noted before `react` runs, so a reaction that destroys objects doesn't lose the
            // contact that caused it.
            heard.Add(what);
            react?.Invoke();
        }
    }

    static Collider Unit(Vector3 place)
    {
        var unit = new SceneObject("Unit").AddComponent<CapsuleCollider>();
        unit.center = new(0, 1, 0);
        unit.Transform.Position = place;
        return unit;
    }

    /// <summary>
    /// The box reaches 2 to either side in x and z, so a zone at the origin covers x from -2 to 2.
    /// </summary>
    static ZoneSpy Zone(bool withBody = true)
    {
        var zone = new SceneObject("Zone");
        var box = zone.AddComponent<BoxCollider>();
        box.size = new(4, 2, 4);
        box.isTrigger = true;
        if (withBody)
            zone.AddComponent<Body>().isKinematic = true;
        return zone.AddComponent<ZoneSpy>();
    }

    /// <summary>
    /// Runs one frame and then empties the list, so the result holds only what was heard since the
    /// last call. An empty string after a move therefore proves that nothing was reported again.
    /// </summary>
    static string Taken(ZoneSpy ear)
    {
        Step();
        var text = string.Join(", ", ear.heard);
        ear.heard.Clear();
        return text;
    }

    [Fact]
    public void A_zone_hears_who_comes_and_goes()
    {
        var zone = Zone();
        var unit = Unit(new(10, 0, 0));
        var ear = unit.Object.AddComponent<ZoneSpy>();
        Assert.Equal("", Taken(zone));
        unit.Transform.Position = new(1, 0, 0);
        Assert.Equal("in Unit", Taken(zone));
        Assert.Equal("in Zone", string.Join(", ", ear.heard));
        // The unit moves but stays inside the zone. A contact that goes on isn't reported a second
        // time.
        unit.Transform.Position = new(-1, 0, 1);
        Assert.Equal("", Taken(zone));

        // Both switches happen between two frames. The unit overlaps the zone before and after,
        // yet the interruption must still be heard.
        unit.Enabled = false;
        unit.Enabled = true;
        Assert.Equal("out Unit, in Unit", Taken(zone));
        unit.Enabled = false;
        Assert.Equal("out Unit", Taken(zone));
        unit.Enabled = true;
        Assert.Equal("in Unit", Taken(zone));
        // The zone now covers x from 3 to 7 while the unit stays at -1, so the contact also ends
        // when only the zone moves.
        zone.Transform.Position = new(5, 0, 0);
        Assert.Equal("out Unit", Taken(zone));
        zone.Transform.Position = default;
        Assert.Equal("in Unit", Taken(zone));
        // Unlike disabling, destroying a collider isn't reported as an end of contact.
        unit.Object.Destroy();
        Assert.Equal("", Taken(zone));
    }

    [Fact]
    public void Listeners_may_destroy_what_is_still_to_be_told()
    {
        var zone = Zone();
        var units = Enumerable.Range(0, 5).Select(_ => Unit(default)).ToList();
        // All five units begin touching the zone in the same frame. The first report destroys them
        // all, so the other four must be dropped without a report or an error.
        zone.react = () => units.ForEach(u => u.Object.Destroy());
        Assert.Equal("in Unit", Taken(zone));
        Assert.Equal("", Taken(zone));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Without_a_body_or_a_thickness_nothing_is_heard()
    {
        var still = Zone(withBody: false);
        var unit = Unit(default);
        Assert.Equal("", Taken(still));
        unit.Object.Destroy();
        still.Object.Destroy();
        // A box with no depth lies across a zone that does have a body, so only the missing
        // thickness can keep it silent.
        var button = new SceneObject("Button").AddComponent<BoxCollider>();
        button.size = new(100, 100, 0);
        Assert.Equal("", Taken(Zone()));
    }

    // A collider, and an independent description of its shape to check it against.
    sealed record Solid(Collider Collider, Func<Vector3, float> Distance, Vector3[] Points);

    /// <summary>
    /// Sizes lie between 0.36 and 2.76 per axis, because (-1 + 1.3) * 1.2 = 0.36 and (1 + 1.3) *
    /// 1.2 = 2.76. They never reach zero, which would make a solid without thickness.
    /// </summary>
    static Solid RandomSolid(Random random)
    {
        var o = new SceneObject("Solid");
        o.Transform.Position = RandomVector(random) * 3;
        o.Transform.Euler = RandomVector(random) * 180;
        var size = (RandomVector(random) + new Vector3(1.3f)) * 1.2f;
        switch (random.Next(3))
        {
            case 0:
                var box = o.AddComponent<BoxCollider>();
                box.size = size;
                return Make(box, size / 2, p => Vector3.Distance(p, Vector3.Clamp(p, -size / 2, size / 2)));
            case 1:
                var ball = o.AddComponent<SphereCollider>();
                ball.radius = size.X;
                return Make(ball, new(size.X), p => MathF.Max(0, p.Length() - size.X));
            default:
                // The height includes both round ends. With a radius of X / 2 and a height of X +
                // Y, the straight axis between the ends is Y long, which is why the distance below
                // clamps to Y / 2 either way.
                var pill = o.AddComponent<CapsuleCollider>();
                (pill.radius, pill.height) = (size.X / 2, size.X + size.Y);
                return Make(pill, new(size.X / 2, (size.X + size.Y) / 2, size.X / 2),
                    p => MathF.Max(0,
                        Vector3.Distance(p, new(0, Math.Clamp(p.Y, -size.Y / 2, size.Y / 2), 0)) - size.X / 2));
        }

        // Draws 2000 points in the box of half size `reach` and keeps those at distance 0, which
        // are inside the solid. The formulas work in local space. Position and rotation preserve
        // lengths, so local distances also hold in the world.
        Solid Make(Collider collider, Vector3 reach, Func<Vector3, float> distance)
        {
            var points = Enumerable.Range(0, 2000).Select(_ => RandomVector(random) * reach).Where(p => distance(p) == 0)
                .Select(o.Transform.ToWorld).ToArray();
            return new(collider, p => distance(o.Transform.ToLocal(p)), points);
        }
    }

    static Vector3 RandomVector(Random random)
        => new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * 2 - Vector3.One;

    [Fact]
    public void Touching_and_rays_agree_with_the_points_inside()
    {
        // The fixed seed makes the solids the same on each run, so the counts at the end can be
        // relied on.
        var random = new Random(4);
        var (together, apart, hits) = (0, 0, 0);
        for (var i = 0; i < 400; i++)
        {
            Solid a = RandomSolid(random), b = RandomSolid(random);
            // Measured from sample points only, so it can be larger than the true gap. Zero proves
            // a shared point, and more than 0.7 is taken as apart. Between the two, only the
            // symmetry of `Touches` is checked.
            var distance = a.Points.Min(b.Distance);
            var touches = a.Collider.Shape.Touches(b.Collider.Shape);
            Assert.Equal(touches, b.Collider.Shape.Touches(a.Collider.Shape));
            if (distance == 0)
                Assert.True(touches, $"{a.Collider.GetType().Name} and {b.Collider.GetType().Name} share a point");
            if (distance > 0.7f)
                Assert.False(touches, $"{a.Collider.GetType().Name} and {b.Collider.GetType().Name} are {distance} apart");
            (together, apart) = (together + (distance == 0 ? 1 : 0), apart + (distance > 0.7f ? 1 : 0));

            var from = RandomVector(random) * 8;
            // Aimed at a point inside the solid, so a ray that starts outside must hit.
            var ray = new Ray(from, Vector3.Normalize(a.Points[0] - from));
            // A ray that starts inside a solid doesn't hit that solid.
            if (a.Distance(from) == 0)
            {
                Assert.False(a.Collider.Raycast(ray, 100, out _));
                continue;
            }
            hits++;
            Assert.True(a.Collider.Raycast(ray, 100, out var hit));
            Assert.Equal(0, a.Distance(hit.Point), 0.001f);
            // Just before the hit the ray is still outside, so this is the first entry and not the
            // exit. The normal must not point along the ray.
            Assert.True(a.Distance(ray.At(hit.Distance - 0.01f)) > 0 && Vector3.Dot(hit.Normal, ray.Direction) <= 0.001f);
            // Going 0.1 along the normal must add 0.1 of distance, which holds only if the normal
            // has length 1 and stands upright on the surface.
            Assert.True(a.Distance(hit.Point + hit.Normal * 0.1f) is > 0.098f and < 0.102f);
            Assert.False(a.Collider.Raycast(ray, hit.Distance - 0.01f, out _));
        }
        // Guards against a test that passes because hardly any pair or ray reached the checks
        // above.
        Assert.True(together > 50 && apart > 50 && hits > 200, $"{together} {apart} {hits}");
    }

    [Fact]
    public void Rays_find_the_nearest_and_all_by_layer()
    {
        // Layer masks as numbers, because the layer names are defined by the game, not the engine.
        const int Even = 1, Odd = 2;
        // The farthest ball is made first, so results in order of creation would fail the checks
        // for the nearest.
        for (var i = 5; i >= 1; i--)
        {
            var ball = new SceneObject("Ball" + i).AddComponent<SphereCollider>();
            ball.Transform.Position = new(0, 0, i * 3);
            // Odd balls go to layer 1, whose mask is 1 << 1 = 2. Even ones go to layer 0, whose
            // mask is 1.
            ball.Object.Layer = i % 2;
        }
        var ray = new Ray(default, Vector3.UnitZ);
        var hits = new RayHit[10];
        Assert.True(Contacts.Raycast(ray, out var hit));
        // The centre is at 3 and the hit at 2.5, so distances count to the surface.
        Assert.Equal(("Ball1", 2.5f), (hit.Collider.Name, hit.Distance));
        Assert.True(Contacts.Raycast(ray, out hit, layers: Even));
        Assert.Equal("Ball2", hit.Collider.Name);
        Assert.Equal("12345", Names(Contacts.RaycastAll(ray, hits)));
        Assert.Equal("135", Names(Contacts.RaycastAll(ray, hits, layers: Odd)));
        // Ball 3 has its centre at 9 and its surface at 8.5, so it's within reach. Ball 4 begins
        // at 11.5.
        Assert.Equal("123", Names(Contacts.RaycastAll(ray, hits, reach: 9)));
        // With room for two hits, the nearest two must be kept.
        Assert.Equal("12", Names(Contacts.RaycastAll(ray, hits.AsSpan(0, 2))));
        Assert.Equal(0, Contacts.RaycastAll(ray, []));
        Assert.False(Contacts.Raycast(new(default, Vector3.UnitY), out _));
        // Casting into a given buffer must not allocate on the heap.
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 100; i++)
            Contacts.RaycastAll(ray, hits);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());

        // Reads the shared `hits`, so it must be called before the next cast overwrites them. The
        // last character of a name is the ball's number.
        string Names(int count) => string.Concat(hits[..count].Select(h => h.Collider.Name[^1]));
    }

    [Fact]
    public void Bodies_fall_to_the_ground_and_lie_still()
    {
        LevelSketch.Load(LevelSketch.Village);
        var coin = new SceneObject("Coin").AddComponent<Body>();
        coin.Object.AddComponent<SphereCollider>().radius = 0.2f;
        coin.Transform.Position = new(46, 7, 21.5f);   // In the air above the bridge
        coin.velocity = new(1, 2, 0);
        coin.angularVelocity = new(0, 3, 0);
        // Six frames of 0.1 s at a speed of 1 carry the coin about 0.6 along x, while it's still
        // in the air.
        Step(6, 0.1);
        Assert.True(coin.Transform.Position is { X: > 46.5f, Y: > 5 and < 7.5f });
        Step(120);
        // The height is that of the centre, so the coin rests 0.2, its radius, above the surface.
        Assert.Equal(4.2f, coin.Transform.Position.Y, 0.1f);
        // Exactly zero, so the body has come to rest and doesn't tremble on.
        Assert.Equal(default, coin.velocity);
        // The coin starts inside a wall, so it must come to rest on the ground next to the wall.
        coin.Transform.Position = new(15, 2, 9.5f);
        Step(120);
        Assert.Equal(0.2f, coin.Transform.Position.Y, 0.1f);
        // A kinematic body isn't pulled down, so it stays in the air at height 2.
        coin.isKinematic = true;
        coin.Transform.Position = new(15, 2, 20);
        Step(10);
        Assert.Equal(2, coin.Transform.Position.Y);
    }
}
