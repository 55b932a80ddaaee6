using Larkfield.Tests.Screens;

namespace Larkfield.Tests.StaticData;

/// <summary>Tests that new menus and titles are announced, and that all icons named in the game's tables
/// exist.</summary>
public sealed class AnnouncementTests : PictureTest
{
    public AnnouncementTests()
    {
        ShowGround();
        TestTables.UseContent();
    }

    public override void Dispose()
    {
        TestTables.Forget();
        base.Dispose();
    }

    static IEnumerable<string> Texts => World.FindComponents<Label>().Select(label => label.text);

    [Fact]
    public void A_menu_that_has_opened_is_shown_for_three_seconds()
    {
        MainDataProvider.getDisplayConditionProvider()!.CheckNewContents("UNITLV", 5, 0);
        Step(5, 0.1);
        Save("contents-open");
        Assert.Contains("특성", Texts);
        Step(26, 0.1);
        Assert.DoesNotContain("특성", Texts);
    }

    [Fact]
    public void A_new_title_is_shown_when_the_loading_screen_has_gone()
    {
        LoadingController.SetLoading(true);
        MainDataProvider.getTitleProvider()!.ReceiveTitleRewardToast(1);
        Step(5, 0.1);
        Assert.DoesNotContain("한 소절의 아침", Texts);
        LoadingController.SetLoading(false);
        Step(8, 0.1);
        Save("title-reward");
        Assert.Contains("한 소절의 아침", Texts);
    }

    [Fact]
    public void The_icons_that_tables_name_are_there()
    {
        const string Columns = """
            SELECT 'SELECT DISTINCT ' || c.name || ' FROM ' || t.name FROM sqlite_master t, pragma_table_info(t.name) c
            WHERE t.type = 'table' AND (c.name LIKE '%SPRITE%' OR c.name IN ('PORTRAIT_NAME', 'MARKER_NAME')) AND c.name NOT IN ('BG_SPRITE', 'MINIMAP_SPRITE')
            """;
        var named = DataProvider.FastQueryStrings(Columns).SelectMany(query => DataProvider.FastQueryStrings(query!))
            .OfType<string>().ToHashSet();
        Assert.Contains("Honey", named);
        // In dialogues, the name of a sprite can contain this placeholder for the player's hero, as in
        // "Bust<HERO_IMG_SPRITE>".
        const string Hero = "<HERO_IMG_SPRITE>";
        var heroes = DataProvider.FastQueryStrings("SELECT HERO_IMG_SPRITE FROM HERO").Select(face => face!.Split(',')[0]);
        var sprites = named.SelectMany(name => name.Contains(Hero) ? heroes.Select(face => name.Replace(Hero, face)) : [name]);
        Assert.DoesNotContain(sprites, name => name is not ("" or ['<', ..]) && Atlas.Default!.Find(name) == null);
    }
}
