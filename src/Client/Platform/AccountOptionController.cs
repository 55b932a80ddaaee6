using HalvernS;
using static HalvernS.AllowPushNotification;

namespace Larkfield;

/// <summary>The account page of the options: player and world, linked channels, push switches, logout.</summary>
public class AccountOptionController : Component
{
    public Label? versionLabel, serverLabel, playerIDLabel;
    public Label? notiPushLabel, gamePushLabel, nightPushLabel, voiceTalkLabel;
    public SceneObject? couponBtns;

    /// <summary>Only shown on platforms with voice chat.</summary>
    public SceneObject? voiceTalkInfo;
    public Sprite? facebookSprite, platformSprite;

    /// <summary>The button that deletes all saved settings. Only shown for debug accounts.</summary>
    public SceneObject? clearPrefs;

    /// <summary>Whether the player allows push notifications about the game, about news, and at night, as last reported
    /// by the publisher.</summary>
    [State] public AllowPushNotification Game, Noti, Night;

    static Halvern? Publisher => SDKManager.instance.OrNull()?.halvernMgr.OrNull();
    static VLNativeManager? Native => SDKManager.instance.OrNull()?.vlNativeMgr.OrNull();

    protected override void OnEnabled()
    {
        versionLabel.OrNull()?.text = ProgramVersion.Load().model.bundleVersion;
        serverLabel.OrNull()?.text = KeyValueStore.GetText("CONNECT_WORLD_NAME");
        if (MainDataManager.getUserInfoDataManager()?.getUserInfo() is { } player)
            clearPrefs.OrNull()?.SetActive(player.DEBUG_MODE == "Y");
        if (!SDKManager.instance.Alive())
            return;

        ShowSwitch(voiceTalkLabel, OptionController.VoiceTalkAutoJoin);
        voiceTalkInfo.OrNull()?.SetActive(OptionController.VoiceTalkEnabled);
        foreach (var link in LinkedChannel.All)
            ShowLinked(link, Publisher.OrNull()?.isConnectedChannel(link.Channel) == true);
        if (Publisher is not { } publisher)
            return;
        playerIDLabel.OrNull()?.text = publisher.nPlayerId;
        publisher.ChannelDisconnectEvent = () => ShowLinked(LinkedChannel.Google, false);
        ReadPushSwitches();
    }

    protected override void OnDisabled() => Publisher.OrNull()?.ChannelDisconnectEvent = null;

    public void onConnectPlatformBtn() => LinkOrUnlink(LinkedChannel.Google);
    public void onConnectFacebookBtn() => LinkOrUnlink(LinkedChannel.Facebook);

    /// <summary>Switches push notifications about news on or off. Switching them off also switches off those at
    /// night.</summary>
    public void onNotificationNotiBtn() => ChangePush(Noti, Flipped(Noti), None, Noti == On ? Off : None,
        "{0} {1} 공지 푸시 알림 수신 {2}가 처리되었습니다.");

    public void onNotificationGameBtn() => ChangePush(Game, None, Flipped(Game), None,
        "{0} {1} 게임 푸시 알림 수신 {2}가 처리되었습니다.");

    public void onNotificationNightBtn() => ChangePush(Night, None, None, Flipped(Night),
        "{0} {1} 야간 푸시 알림 수신 {2}가 처리되었습니다.");

    public void onVoiceTalkEnableBtn()
    {
        OptionController.VoiceTalkAutoJoin = !OptionController.VoiceTalkAutoJoin;
        ShowSwitch(voiceTalkLabel, OptionController.VoiceTalkAutoJoin);
    }

    public void onCouponBtn() => Publisher.OrNull()?.ShowCoupon();
    public void onCustomerSupportBtn() => Publisher.OrNull()?.ShowCustomerSupport();
    public void onGuideBtn() => Publisher.OrNull()?.ShowGameGuide("", null);
    public void onLeaderboardBtn() => Native.OrNull()?.showLeaderboard(null);
    public void onAchievementBtn() => Native.OrNull()?.showAchievement();

    public void onCopyPIayerIdBtn()
    {
        if (Native is not { } native || Publisher is not { } publisher)
            return;
        native.SetTextClipBoard(publisher.nPlayerId);
        PopupManager.ToastAlert(L.T("계정 코드 복사에 성공하였습니다."));
    }

    public void onLogoutBtn()
    {
        if (Publisher is not { } publisher)
            return;
        PopupManager.showConfirmPopup(L.T("안내"), L.T("서버 선택 화면으로 이동하시겠습니까?"), () =>
        {
            publisher.ResetSignIn(false);
            onDisconnectBtn();
        });
    }

    public void onDisconnectBtn() => MainDataManager.instance.OrNull()?.Disconnect(true);
    public void OnClick_ClearPrefs() => KeyValueStore.DeleteAll();

    static AllowPushNotification Flipped(AllowPushNotification now) => now == Off ? On : Off;

    static void ShowSwitch(Label? label, bool isOn) => ShowValue(label, isOn ? OptionText.ON : OptionText.OFF);

    static void ShowValue(Label? label, string text)
    {
        if (!label.Alive())
            return;
        label.text = text;
        label.Object.Parent.OrNull()?.GetComponentBelow<OptionSwitch>(includeInactive: true).OrNull()?.Show(text);
    }

    void ShowLinked(LinkedChannel link, bool isLinked)
        => (link == LinkedChannel.Google ? platformSprite : facebookSprite).OrNull()?.spriteName = link.Sprite(isLinked);

    void LinkOrUnlink(LinkedChannel link)
    {
        if (Publisher is not { } publisher)
            return;
        if (publisher.isConnectedChannel(link.Channel))
            PopupManager.showConfirmPopup(L.T("계정연동 해제"), L.T(link.UnlinkText),
                () => publisher.DisconnectFromChannel(link.Channel, result => ShowLinked(link, result?.IsSuccess() != true)));
        else
            new ChannelLinkFlow(this, ChannelLinkFlow.Variant.AccountScreen, new ChannelLinkFlow.Popups())
                .Connect(link.Channel, isLinked => ShowLinked(link, isLinked));
    }

    void ReadPushSwitches() => Publisher.OrNull()?.GetAllowPushNoti((noti, game, night, result) =>
    {
        if (result?.IsSuccess() != true)
        {
            Engine.Log.Error("Get Push State Failed");
            foreach (var label in (Label?[])[notiPushLabel, gamePushLabel, nightPushLabel])
                ShowValue(label, L.T("-"));
            return;
        }
        (Noti, Game, Night) = (noti, game, night);
        ShowSwitch(notiPushLabel, noti == On);
        ShowSwitch(gamePushLabel, game == On);
        ShowSwitch(nightPushLabel, night == On);
    });

    void ChangePush(AllowPushNotification before, AllowPushNotification noti, AllowPushNotification game,
        AllowPushNotification night, string receipt)
    {
        if (before == None)
        {
            PopupManager.ToastAlert(L.T("푸시 설정 정보를 가져오는데 실패하여 설정할 수 없습니다."));
            return;
        }
        Publisher.OrNull()?.SetAllowPushNoti(noti, game, night, () =>
        {
            var answer = L.T(before == Off ? "동의" : "거부");
            PopupManager.ToastAlert(rk.Texts.Fill(receipt, Platform.ProductName, $"{Clock.Now:yyyy.MM.dd}", answer));
            ReadPushSwitches();
        });
    }
}
