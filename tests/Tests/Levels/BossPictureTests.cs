using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Cameras;

namespace Larkfield.Tests.Levels;

/// <summary>Takes screenshots of all bosses in their own stages. For each skill: the warning, the moment before the
/// hit, and the hit. Check build/pictures/start-boss-….png after changing a boss, its skills or their
/// effects.</summary>
public sealed class BossPictureTests : PicturedPlayTest
{
    const long Never = long.MaxValue / 2;

    // Takes screenshots of a door between two rooms of a dungeon: closed, opening and gone.
    [Fact]
    public void A_door_shows_that_the_way_is_closed()
    {
        GoTo(1101);
        ServerHero.Field.Rules.Start();
        ServerHero.Place(ServerHero.Field.Ground.Nearest(new(0, 0, -24)), 90);
        Play(1);
        Picture("door-closed");
        var monsters = ServerHero.Field.Units.OfType<MonsterUnit>();
        var door = monsters.Where(unit => unit.Kind.IsDoor).MinBy(ServerHero.GapTo)!;
        PlayUntil(() =>
        {
            foreach (var foe in monsters.Where(unit => unit is { IsAlive: true, Kind.IsDoor: false }).ToList())
                foe.Lose(long.MaxValue, ServerHero);
            return !door.IsAlive;
        }, "end of the first step");
        Play(0.55);
        Picture("door-opens");
        PlayUntil(() => !door.IsInField, "open way", seconds: 5);
        Picture("door-open");
        // An arrow on the ground shows the way into the next room.
        ServerHero.Place(ServerHero.Field.Ground.Nearest(new(0, 0, -34)), 0);
        PlayUntil(() => World.FindComponents<NPCGuideArraowController>().Exists(arrow => arrow.IsActiveAndEnabled), "arrow", seconds: 5);
        Play(0.5);
        Assert.InRange(World.FindComponents<NPCGuideArraowController>().Single().Transform.Forward.Z, 0.9f, 1);
        Picture("door-arrow");

        ServerHero.Place(ServerHero.Field.Ground.Nearest(new(0, 0, 27)), MathF.PI / 2);
        PlayUntil(() =>
        {
            foreach (var foe in monsters.Where(unit => unit is { IsAlive: true, Kind: { IsDoor: false, IsBoss: false } }).ToList())
                foe.Lose(long.MaxValue, ServerHero);
            return monsters.Any(unit => unit.Kind.IsBoss);
        }, "boss");
        Play(3);
        monsters.First(unit => unit.Kind.IsBoss).Lose(long.MaxValue, ServerHero);
        Play(0.4);
        Picture("won-1");
        Play(1);
        Picture("won-2");
    }

    // `views` lists the screenshots: the hero's position (x and z), his heading, and the seconds to wait.
    [Theory]
    [InlineData(1303, "0 -44 90 3, 3 -26 90 12, 0 -6 90 8, 0 26 90 3")]
    [InlineData(1402, "0 -30 90 6, 0 6 90 3, 0 44 -90 3")]
    [InlineData(1404, "0 -34 90 3, 0 -8 90 3, 0 24 90 3")]
    [InlineData(1301, "0 -44 90 3, -20 -24 180 3, 22 -4 0 3")]
    public void Pictures_of_a_battlefield(int stage, string views)
    {
        GoTo(stage);
        ServerHero.Field.Rules.Start();
        foreach (var (i, view) in views.Split(", ").Index())
        {
            var numbers = Array.ConvertAll(view.Split(' '), float.Parse);
            ServerHero.Place(ServerHero.Field.Ground.Nearest(new(numbers[0], 0, numbers[1])), numbers[2] * MathF.PI / 180);
            Play(numbers[3]);
            Picture($"battle-{stage}-{i}");
        }
        if (ServerHero.Field.Units.OfType<MonsterUnit>().FirstOrDefault(unit => unit.Kind.IsWall || unit.Kind.IsElite) is not { } built)
            return;
        var toMiddle = Vector3.Normalize(built.Position with { Y = 0 }) * -9;
        ServerHero.Place(ServerHero.Field.Ground.Nearest(built.Position + toMiddle), MathF.Atan2(-toMiddle.Z, -toMiddle.X));
        Play(1);
        KBattleScript.s_instance!.camCon!.SetDefaultAngleY();
        Play(2);
        Picture($"battle-{stage}-built");
        built.Lose(long.MaxValue, null);
        Play(0.6);
        Picture($"battle-{stage}-falls");
        Play(0.5);
        Picture($"battle-{stage}-fallen");
    }

    void GoTo(int stage)
    {
        Enter("veteran");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(stage)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == stage, $"stage {stage}");
        ServerHero.Obey(new vq.CMsgPeace { IsPeace = false });
        Play(3);
    }

    [Theory]
    [InlineData(2007, 1101, 0, 26)]
    [InlineData(2008, 1103, 0, 44)]
    [InlineData(2009, 1104, 0, -2)]
    public void Pictures_of_a_boss(int boss, int stage, float x, float z)
    {
        GoTo(stage);
        var field = ServerHero.Field;
        var (stand, there) = (field.Ground.Nearest(new(x, 0, z)), field.Ground.Nearest(new(x, 0, z + 6)));
        ServerHero.Place(stand, 90);
        Play(1);
        var foe = field.Spawns.Place(field.Content.Monsters[boss], new(there, -90), camp: 2);
        Play(1.5);
        Picture($"boss-{boss}-stands");
        // With this little health, the boss can use the skills of all phases.
        foe.Stats[field.Content.Stat.Hp] = foe.HpMax / 3;
        foreach (var slot in foe.Slots)
        {
            foreach (var other in foe.Slots)
                other.ReadyAt = other == slot ? 0 : Never;
            ServerHero.Stats[field.Content.Stat.Hp] = ServerHero.HpMax;
            ServerHero.Place(stand, 90);
            foe.Place(there, -90);
            foe.Taunt(ServerHero);
            PlayUntil(() => foe.IsBusy, $"skill {slot.Skill.SKILL_IDX}", seconds: 12);
            var blow = slot.Skill.Acts.Max(act => act.AT) / 1000.0;
            Play(blow * 0.5);
            Picture($"boss-{boss}-{slot.Skill.SKILL_IDX}-1");
            Play(blow * 0.5 - 0.05);
            Picture($"boss-{boss}-{slot.Skill.SKILL_IDX}-2");
            Play(0.25);
            Picture($"boss-{boss}-{slot.Skill.SKILL_IDX}-3");
            PlayUntil(() => !foe.IsBusy, "end of the skill");
            Play(0.5);
        }
    }
}
