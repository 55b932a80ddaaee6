using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using RC;
using vq;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests one human player together with dolls against bosses that are meant for groups.</summary>
public sealed class BossCompanyTests : PlayTest
{
    const int Knothorn = 2002;

    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true };
    protected override void OnWorldStep() => time.Advance();

    // Makes the hero fight the boss in automatic mode, and revives him where the stage allows it.
    void Hunt(MonsterUnit boss)
    {
        var hero = ServerHero;
        if (hero is { IsAlive: false, Field.Stage.HasChannels: true })
            hero.Revive(atStart: false);
        else if (hero.Target != boss)
        {
            hero.Obey(new CMsgSetAutoMode { Auto = 2 });
            hero.Obey(new CMsgSetTarget { TargetId = boss.Id });
        }
    }

    // Fights until the boss is dead, and returns the duration in seconds.
    double Fight(MonsterUnit boss, int longest)
    {
        var start = ServerHero.Field.Now;
        while (boss.IsAlive)
        {
            Assert.True(boss.Field.Now - start < longest * 1000,
                $"{boss.Name} has {boss.Hp} left, {ServerHero.GapTo(boss):0.0} m away. In the field: "
                + string.Join(", ", boss.Field.Heroes.Select(hero => $"{hero.Name} {hero.Hp}")));
            Hunt(boss);
            Play(0.5);
        }
        return (boss.Field.Now - start) / 1000.0;
    }

    [Fact]
    public void Who_is_in_the_meadow_helps_against_its_boss()
    {
        Enter("boss:101:8");
        Server.Battles.KeepsTimetable = true;
        PlayUntil(() => ServerHero.Field.Heroes.Count > 3 && Nearest(Knothorn) != null, "company", 200);
        var boss = Nearest(Knothorn);
        Fight(boss, 300);
        Play(1);
        var hunters = Server.Call<raid.get_field_boss_result_res>(UserSeq, Knothorn).list!;
        Assert.Contains(hunters, hunter => hunter.UserSeq == UserSeq);
        Assert.Contains(hunters, hunter => hunter.UserName!.StartsWith(Doll.NamePrefix));
    }

    [Theory]
    [InlineData(25801, "quest:1012")]
    [InlineData(25802, "quest:1018")]
    public void A_raid_boss_falls_in_about_a_minute(int raidIdx, string state)
    {
        Enter(state);
        PlayUntil(() => Server.Townsfolk.Awake.Count == Doll.Count, "all dolls", 60);
        var raid = RaidDataManager.SELECTED_RAID = MainDataProvider.getRaidProvider()!.getInfo(raidIdx)!;
        MainDataManager.getRaidDataManager()!.waitRaid(false);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == raid.STAGE_IDX, "raid", 120);
        PlayUntil(() => Shown("BossScene") != null, "boss scene", 15);
        PlayUntil(() => Shown("BossScene") == null, "fight", 15);
        var boss = ServerHero.Field.Units.OfType<MonsterUnit>().Single(unit => unit.Kind.IsBoss);
        var seconds = Fight(boss, 120);
        Assert.InRange(seconds, 35, 100);
        Assert.Equal(3, ServerHero.Field.Heroes.Select(hero => hero.Sheet.HeroIdx).Distinct().Count());
    }
}
