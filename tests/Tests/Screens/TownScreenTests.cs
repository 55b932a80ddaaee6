using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Screens;

/// <summary>Screens and popups in the town, after a real start of the game. Saves screenshots to
/// build/pictures.</summary>
public sealed class TownScreenTests() : StartTest(draws: true)
{
    const string Dungeons = "UI_Raid/UI Root (Raid)/DungeonNormal/", ExitDialog = "PublisherPages/ExitPage";

    static void Open(string screen)
    {
        MainSceneItem.LoadScenes(screen, true, null, true);
        UntilShown(screen);
        Step(2);
    }

    // The names of the popups and screens that are visible now. Considers only the four that this test opens.
    static string OnShow
        => string.Join(' ', ((string[])["MatchingResultPopup", "NormalAlertPopup", "UI_Raid", ExitDialog])
        .Where(path => Shown(path).Alive()).Select(path => path.Split('/')[^1]));

    static void GoBackThroughEverything()
    {
        Open("UI_Raid");
        Until(() => Read(Dungeons + "Modes/ModeCard/Name") != "", "dungeon");
        PopupManager.showAlertPopup("하나", "1");
        PopupManager.showPopup("MatchingResultPopup", isFirst: true);
        foreach (var left in (string[])["MatchingResultPopup NormalAlertPopup UI_Raid", "NormalAlertPopup UI_Raid",
            "UI_Raid", "", "ExitPage"])
        {
            Until(() => OnShow == left, left);
            Step(3);
            Assert.Equal(left, OnShow);   // Each press of the back key must close only one popup or screen.
            PressBack();
        }
        Until(() => OnShow == "" && MainSceneItem.IsHome(), "town");
    }

    static void SeeToastsComeAndGo()
    {
        PopupManager.ToastAlert("안녕하세요", 1f);
        PopupManager.ShowContentsOpen("GuildWarAlertPopup", "21:00 ~ 22:00");
        Step();
        Assert.Equal("안녕하세요", Read("ToastAlertPopup"));
        UntilShown("GuildWarAlertPopup");
        Step(4, 1);
        Assert.DoesNotContain(PopupManager.listToast, toast => toast.Alive());
    }

    static void EnterTown()
    {
        InstallContent();
        GoToWorlds();
        Name("새벽별");
        Click(ServerQuestion + "/Body/Window/Ok");
        ChooseHero();
        Until(() => IsInTown, "town");
    }

    [Fact]
    public void The_back_key_popups_and_toasts_work_after_a_return_to_the_title_as_at_first()
    {
        EnterTown();
        GoBackThroughEverything();
        SeeToastsComeAndGo();

        Open("UI_Quest");   // Leave a screen, popups and a toast open when the game quits.
        PopupManager.showConfirmPopup("하나", "1");
        PopupManager.showConfirmPopup("둘", "2");
        PopupManager.ShowContentsOpen("FieldBossAlertPopup", "숲");
        MenuChangeChecker.AddChecker("저장", "저장할까요?", null, null);
        MainSceneItem.QuitApplication();
        UntilShown("Patch");
        UntilWorldIsChosen();
        Click("ServerScript/UI/Login/World/Enter");
        Until(() => IsInTown, "town");

        Assert.False(PopupManager.isPopupOn());
        GoBackThroughEverything();
        SeeToastsComeAndGo();
        Assert.DoesNotContain(LogLines, l => l.Level == LogLevel.Exception);
    }

    [Fact]
    public void The_hire_of_a_hero_is_confirmed_and_a_load_has_a_picture()
    {
        EnterTown();
        PopupManager.showBuyPopup(MainDataManager.getUnitDataManager()!.getMainUnit()!, "영웅 구매", "이 영웅을 맞이하시겠습니까?");
        Step(5, 0.1);
        Save("BuyHeroConfirm");
        Assert.Equal("노을길의 하람", Read("BuyHeroConfirm/Body/Window/Name"));
        PopupManager.close();

        LoadingController.SetLoading(true);
        Assert.StartsWith("Evening_", World.FindComponent<LoadingSettingController>()!.LoadingImage!.mainTexture!.Name);
        Assert.All(MainDataProvider.getStageProvider()!.GetRows("LOADING_IMG != ''"),
            stage => Assert.NotNull(MainDataManager.GetRandomLoadingResourceAssetName(stage.LOADING_IMG)));
        Step(5, 0.1);
        Save("stage-loading");
        Assert.DoesNotContain(LogLines, l => l.Level == LogLevel.Exception);
    }
}
