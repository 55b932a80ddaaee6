using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Screens;

/// <summary>Saves pictures of popups and screens in build/pictures. Check them after changing a layout.</summary>
public sealed class PictureTests : PictureTest
{
    [Theory]
    [InlineData("UI_Default_Town")]
    [InlineData("UI_Default_Battle")]
    public void The_base_screens(string scene)
    {
        ShowGround();
        MainDataManager.unitMgr!.MAIN_UNIT = new(1) { HERO_IDX = 101, LEVEL = 12 };
        VLAssetBundleManager.LoadScene(scene, LoadSceneMode.Additive);
        Step(8, 0.1);
        Save(scene);
    }

    [Fact]
    public void The_loading_screen()
    {
        const int goldPier = 1203;   // has the longest description
        TestTables.UseContent();
        MainDataManager.areaNpcMgr = new() { CURRENT_STAGE = MainDataProvider.getStageProvider()!.getInfo(goldPier) };
        LoadingController.SetLoading(true);
        Step(10, 0.1);
        Save("loading");
        Assert.True(EdgeOf("Name", isUpper: false) >= EdgeOf("Tip", isUpper: true), "The description lies over the name.");
        MainDataManager.areaNpcMgr = null;
        TestTables.Forget();

        static float EdgeOf(string text, bool isUpper)
        {
            var widget = World.Find("Loading/Art/" + text)!.GetComponent<Widget>()!;
            return widget.Transform.ToWorld(isUpper ? widget.LocalBounds.Max : widget.LocalBounds.Min).Y;
        }
    }

    [Fact]
    public void The_showroom()
    {
        World.Find("Hub").Destroy();   // The scene contains its own `Hub`, and there must be only one.
        Scenes.LoadAdditive("Lists");
        Step(10, 0.1);
        Save("lists");
    }

    [Fact]
    public void Popups_and_toasts()
    {
        ShowGround();
        Picture("confirm", () => PopupManager.showConfirmPopup("나가기", "현재 필드에서 나가시겠습니까?"));
        Picture("confirm-over-item", () =>
        {
            PopupManager.showInfoPopup("EQUIP");
            PopupManager.showConfirmPopup2("장비 강화", "[E2B04A]새벽별 장검[-]을 강화하시겠습니까?", "실패하면 단계가 내려갈 수 있습니다.");
        });
        Picture("long-alert",
            () => PopupManager.showAlertPopup("옵션 설정 주의",
                "메모리(RAM)가 충분하지 않은 기기이므로 권장하지 않습니다.\n메모리 부족 시 경고 없이 앱이 종료될 수 있습니다."));
        Picture("timer",
            () => PopupManager.showTimerConfirmPopup("파티 초대", "[E2B04A]달빛나그네[-]님이 파티에 초대했습니다.", null, null, null, 15));
        Picture("timer2",
            () => PopupManager.showTimerConfirmPopup2("파티 초대", "[E2B04A]달빛나그네[-]님이 파티에 초대했습니다.", "어둠의 탑 3층", null,
                null, null, 15));
        Picture("buy", () => PopupManager.showBuyPopup(new(), "영웅 구매", "이 영웅을 맞이하시겠습니까?"));
        foreach (var category in (string[])["COLLECTION", "RUNE", "MATERIAL"])
            Picture("item-" + category, () => PopupManager.showInfoPopup(category));
        Picture("toast", () =>
        {
            PopupManager.ToastAlert("[7CC36E]+250[-] 경험치를 얻었습니다.");
            PopupManager.ToastAlert("21:00 ~ 22:00", "GuildWarAlertPopup", 3);
        });
        Picture("power", () => PopupManager.ToastEquipAlert(-1500, 1000));
        Picture("siege", () => PopupManager.showGuildSiegeStartPopup());
        Picture("loading-popup", () => PopupManager.showLoadingPopup(true, true), 10);
        // This popup's buttons only work with the publisher's SDK, which is missing here. Don't report them as faults.
        ChecksShow = false;
        Picture("channels", () => PopupManager.showPopup("ChannelOptions"));
        ChecksShow = true;
        Picture("item-loading", () =>
        {
            LoadingController.SetLoading(true);
            PopupManager.showInfoPopupOnLoadingPanel("EQUIP");
        });
        LoadingController.SetLoading(false);
        Picture("level",
            () => PopupManager.ToastPopup("LevelUpPopup", 1)!.GetComponent<DataMapper>()!
                .setData(new rk.UnitInfo { LEVEL = 12 }));
        Picture("count", () => PopupManager.ToastAlert("3초", "PVPCountPopup"));

        void Picture(string name, Action show, int frames = 5)
        {
            show();
            Step(frames, 0.1);
            Save(name);
            PopupManager.close(isAll: true);
            PopupManager.showLoadingPopup(false);
            Step(2, 1);
        }
    }
}
