using System.Net;
using System.Text;
using HalvernS;

namespace Larkfield.Tests.Platform;

using static ChannelLinkFlow;

/// <summary>Tests the dialogs that appear if the player links an external account, such as Google, that already belongs
/// to another player. Covers all three screens that link accounts.</summary>
public sealed class ChannelLinkTests : PublisherTest, IDialogs
{
    readonly HttpListener infoServer = new();
    readonly List<string> shown = [];
    readonly List<string> scenes = [];
    readonly LoadingIndicatorController requests;
    Action? ok, cancel;
    bool? isLinked;
    string lastLogin = """{ "WORLD_NAME": "종달벌", "USER_NAME": "모모", "LAST_LOGIN_AT": "2026-12-24T20:15:00" }""";

    public ChannelLinkTests()
    {
        KeyValueStore.Set("SERVER_ADDR", $"http://127.0.0.1:{TestPorts.Next()}");
        LoadingIndicatorController.s_instance = requests = new SceneObject("Indicator")
            .AddComponent<LoadingIndicatorController>();
        requests.label = requests.Object.AddComponent<Label>();
        requests.Object.SetActive(false);
        infoServer.Prefixes.Add(KeyValueStore.GetText("SERVER_ADDR") + "/");
        infoServer.Start();
        _ = Answer();
        Scenes.Source = name =>
        {
            scenes.Add(name);
            return [];
        };
        SignIn();
    }

    async Task Answer()
    {
        while (infoServer.IsListening)
        {
            var context = await infoServer.GetContextAsync();
            using var reader = new StreamReader(context.Request.InputStream);
            var form = await reader.ReadToEndAsync();
            context.Response.StatusCode = context.Request.RawUrl == "/info/getlastloginuser" && form == "pid="
                + Publisher.GetSelectChannelOptionPID(ChannelConnectOptionType.LoadChannelConnection) ? 200 : 500;
            context.Response.Close(Encoding.UTF8.GetBytes(lastLogin), false);
        }
    }

    public override void Dispose()
    {
        infoServer.Close();
        LoadingIndicatorController.s_instance = null;
        base.Dispose();
    }

    void IDialogs.Confirm(string title, string text, string okLabel, string cancelLabel, Action onOk, Action onCancel)
    {
        shown.Add($"{title}?");
        (ok, cancel) = (onOk, onCancel);
        question = text;
    }

    string question = "";

    void IDialogs.Tell(string title, string text, Action? onOk, bool waits)
    {
        shown.Add(title);
        ok = onOk;
    }

    void IDialogs.TellWithCode(string title, string text, string code) => shown.Add(title + code);

    void Link(Variant variant, int code)
    {
        Script("hvg_session_connectToChannel", $$"""{ "code": {{code}} }""");
        new ChannelLinkFlow(new SceneObject("Screen").AddComponent<Playlist>(), variant, this)
            .Connect(Halvern.CHANNEL.GOOGLEPLUS, on => isLinked = on);
        Step(8);
        // Linking the account may also send a request to the game's info server. Wait until that request has ended.
        StepUntil(() => !requests.IsActive());
    }

    public static TheoryData<string, string, string, string> Variants => new()
    {
        { "AccountScreen", "계정연동 성공", "계정연동 실패", "" },
        { "SocialTab", "계정연동 성공", "계정연동 실패", "계정 연동 실패" },
        { "ChannelPanel", "계정 연동 성공", "계정 연동 실패", "" },
    };

    static Variant Find(string name) => (Variant)typeof(Variant).GetField(name)!.GetValue(null)!;

    [Theory, MemberData(nameof(Variants))]
    public void Another_players_game_is_loaded_or_not(string name, string success, string failure, string cancelled)
    {
        var variant = Find(name);
        var before = Publisher.nPlayerId;
        Link(variant, Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID);
        Assert.Contains("종달벌 - 모모\n2026-12-24 20:15:00\n", question);
        cancel!();
        Step(6);
        Assert.Equal(cancelled == "" ? ["불러오기?"] : ["불러오기?", cancelled], shown);
        Assert.Equal(before, Publisher.nPlayerId);

        shown.Clear();
        Link(variant, Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID);
        Script("hvg_session_selectChannelConnectOption", """{ "code": 65538, "times": 1 }""");
        ok!();
        Step(6);
        Assert.Equal(before, Publisher.nPlayerId);

        Link(variant, Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID);
        ok!();
        Step(6);
        Assert.Equal(["불러오기?", failure, "불러오기?", success], shown);
        Assert.NotEqual(before, Publisher.nPlayerId);
        Assert.Empty(scenes);
        new SceneObject("Hub").AddComponent<MainDataManager>();
        ok!();
        Step(2);
        Assert.Equal(["Patch"], scenes);
        Assert.True(Publisher.isSigned && Publisher.flagNotice);
        Assert.False(Publisher.isGuestMode);
    }

    [Fact]
    public void A_new_game_before_the_login_signs_in_anew()
    {
        Link(Variant.ChannelPanel, Result.CONNECT_CHANNEL_OPTION_NEW_CHANNELID);
        ok!();
        Step(6);
        ok!();
        Step();
        Assert.Equal(["새 게임 시작?", "계정 연동 성공"], shown);
        Assert.False(Publisher.isSigned);
        Assert.Equal(["Patch"], scenes);
    }

    [Fact]
    public void Errors_are_told_where_the_screen_does_so()
    {
        lastLogin = "7003";
        Link(Variant.ChannelPanel, Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID);
        Link(Variant.AccountScreen, Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID);
        Assert.Equal(["서버에러"], shown);
        lastLogin = "<html>";
        Link(Variant.ChannelPanel, Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID);
        Assert.Equal(["서버에러", "서버에러"], shown);
        Link(Variant.SocialTab, Result.USER_CANCELED);
        Assert.Equal("계정 연동 실패 에러코드 : [131073]", shown[^1]);
        Assert.False(isLinked);
    }

    [Fact]
    public void The_panel_shows_and_switches_both_channels()
    {
        var panel = new SceneObject("Panel", active: false);
        var controller = panel.AddComponent<ChannelOptionController>();
        controller.platformBtn = new SceneObject("Google", panel).AddComponent<UIButtonHandler>();
        controller.platformBtnSprite = controller.platformBtn.Object.AddComponent<Sprite>();
        controller.facebookBtnSprite = new SceneObject("Facebook", panel).AddComponent<Sprite>();
        var popup = controller.normalConfirmPopup = new SceneObject("Popup", panel, active: false);
        popup.AddComponent<PopupConfirmHandler>().OKBtn = new SceneObject("Ok", popup);
        panel.SetActive(true);
        Assert.Equal("Account_Google_Disconnected", controller.platformBtnSprite.spriteName);

        controller.platformBtn.handler!();
        Step(6);
        Assert.Equal(("Account_Google_Connected", "Account_Facebook_Disconnected"),
            (controller.platformBtnSprite.spriteName, controller.facebookBtnSprite.spriteName));
        controller.platformBtn.handler!();
        Assert.True(popup.ActiveSelf);
        popup.GetComponent<PopupConfirmHandler>()!.doOk();
        Step(6);
        Assert.False(popup.ActiveSelf);
        Assert.Equal("Account_Google_Disconnected", controller.platformBtnSprite.spriteName);
    }
}
