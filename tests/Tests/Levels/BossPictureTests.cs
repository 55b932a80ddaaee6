using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Cameras;

namespace Larkfield.Tests.Levels;

/// Bosses in their own halls, as the player sees them: for each skill the warning, the last moment before the blow, and the
/// blow. Look at build/pictures/start-boss-….png when you have changed a boss, its skills or their effects.
public sealed class BossPictureTests : PicturedPlayTest
{
    const long Never = long.MaxValue / 2;

    /// The doors between the halls of a dungeon: closed, opening and gone.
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
    }

    void GoTo(int stage)
    {
        Enter("veteran");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(stage)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == stage, $"stage {stage}");
        ServerHero.Obey(new vq.CMsgPeace { IsPeace = false });
        PlayUntil(() => !ServerHero.IsSafe, "end of the hero's protection");
    }

    [Theory]
    [InlineData(2007, 1101, 0, 26, "")]
    [InlineData(2008, 1103, 0, 44, "")]
    [InlineData(2009, 1104, 0, -2, "")]
    public void A_boss_shows_what_it_is_about_to_do(int boss, int stage, float x, float z, string only)
    {
        GoTo(stage);
        var field = ServerHero.Field;
        var (stand, there) = (field.Ground.Nearest(new(x, 0, z)), field.Ground.Nearest(new(x, 0, z + 6)));
        ServerHero.Place(stand, 90);
        Play(1);
        var foe = field.Spawns.Place(field.Content.Monsters[boss], new(there, -90), camp: 2);
        Play(1.5);
        Picture($"boss-{boss}-stands");
        foe.Stats[field.Content.Stat.Hp] = foe.HpMax / 3;   // all phases are open
        foreach (var slot in foe.Slots.Where(slot => only == "" || only.Contains($"{slot.Skill.SKILL_IDX}", StringComparison.Ordinal)))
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
