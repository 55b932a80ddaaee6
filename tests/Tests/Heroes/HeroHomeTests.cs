using Larkfield.LocalWorld;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests the hero screen and the navigation between all hero screens.</summary>
public sealed class HeroHomeTests() : BagPlayTest(draws: true)
{
    const string Menu = "UI Root (Town)/00_Basic/BottomCenter/MainMenu/MainMenu/", Home = "UI Root (Hero)/", Page = Home + "Page/";

    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);
        Click(path);
        Settle();
    }

    [Fact]
    public void The_menu_leads_to_the_hero_with_gear_stats_and_what_they_do()
    {
        Enter("fresh");
        Tap(Menu + "Hero");
        PlayUntil(() => Shown(Page + "Card") != null, "home");
        Play(1);
        Save("hero-home");
        var stats = MainDataManager.unitMgr!.GetEquipSetStat(1)!;
        Assert.Equal(($"{MainHero.BATTLE_POWER:#,0}", $"{stats.HP_MAX:#,0}", $"{ServerHero.HpMax:#,0}"),
            (Read(Page + "Card/Power"), Read(Page + "Stats/HP_MAX/Value"), Read(Page + "Stats/HP_MAX/Value")));
        Assert.Contains("치명타가", Read(Page + "Stats/CRI/Note"));
        Tap(Page + "Weapon");
        Save("hero-worn");
        Tap(Page + "Layers/Worn/Close");
        Tap(Page + "Sets/2");
        Save("hero-set2");
        // The player has only looked at the second equipment set. The story hasn't unlocked it yet.
        Assert.Equal(1, MainHero.EQUIP_SETTING_IDX);
        Tap(Home + "Top/Back");
        PlayUntil(() => Shown(Menu + "Hero") != null, "town");
    }

    [Fact]
    public void One_touch_leads_from_each_screen_of_the_hero_to_any_other_and_back_leads_out()
    {
        Enter("adept");
        MainSceneItem.LoadScenes("UI_Hero", true, null, true);
        foreach (var (tab, screen) in ((string, string)[])[("Skill", "UI_Hero_Skill"),
            ("Talent", "UI_Hero_Talent"), ("Seal", "UI_Hero_Seal"), ("Hero", "UI_Hero"), ("Talent", "UI_Hero_Talent")])
        {
            PlayUntil(() => World.FindComponent<HeroTabs>().Alive(), "tabs");
            Play(0.5);
            Tap(World.FindComponent<HeroTabs>()!.Object.Path + "/" + tab);
            PlayUntil(() => MainSceneItem.peek_scene() == screen && Shown(screen) != null, screen);
            Play(0.5);
            Save("tabs-" + tab);
        }
        PressBack();
        PlayUntil(() => !World.FindComponent<HeroTabs>().Alive(), "field");
        Assert.Single(MainSceneItem.sceneStack);

        // The game's guides choose a tab in this way before they open the screen.
        VLTabManager.setTabMenu("HERO", "SKILL");
        MainSceneItem.LoadScenes("UI_Hero", true, null, true);
        PlayUntil(() => MainSceneItem.peek_scene() == "UI_Hero_Skill", "skills");
    }

    [Fact]
    public void A_new_level_tells_what_it_brings()
    {
        Enter("meadow:101:4");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Grant(Goods.Exp(Experience.Needed(tx.Tables, 4)), new("FIELD")));
        PlayUntil(() => Shown("LevelUpPopup") != null, "level-up");
        Play(1);
        Save("level-up");
        Assert.Equal(["특성 포인트 + 1", "[바람개비] 스킬 획득"],
            Shown("LevelUpPopup/Body/Gains")!.Children.Select(line => line.Find("Value")!.GetComponent<Label>()!.text));
    }

    [Fact]
    public void A_new_level_among_those_who_duel_is_told()
    {
        Enter("meadow:101:4");
        var hero = MainHero;
        MainDataManager.unitMgr!.updateUnitExp(new() { HERO_IDX = hero.HERO_IDX, LEVEL = hero.LEVEL, EXP = hero.EXP, PVP_LV = 2 });
        PlayUntil(() => Shown("PvpLevelupPopup/Body/Medal/Level") != null, "duel level");
        Play(1);
        Save("level-up-duel");
        Assert.Equal("2", Read("PvpLevelupPopup/Body/Medal/Level"));
        Assert.Empty(Shown("PvpLevelupPopup/Body")!.Find("Gains")!.Children);
    }
}
