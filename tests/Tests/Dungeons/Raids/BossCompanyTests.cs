using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using RC;
using vq;

namespace Larkfield.Tests.Dungeons;

/// One person among lantern dolls, against bosses that are meant for several.
public sealed class BossCompanyTests : PlayTest
{
    const int Knothorn = 2002;

    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true, Seed = 1 };
    protected override void OnWorldStep() => time.Advance();

    /// Fights as a player does who steps out of the red, and gets up again where that is allowed.
    void Hunt(MonsterUnit boss)
    {
        var hero = ServerHero;
        if (!hero.IsAlive)
            hero.Revive(atStart: false);
        else if (hero.Field.Blows.MarkedPlace(hero) is { } danger)
        {
            var goal = new GPoint(hero.Position + Vector3.Normalize(hero.Position - danger + Vector3.UnitX / 10) * 6);
            hero.Obey(new CMsgTrackTo { X = goal.X, Y = goal.Y, Z = goal.Z });
        }
        else if (hero.Target != boss || !hero.IsMoving)
        {
            hero.Obey(new CMsgSetAutoMode { Auto = 2 });
            hero.Obey(new CMsgSetTarget { TargetId = boss.Id });
            hero.Obey(new CMsgSetTrackTarget { TargetId = boss.Id });
        }
    }

    void Fight(MonsterUnit boss, int seconds)
    {
        for (var left = seconds * 2; boss.IsAlive && left > 0; left--)
        {
            Hunt(boss);
            Play(0.5);
        }
        Assert.False(boss.IsAlive);
    }

    [Fact]
    public void Who_is_in_the_meadow_helps_against_its_boss()
    {
        Enter("boss:101:8");
        Server.Battles.KeepsTimetable = true;
        PlayUntil(() => ServerHero.Field.Heroes.Count > 3 && Nearest(Knothorn) != null, "company", 200);
        var boss = Nearest(Knothorn);
        Fight(boss, 120);
        Play(1);
        var hunters = Server.Call<raid.get_field_boss_result_res>(UserSeq, Knothorn).list!;
        Assert.Contains(hunters, hunter => hunter.UserSeq == UserSeq);
        Assert.Contains(hunters, hunter => hunter.UserName!.StartsWith(Doll.NamePrefix));
    }
}
