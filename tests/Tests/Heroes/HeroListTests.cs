using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests how server replies and push messages update the client's list of heroes. The test data has four
/// heroes, numbered 1 to 4.</summary>
public sealed class HeroListTests : GameTest
{
    readonly List<string> heard = [];

    UnitDataManager Heroes => MainDataManager.unitMgr!;

    public HeroListTests()
    {
        TestTables.Use("HERO: HERO_IDX,HERO_NAME_S; 1,하람; 2,도담; 3,미리내; 4,가온");
        foreach (var name in (string[])["onUnitListUpdate", "onUnitUpdate", "onUnitLVUpdate", "onLeaderChanged"])
            Heroes.setVoidDelegate(name, () => heard.Add(name));
    }

    static string Hero(int seq, int idx, string also = "")
        => $$"""{"UNIT_SEQ":{{seq}},"HERO_IDX":{{idx}},"LEVEL":5,"EXP":10{{also}}}""";
    const string Leader = ""","LEADER":"Y" """, Deleted = ""","DELETED":"Y" """;

    string List => string.Join(' ', Heroes.getUnitList()!.Select(hero => $"{hero.HERO_IDX}:{hero.UNIT_SEQ}"));

    void Load(string heroes, long now = 100)
    {
        Heroes.loadUnitList(null);
        Server.Answer("unit.get_unit_list", $"\"_0\":[{heroes}],\"_1\":{now}");
    }

    [Fact]
    public void The_list_has_the_owned_heroes_and_a_place_for_each_other()
    {
        Load($"{Hero(12, 3)},{Hero(11, 1)}");
        Assert.Equal(("3:12 1:11 2:0 4:0", null, 5), (List, Heroes.MAIN_UNIT, Heroes.getUnitMaxLv()));
        Assert.Equal((11, 12, null),
            (Heroes.getHeroByIdx(0)!.UNIT_SEQ, Heroes.getHeroByIdx(1)!.UNIT_SEQ, Heroes.getHeroByIdx(2)));
        Load($"{Hero(12, 3)},{Hero(11, 1, Leader)}");
        Assert.True(Heroes.IsMainUnit(Heroes.getInfoByHero(1)));

        Heroes.updateUnitList(null);
        Assert.Equal("unit.get_changed_unit_list 100", Server.Calls[^1]);
        Server.Answer("unit.get_changed_unit_list",
            $"\"_0\":[{Hero(13, 2)},{Hero(12, 3, Deleted)},{Hero(99, 4, Deleted)},{Hero(98, 77)}],\"_1\":200");
        Assert.Equal("1:11 4:0 2:13", List);
        Heroes.updateUnitList(null);
        Assert.Equal("unit.get_changed_unit_list 200", Server.Calls[^1]);
        Assert.Equal(3, heard.Count(name => name == "onUnitListUpdate"));
    }

    [Fact]
    public void Another_hero_is_played_when_the_server_agrees()
    {
        Load($"{Hero(11, 1, Leader)},{Hero(12, 2)}");
        var other = Heroes.getInfoByHero(2)!;
        Heroes.setLeaderUnit(Heroes.MAIN_UNIT!, false, true);
        Assert.DoesNotContain(Server.Calls, call => call.StartsWith("unit.set_leader_unit"));

        MainDataManager.areaNpcMgr!.CURRENT_STAGE = new()
        {
            STAGE_IDX = 5, FIELD_TYPE = "MMO", DEFAULT_CHANNEL_COUNT = 3, STAGE_NAME = "종달벌"
        };
        Heroes.setLeaderUnit(other, false, true);
        Assert.True(MainDataManager.IsLoading());
        Server.Answer("unit.set_leader_unit", error: 7013);
        Assert.False(MainDataManager.IsLoading());
        Assert.Contains(PopupManager.listToast,
            toast => toast.GetComponent<ToastAlertMsg>()!.MsgLabel!.text == "[도담]은 퀘스트 진행도가 부족하여 [종달벌]을 진행할 수 없습니다.");

        Heroes.setLeaderUnit(other, false, true);
        Server.Answer("unit.set_leader_unit", "\"_0\":true");
        Server.Answer("unit.get_changed_unit_list", $"\"_0\":[{Hero(11, 1)},{Hero(12, 2, Leader)}],\"_1\":300");
        Assert.Equal(12, Heroes.getMainUnit().UNIT_SEQ);
        Assert.Contains("onLeaderChanged", heard);
        // Both heroes have the same level, so switching between them must not report a change of level.
        Assert.DoesNotContain("onUnitLVUpdate", heard);
        Server.Answer("user.enter_field", "\"_0\":true,\"_2\":5");
        Assert.False(MainDataManager.IsLoading());
    }

    [Theory]
    [InlineData(2, 9, 999, 5, 10, "")]   // An update for another hero must not change the main hero.
    [InlineData(1, 5, 25, 5, 25, "onUnitUpdate")]
    [InlineData(1, 5, 3, 5, 10, "onUnitUpdate")]   // An update that arrives late must not lower the experience.
    // After a level-up, the events are raised only when the server has sent the hero's new data.
    [InlineData(1, 6, 2, 6, 2, "")]
    public void Experience(int hero, int level, int exp, int newLevel, int newExp, string events)
    {
        Load(Hero(11, 1, Leader));
        heard.Clear();
        Heroes.updateUnitExp(new() { HERO_IDX = hero, LEVEL = level, EXP = exp });
        Assert.Equal((newLevel, newExp, events), (Heroes.getMainUnit().LEVEL, Heroes.getMainUnit().EXP, string.Join(' ', heard)));
        if (newLevel == 5)
            return;
        Server.Answer("unit.get_unit_info", "\"_0\":" + Hero(11, 1, Leader).Replace("\"LEVEL\":5", "\"LEVEL\":6"));
        Assert.Equal(["onUnitLVUpdate", "onUnitUpdate"], heard);
    }
}
