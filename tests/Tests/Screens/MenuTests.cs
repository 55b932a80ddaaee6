namespace Larkfield.Tests.Screens;

public sealed class MenuTests : GameTest
{
    static string Screen(string name, string more) => $"""
        <Scene name="{name}"><Object name="{name}" layer="UI"><MainSceneItem sceneName="{name}" /><Object name="Root"><UIRoot /><Panel />{more}</Object></Object></Scene>
        """;

    protected override string[] Layouts =>
    [
        Screen("UI_Hero", """
            <SubMenuController shortCutObj="UI_Hero/Root" defaultTag="INFO">
              <menuLayers><OneSubMenu tag="INFO" shortCut="a" /><OneSubMenu tag="SKILL" shortCut="b" /><OneSubMenu tag="ITEM" shortCut="c" /></menuLayers>
            </SubMenuController>
            <ShortCutListPreset><items>
              <ShortCutAtItem atName="a" tr="UI_Hero/Root/Info" /><ShortCutAtItem atName="b" tr="UI_Hero/Root/Skill" /><ShortCutAtItem atName="c" tr="UI_Hero/Root/Item" />
            </items></ShortCutListPreset>
            <Object name="Info" /><Object name="Skill" /><Object name="Item" />
            <Object name="Next"><SubMenuItem nextLayerTag="ITEM" keepPrevious="true" hideLayerTag="SKILL" /></Object>
            """),
        Screen("UI_Store", ""),
        """<Layout name="Shortcut"><Panel /><Object name="Go" size="100 40"><Sprite spriteName="any" /><SceneLoadBtnController SceneName="UI_Store" NoDepth="true" HideMainUI="true" /></Object></Layout>""",
    ];

    void Enter()
    {
        VLAssetBundleManager.LoadScene("UI_Default_Town", LoadSceneMode.Additive);
        Step(3);
    }

    static string Layers
        => string.Join(' ',
            World.Find("UI_Hero/Root")!.Children.Where(c => c.ActiveSelf && c.Name != "Next").Select(c => c.Name));

    [Fact]
    public void Layers_of_a_screen_have_a_way_back_that_ends_in_closing_it()
    {
        Enter();
        Click("MainMenu/MainMenu/Hero");
        Step(3);
        var menu = World.FindComponent<SubMenuController>()!;
        Assert.Equal("Info", Layers);
        menu.goLayer("INFO, SKILL", false, "");
        Assert.Equal(("Info Skill", "INFO,SKILL"), (Layers, menu.currentTag));
        World.Find("Next")!.GetComponent<SubMenuItem>()!.goNext();
        Assert.Equal(("Info Item", "ITEM"), (Layers, menu.currentTag));
        menu.goBack();
        Assert.Equal("Info Skill", Layers);
        menu.goBack();
        Assert.Equal("Info", Layers);
        Assert.Equal("Item", menu.getMenuLayer("ITEM")!.Object.Name);
        menu.goBack();
        Step(3);
        Assert.True(MainSceneItem.IsHome());
    }

    [Fact]
    public void A_shortcut_asks_once_and_goes_home_first()
    {
        Enter();
        MainSceneItem.LoadScenes("UI_Hero", true, null, false);
        Step(3);
        MenuChangeChecker.AddChecker("저장", "저장할까요?", null, _ => { });
        PopupManager.showPopup("Shortcut");
        Step();
        Click("Shortcut/Go");
        Assert.Equal(2, PopupManager.list.Count);
        Step(30);
        Click("NormalConfirmPopup/Body/Window/Ok");
        Step(3);
        Assert.Equal(["UI_Default_Town", "UI_Store"], MainSceneItem.sceneStack.Reverse());
        Assert.Single(PopupManager.list);
    }

    [Fact]
    public void The_back_key_that_is_pressed_during_a_request_works_after_it()
    {
        Enter();
        OpenHero();
        PressDuringRequest(() => { });
        Assert.True(MainSceneItem.IsHome());

        OpenHero();
        PressDuringRequest(() => PopupManager.showPopup("Shortcut"));
        Assert.Equal((false, 1), (MainSceneItem.IsHome(), PopupManager.list.Count));

        // The key was meant for the popup, which the reply closes.
        PressDuringRequest(() => PopupManager.close());
        Assert.Equal((false, 0), (MainSceneItem.IsHome(), PopupManager.list.Count));

        static void OpenHero()
        {
            MainSceneItem.LoadScenes("UI_Hero", true, null, false);
            Step(3);
        }

        static void PressDuringRequest(Action reply)
        {
            MainDataManager.StartLoading(true, false);
            PressBack();
            Step();
            Assert.False(MainSceneItem.IsHome());
            MainDataManager.StartLoading(false, false);
            reply();
            Step(3);
        }
    }

    [Fact]
    public void Tags_show_and_hide_the_parts_of_the_main_screen()
    {
        Enter();
        static bool IsSeen(string part) => World.Find("UI Root (Town)/" + part)!.GetComponent<Panel>()!.alpha > 0;
        Assert.True(IsSeen("00_Basic") && IsSeen("02_MiniMap"));
        UIOnOffManager.SetByTag("HIDE_ALL", true);
        Assert.False(IsSeen("00_Basic") || IsSeen("02_MiniMap"));
        UIOnOffManager.SetByTag("SET_MAP", true);
        Assert.True(IsSeen("02_MiniMap") && !IsSeen("HUD"));
        UIOnOffManager.SetByTag("SHOW_ALL", false);
        Assert.Equal(("SET_MAP", "HIDE_ALL"), (UIOnOffManager.getCurrentTag(), UIOnOffManager.getLastTag()));
        UIOnOffManager.RevertTag();
        Assert.Equal(("HIDE_ALL", "SET_MAP", false),
            (UIOnOffManager.getCurrentTag(), UIOnOffManager.getLastTag(), IsSeen("02_MiniMap")));
        Assert.Equal("02_MiniMap", UIOnOffManager.FindObject("SET_MAP", "02_MiniMap")!.Name);

        var cover = new SceneObject("Cover").AddComponent<UIOnOffController>();
        MainUIManager.OnMainUI();
        Assert.False(IsSeen("00_Basic"));
        cover.Object.Destroy();
        Assert.True(IsSeen("00_Basic"));
    }

    [Theory]
    [InlineData("PVP", false, "user.give_up")]
    [InlineData("GUILD_SIEGE", true, "user.enter_guild")]
    [InlineData("RAID", true, "user.enter_lobby False")]
    [InlineData("RAID", false, "user.enter_lobby False")]
    [InlineData("GUILD_TOWN", false, "user.enter_lobby True")]
    public void A_field_is_left_as_its_stage_asks(string type, bool isInParty, string asked)
    {
        MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE = new() { STAGE_TYPE = type };
        MainDataManager.getPartyDataManager()!.CURRENT_PARTY = isInParty ? new() { MEMBERS = [new()] } : null;
        var main = new SceneObject("Main").AddComponent<MainUIManager>();
        main.ExitStageNoConfirm();
        Assert.Equal([asked], Server.Calls);
    }

    // The back key asks in the same dialog, but leaves the player in his party.
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_the_exit_button_tells_of_the_end_of_the_party(bool isButton)
    {
        StaticData.TestTables.UseContent();
        const int raid = 1103;
        MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE = MainDataProvider.getStageProvider()!.getInfo(raid);
        MainDataManager.getPartyDataManager()!.CURRENT_PARTY = new() { MEMBERS = [new()] };
        if (isButton)
            new SceneObject("Main").AddComponent<MainUIManager>().ExitStage(null);
        else
            PopupManager.showConfirmPopup("", "", popupName: "ExitStagePopup");
        Step();
        Assert.Equal(isButton, Read("ExitStagePopup/Body/Note").Contains("파티에서도 빠집니다."));
    }
}
