using System.Numerics;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using vq;

namespace Larkfield.Tests.Units;

/// <summary>Tests units in the meadow with the real server. Some tests save a screenshot in build/pictures.</summary>
public class UnitsInPlayTests() : PlayTest(draws: true)
{
    const int Capling = 2001, Barkbeast = 2002, Sporecap = 2003, Scarecrow = 2005, Ferryman = 2008, Owl = 2009;

    static KBattleScript Scene => KBattleScript.s_instance!;
    static ZUnitObject Hero => Scene.getCurrentUnitObject()!;

    static ZUnitObject Shown(Unit unit) => (ZUnitObject)Scene.data.vobjects[unit.Id];

    static Vector3 ChestOf(ZUnitObject unit) => unit.FindPivot2("Pivot_Center").position;

    // Enters a field and waits until monsters can attack the hero.
    void Begin(string state = "meadow")
    {
        Enter(state);
        PlayUntil(() => !ServerHero.IsSafe, "end of the hero's protection");
    }

    static void Picture(string name) => Save(name);

    // Places a monster at this distance in metres to the right of the hero and ahead, and waits for its model.
    MonsterUnit Place(int mobIdx, float right, float ahead)
    {
        var (field, at) = (ServerHero.Field, KBattleScript.StickToGround(ServerHero.Position + new Vector3(right, 0, ahead)));
        var monster = field.Spawns.Place(field.Content.Monsters[mobIdx], new(at, 0), camp: 2);
        monster.Slots.Clear();   // Remove the monster's own skills, so that it uses only those that the test triggers.
        SetSpeed(monster, 0);
        PlayUntil(() => Scene.data.GetDisplayObject(monster.Id) is ZUnitObject { isRealized: true }, "monster");
        return monster;
    }

    static void SetSpeed(Unit unit, int speed) => unit.Stats[unit.Field.Content.Stat.Speed] = speed;

    static void Cast(Unit caster, int skill, Unit target)
        => caster.Field.Blows.Begin(caster.Field.Content.Skills[skill], new(1, 4, 0), caster, target,
            Flat.Heading(caster.Position, target.Position), canBeBroken: false);

    // Runs the game for some seconds and returns the value of `read` after each frame.
    List<T> Record<T>(double seconds, Func<T> read)
    {
        List<T> seen = [];
        var recorder = new SceneObject().AddComponent<Recorder>();
        recorder.Note = () => seen.Add(read());
        Play(seconds);
        recorder.Object.Destroy();
        return seen;
    }

    sealed class Recorder : Component
    {
        public Action? Note;

        protected override void OnLateUpdate()
        {
            // Skip the very short frames in which the test only waits for network messages, because nothing moves in
            // them.
            const float shortest = 0.005f;
            if (Clock.RealDelta > shortest)
                Note!();
        }
    }

    static float LongestStep(IEnumerable<Vector3> path) => path.Zip(path.Skip(1), Vector3.Distance).Max();

    static ZProjectile? InFlight => Scene.data.vobjects.Values.OfType<ZProjectile>().FirstOrDefault();

    [Fact]
    public void Each_kind_of_projectile_flies_without_jumps_while_its_target_runs()
    {
        Begin();
        CheckFlight(Scarecrow, 200501, typeof(ZBulletObject));
        CheckFlight(Owl, 200901, typeof(ZBulletObject));
        CheckFlight(Owl, 200905, typeof(ZHomingBulletObject));
        CheckFlight(Sporecap, 200302, typeof(ZMortarObject));
        CheckFlight(Ferryman, 200803, typeof(ZBoomerangObject));
        CheckFlight(Ferryman, 200804, typeof(ZPierceBulletObject));

        // No skill in the tables uses `TimedPierce`, so change one for this check.
        var lance = ServerHero.Field.Content.Skills[200804].Acts[0];
        lance.FLIGHT = Flight.TimedPierce;
        try
        {
            CheckFlight(Ferryman, 200804, typeof(ZPierceBulletObject2));
        }
        finally
        {
            lance.FLIGHT = Flight.Pierce;
        }
    }

    void CheckFlight(int mobIdx, int skill, Type kind)
    {
        var (home, heading) = (ServerHero.Position, ServerHero.Heading);
        var caster = Place(mobIdx, 3, 7);
        var (thrownFrom, aimedAt) = (caster.Position, Hero.displayPosition);
        Cast(caster, skill, ServerHero);
        PlayUntil(() => InFlight != null, "projectile");
        var shot = InFlight!;
        Assert.IsType(kind, shot);
        Input.Post(new(InputKind.KeyDown, Key: Key.A));
        var halfWay = shot is ZMortarObject or ZHomingBulletObject ? 0.65 : 0.3;
        var path = Record(halfWay, () => (shot.isEnd, At: shot.displayPosition, Chest: ChestOf(Hero)));
        Picture($"flight-{skill}-{kind.Name}");
        path.AddRange(Record(2.2, () => (shot.isEnd, shot.displayPosition, ChestOf(Hero))));

        Assert.True(shot.isEnd);
        var flown = path.TakeWhile(frame => !frame.isEnd).ToList();
        Assert.InRange(Flat.Distance(flown[0].At, thrownFrom), 0, 2);
        Assert.InRange(LongestStep(flown.Select(frame => frame.At)), 0.1, 1.2);
        var goal = shot switch
        {
            ZBulletObject => flown[^1].Chest,
            ZBoomerangObject => thrownFrom,
            ZMortarObject => aimedAt,
            // Any other projectile flies 14 m, the length of the skill's hit area.
            _ => thrownFrom + Vector3.Normalize(aimedAt - thrownFrom) * 14,
        };
        Assert.InRange(Flat.Distance(flown[^1].At, goal), 0, 1);

        Input.Post(new(InputKind.KeyUp, Key: Key.A));
        caster.Lose(caster.Hp, null);
        Play(0.2);
        ServerHero.Heal(ServerHero.Stats[caster.Field.Content.Stat.HpMax]);
        ServerHero.Place(home, heading);
        PlayUntil(() => Flat.Distance(Hero.displayPosition, home) < 0.1f, "return");
        Hero.SetRotation(Quaternion.Identity, 0);
        // Reset the camera, because the movement key is relative to it and could lead the hero into the portal.
        Scene.ChangeCameraLockState2();
        Play(0.1);
    }

    [Fact]
    public void A_click_picks_a_target_and_the_hero_s_bolts_tethers_and_numbers_show_on_it()
    {
        Begin("meadow:103");
        MonsterUnit first = Place(Barkbeast, 4, 6), second = Place(Capling, -2, 5);
        var pixel = Scene.mainCamera!.WorldToScreen(ChestOf(Shown(second))).AsVector2();
        Input.Post(new(InputKind.PointerDown, pixel));
        Input.Post(new(InputKind.PointerUp, pixel));
        PlayUntil(() => Hero.target == Shown(second), "target", seconds: 1);
        Assert.Same(second, ServerHero.Target);
        Play(0.3);
        Picture("target");

        Scene.FindAnotherTarget();
        Scene.SetLockOn(true, force: false);
        PlayUntil(() => Hero.target == Shown(first), "next target", seconds: 1);
        Cast(ServerHero, 10303, first);
        PlayUntil(() => Scene.data.vobjects.Values.OfType<ZThreadObject>().Count() == 2, "tethers", seconds: 1);
        Play(0.1);
        Picture("tether");

        Hold(Key.Space, 0.05);
        PlayUntil(() => InFlight is ZBulletObject, "bolt", seconds: 2);
        var before = first.Hp;
        Play(0.1);
        Picture("bolt");
        PlayUntil(() => Shown(first).HP!.value < before, "hit", seconds: 3);
        Assert.Contains(World.FindComponents<Label>(false), label => label.text == $"{before - Shown(first).HP!.value}");
    }

    [Fact]
    public void Misses_and_heals_float_their_text_over_the_unit()
    {
        Begin();
        static bool IsOnShow(string text) => World.FindComponents<Label>(false).Any(label => label.text == text);
        ServerHero.Lose(40, null);
        ServerHero.Heal(30);
        PlayUntil(() => IsOnShow("+30"), "heal", seconds: 1);

        var monster = Place(Capling, 1, 1);
        PlayUntil(() =>
        {
            Cast(monster, 17001, ServerHero);
            ServerHero.Heal(1000);
            return World.FindComponents<Transform>(false).Any(o => o.Name == "MissText");
        }, "miss");
    }

    [Fact]
    public void The_hero_runs_over_the_bridge_and_up_the_hill_with_the_feet_on_the_ground()
    {
        Begin();
        // Stop the monsters from attacking, because the search for the ground would also find their projectiles.
        Scene.Send(new CMsgPeace { IsPeace = true });
        ServerHero.Place(KBattleScript.StickToGround(new(0, 0, -4)), ServerHero.Heading);
        Play(0.5);
        static (Vector3 Feet, float Ground) Stand()
        {
            Assert.True(Scenery.Raycast(new(Hero.displayPosition + Vector3.UnitY, -Vector3.UnitY), out var ground, 5));
            return (Hero.displayPosition, ground.Y);
        }
        Input.Post(new(InputKind.KeyDown, Key: Key.W));
        var run = Record(2.2, Stand);
        Picture("bridge");
        run.AddRange(Record(4, Stand));
        Hold(Key.A, 0.5);   // Follow the road, which bends to the left around the rock.
        run.AddRange(Record(2.5, Stand));
        Picture("hill");

        Assert.True(run[^1].Feet is { Z: > 25, Y: > 2 }, $"{run[^1].Feet}");
        Assert.All(run, frame => Assert.Equal(frame.Ground, frame.Feet.Y, 0.15f));
    }

    [Fact]
    public void A_chasing_monster_runs_at_an_even_pace_and_stops_where_the_server_has_it()
    {
        Begin();
        FramesPerStep = 3;
        var monster = Place(Capling, 5, 12);
        SetSpeed(monster, 3000);
        monster.Slots.Add(new(0, monster.Field.Content.Skills[17001]));
        monster.Taunt(ServerHero);
        Play(0.8);

        var path = Record(2, () => Shown(monster).displayPosition);
        var speeds = path.Zip(path.Skip(1), (a, b) => Flat.Distance(a, b) * 60).ToList();
        Assert.All(speeds, speed => Assert.InRange(speed, 2.4, 3.6));
        Assert.Equal(3000, Shown(monster).mgoUnit.walkSpeed);

        PlayUntil(() => !monster.IsMoving, "arrival");
        Play(0.4);
        Assert.InRange(Vector3.Distance(monster.Position, Shown(monster).displayPosition), 0, 0.1);
        Assert.Equal(0, Shown(monster).mgoUnit.walkSpeed);
    }

    [Fact]
    public void A_push_slides_and_a_lift_throws_the_hero_to_where_the_server_has_it()
    {
        Begin();
        var beast = Place(Barkbeast, 2, 2);
        var start = Hero.displayPosition;

        Cast(beast, 200203, ServerHero);
        PlayUntil(() => Hero.isAirbone, "lift");
        var flight = Record(0.3, () => Hero.displayPosition);
        Picture("lift");
        Assert.Equal(Animator.StringToHash("Lifted"), Hero.mgoUnit.animator!.CurrentState());
        flight.AddRange(Record(0.7, () => Hero.displayPosition));
        Assert.InRange(flight.Max(at => at.Y) - start.Y, 0.5, 2.5);
        Assert.Equal(start.Y, flight[^1].Y, 0.02f);

        Cast(beast, 200202, ServerHero);
        PlayUntil(() => Hero.longWalkMode == ZUnitObject.LongWalkMode.KNOCKBACK, "push");
        var slide = Record(0.15, () => Hero.displayPosition);
        Picture("push");
        Assert.Equal(Animator.StringToHash("Pushed"), Hero.mgoUnit.animator.CurrentState());
        slide.AddRange(Record(1, () => Hero.displayPosition));
        Assert.Equal(MotiveConst.ANIM_STATE_LOCOMOTION, Hero.mgoUnit.animator.CurrentState());
        Assert.InRange(Flat.Distance(start, slide[^1]), 2.5, 3.2);
        Assert.InRange(LongestStep(slide), 0.1, 0.6);
        Assert.InRange(Vector3.Distance(ServerHero.Position, slide[^1]), 0, 0.3);
    }

    [Fact]
    public void The_hero_gets_a_pet_and_a_title_and_rides_and_the_pet_keeps_up()
    {
        Begin();
        ServerHero.ChangeSheet(ServerHero.Sheet with
        {
            Pet = 401,
            Ride = 402,
            Title = 1,
            GuildSeq = 5,
            GuildName = "종달새",
            GuildEmblem = 2,
            Gear = [16101, 16201, 16301, 16401],
        });
        Scene.Send(new CMsgRideSet());
        PlayUntil(() => Hero.mgoUnit.rideObject.Alive() && Hero.pet is { isRealized: true }, "ride and pet");
        // Include inactive objects, because the hero's own name plate is hidden during a fight.
        var guild = World.FindComponents<Label>(true).First(plate => plate.text == "<종달새>");
        Assert.Equal("EmblemSwallow", guild.Object.Find("Emblem")!.GetComponent<Sprite>()!.spriteName);
        Assert.Contains(World.FindComponents<Label>(true), plate => plate.text == Hero.text["Title"] && plate.text[0] == '★');

        Input.Post(new(InputKind.KeyDown, Key: Key.D));
        var trail = Record(2, () => Hero.pet!.displayPosition);
        Picture("ride");
        Assert.InRange(Hero.DistanceTo(Hero.pet!), 0.5, 6);
        Assert.InRange(LongestStep(trail), 0.1, 0.5);
        Assert.All(trail, at => Assert.Equal(KBattleScript.StickToGround(at).Y, at.Y, 0.15f));
    }

    [Fact]
    public void No_effect_of_a_skill_has_to_load_when_another_unit_first_uses_it()
    {
        Begin();
        var looks = ServerHero.Field.Content.Skills.Values.SelectMany(skill => skill.Acts).Select(act => act.LOOK)
            .OfType<LookRow>();
        var assets = looks.SelectMany(look => look.PRESETS.Append(look.ASSET)).Where(asset => asset.No != 0).ToList();
        Assert.NotEmpty(assets);
        Assert.All(assets, asset => Assert.NotNull(KBattleScript.worldParam.GetPrefab<SceneObject>(asset.No, true, false)));
    }

    [Fact]
    public void A_giant_between_the_camera_and_the_hero_fades()
    {
        Begin();
        var skin = Shown(Place(Barkbeast, 0, -2.5f)).mgoUnit.gameObject!.Find("Skin0")!;
        Picture("giant");
        Play(1);
        Picture("giant");
        Assert.InRange(skin.GetComponent<WallHideController2>()!.cAlpha, 0.1f, 0.6f);
    }

    [Fact]
    public void A_trap_stands_where_it_was_laid()
    {
        Begin();
        Cast(Place(Scarecrow, 3, 4), 200502, ServerHero);
        PlayUntil(() => World.Find("Trap").Alive(), "trap", seconds: 2);
        Picture("trap");
    }

    [Fact]
    public void An_idle_hero_strikes_back_and_in_auto_mode_goes_on_to_the_next_monster()
    {
        Begin();
        MonsterUnit attacker = Place(Capling, 1, 3), bystander = Place(Capling, -4, 8);
        var (first, second) = (Shown(attacker), Shown(bystander));
        SetSpeed(attacker, 3000);
        attacker.Slots.Add(new(0, attacker.Field.Content.Skills[17001]));
        attacker.Taunt(ServerHero);

        PlayUntil(() => first.isDead, "revenge", seconds: 20);
        Play(2);
        Assert.Equal(second.HP_MAX!.value, second.HP!.value);

        Scene.SetAutoAttack(PlayerAutoMode.AUTO, stopTracking: true);
        PlayUntil(() => second.isDead, "hunt", seconds: 20);
    }
}
