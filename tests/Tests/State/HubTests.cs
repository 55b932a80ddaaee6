using Larkfield.Tests.Screens;

namespace Larkfield.Tests.State;

/// <summary>Tests the messages for refused requests, and that every end of a session leads to the title.</summary>
public sealed class HubTests : GameTest
{
    const string Alert = "NormalAlertPopup/Body/", End = "NetworkAlertPopup/Body/", Ask = "UI/Ask/Body/";

    protected override string[] Layouts =>
    [
        """<Scene name="Patch"><Object name="Title"><QuietTitle /></Object></Scene>""",
        """<Scene name="Server"><Object name="UI" layer="UI"><UIRoot /><Panel /><QuietServer popup="./Ask" /><Object name="Ask" use="NormalAlertPopup" active="false" /></Object></Scene>""",
    ];

    static MainDataManager Hub => MainDataManager.instance!;

    public HubTests() => Hub.IsLoadedUIDefault = true;

    static APIError Error(int code, string? text = null) => new() { ErrorType = 1, ErrorCode = code, ErrorMsg = text };

    [Theory]
    [InlineData(5555, null, "오류가 발생했습니다. [ 5555 ]")]
    [InlineData(5555, "오늘은 쉽니다.", "오늘은 쉽니다.")]
    [InlineData(1023, "오늘은 쉽니다.", "오늘은 쉽니다.")]
    [InlineData(7003, null, null)]
    public void A_refusal_is_told_in_the_servers_words_or_in_those_of_its_code(int code, string? text, string? expected)
    {
        Assert.True(Hub.IsError(Error(code, text)));
        Step();
        Assert.Equal(expected ?? RkErrors.ErrString[code], Read(Alert + "Message").ReplaceLineEndings(" "));
        Step(30);
        Click(Alert + "Window/Ok");
        Assert.False(PopupManager.isPopupOn());
        Assert.True(Hub.Enabled);
    }

    [Fact]
    public void Every_known_code_has_its_own_words()
    {
        foreach (var (code, text) in RkErrors.ErrString.Where(known => known.Key is not (999 or 1023)))
        {
            Hub.IsError(Error(code));
            Assert.Equal(text, PopupManager.LastPopup()!.GetComponent<NormalAlertMsg>()!.MsgLabel!.text);
            PopupManager.close(isAll: true);
        }
    }

    [Fact]
    public void Some_refusals_are_told_in_passing_or_not_at_all()
    {
        Assert.False(Hub.IsError(null));
        Assert.True(Hub.IsError(Error(999, "nobody reads this")));
        Step();
        Assert.False(PopupManager.isPopupOn() || World.Find("ToastAlertPopup").Alive());
        Assert.True(Hub.IsError(Error(1023)));
        Step();
        Assert.Equal(RkErrors.ErrString[1023], Read("ToastAlertPopup/Body/Text"));
        Assert.False(PopupManager.isPopupOn());
    }

    [Fact]
    public void Before_the_game_has_begun_a_refusal_leads_back_to_the_title()
    {
        Hub.IsLoadedUIDefault = false;
        Scenes.Load("Server");
        Step(2);
        Hub.IsError(Error(7003));
        Step();
        Assert.Equal(RkErrors.ErrString[7003], Read(Ask + "Message").ReplaceLineEndings(" "));
        Step(30);
        Click(Ask + "Window/Ok");
        Step(2);
        Assert.Equal("Patch", World.ActiveScene.Name);
        Assert.False(MainDataManager.instance.Alive());
    }

    [Theory]
    [InlineData("user.user_resource_list")]
    [InlineData("unit.get_skill_level")]
    [InlineData("item.get_item_opt_list")]
    [InlineData("trade.my_purchase_trade_list")]
    [InlineData("quest.get_guild_achievement")]
    [InlineData("friend.get_friend_list")]
    [InlineData("guild.get_guild_info")]
    [InlineData("dungeon.get_time_dungeon_list")]
    [InlineData("tryCount.load_all_try_count")]
    [InlineData("quest.get_user_collection")]
    public void The_player_is_loaded_when_the_last_awaited_reply_has_come(string late)
    {
        string[] unawaited =
        [
            "npc.get_user_npc_list", "pvp.get_user_pvp_record_info", "unit.get_aw_stone_info", "unit.get_all_uniq_passive"
        ];
        void AnswerAllBut(params string[] methods)
        {
            while (Server.Open.Except(methods).FirstOrDefault() is { } method)
                Server.Answer(method, method == "unit.get_skill_level" ? "\"_0\":true" : "");
        }
        var loaded = 0;
        Hub.loadUser(() => loaded++);
        // the last data manager has sent its request
        Patience.Until(() => Server.HasOpen("quest.get_user_collection_summary"));
        AnswerAllBut([late, .. unawaited]);
        Step(2);
        Assert.Equal(0, loaded);
        AnswerAllBut(unawaited);
        Assert.Equal(0, loaded);
        Step(2);
        Assert.Equal(1, loaded);
    }

    [Theory]
    [InlineData("", 5555, "오류가 발생했습니다. [ 5555 ]")]
    [InlineData("\"_0\":true,\"_2\":77", 0, "데이터를 불러오지 못했습니다.\n타이틀 화면으로 돌아갑니다.")]
    public void A_first_way_into_the_lobby_that_fails_leads_to_the_title(string reply, int error, string expected)
    {
        LoadingIndicatorController.s_instance!.Show("계정 정보를 불러오는 중입니다...");
        MainDataManager.userInfoMgr!.EnterLobby(null);
        Server.Answer("user.enter_lobby", reply, error);
        Step(30);
        Assert.Equal((expected, false), (Read(End + "Message"), LoadingIndicatorController.s_instance.IsActive()));
        Click(End + "Window/Ok");
        Step(2);
        Assert.Equal("Patch", World.ActiveScene.Name);
    }

    [Fact]
    public void The_question_for_a_lost_link_waits_for_an_effect_and_comes_back_when_it_is_swept_away()
    {
        const string Left = "NetworkConfirmPopup/Body/Window/Sub";
        var summon = PopupManager.showAlertPopup2("소환", "")!;
        summon.AddComponent<UIEffectRenderController>();
        MainDataManager.StartLoading(true, false);
        Hub.ShowConfirmReconnect();
        Step(15, 1);
        Assert.False(World.Find("NetworkConfirmPopup").Alive());
        // No loading cover may appear over the summon popup, because the player couldn't close the popup then.
        Assert.False(PopupManager.IsActiveLoadingPopup());

        PopupManager.close(summon);
        Step(1, 0.01);
        Assert.StartsWith("10초", Read(Left), StringComparison.Ordinal);
        PopupManager.close(isAll: true);
        Step(3, 1);
        Assert.StartsWith("7초", Read(Left), StringComparison.Ordinal);
        Step(7, 1);
        Assert.Equal("네트워크 확인 중입니다...\n[ 재연결 시도 ]", LoadingIndicatorController.s_instance!.GetText());
        // the request is still waiting for its reply
        Assert.True(PopupManager.IsActiveLoadingPopup() && !PopupManager.isPopupOn());
    }

    [Theory]
    [InlineData("http://127.0.0.1:5000/content", "")]
    [InlineData("http://world.example/content",
        "LocalAreaNetwork>CarrierDataNetwork CarrierDataNetwork>NotReachable NotReachable>LocalAreaNetwork")]
    public void Each_change_of_the_network_is_told_once_unless_the_world_is_on_this_machine(string content, string expected)
    {
        var before = (MainDataManager.SystemReachability, VLAssetBundleManager.DefaultBaseURL);
        try
        {
            VLAssetBundleManager.DefaultBaseURL = content;
            foreach (var network in (int[])[2, 1, 0, 0, 2])
            {
                MainDataManager.SystemReachability = () => network;
                Step(32);
                Assert.Equal(expected == "" ? 2 : network, Hub.GetNetworkReachability());
            }
            Assert.Equal(expected,
                string.Join(' ', LogLines.Where(line => line.Text.StartsWith("Network change", StringComparison.Ordinal))
                .Select(line =>
                    line.Text.Replace("Network change: from ", "").Replace("ReachableVia", "").Replace(" to ", ">"))));
        }
        finally
        {
            (MainDataManager.SystemReachability, VLAssetBundleManager.DefaultBaseURL) = before;
        }
    }

    [Fact]
    public void The_mixers_volumes_become_the_players_once_and_then_the_players_hold()
    {
        string[] keys = ["SoundOption_BGMvol", "SoundOption_Effectvol", "SoundOption_VoiceLvl"], buses = ["BGMvol",
            "Effectvol", "Voicevol"];
        var mixer = Hub.m_AudioMixer = AudioMixer.Read("Test",
            $"<Mixer>{string.Concat(buses.Select(bus => $"<Bus name='{bus}' volume='{bus}' />"))}</Mixer>");
        KeyValueStore.Open(null);
        for (var i = 0; i < buses.Length; i++)
            mixer.Set(buses[i], -1 - i);
        Hub.SetAudioVolume();
        Assert.Equal([-1f, -2, -3], keys.Select(key => KeyValueStore.GetFloat(key)));

        KeyValueStore.Set(keys[1], -20f);
        Hub.SetAudioVolume();
        Assert.Equal([-1f, -20, -3], buses.Select(mixer.Get));
    }

    public enum Fault { Refusal, Unreadable, Exception, ExceptionInTheFirstLoad }

    [Theory]
    [InlineData(Fault.Refusal, "오늘은 쉽니다.")]
    [InlineData(Fault.Unreadable, "데이터를 불러오지 못했습니다.\n타이틀 화면으로 돌아갑니다.")]
    [InlineData(Fault.Exception, "데이터를 불러오지 못했습니다.\n타이틀 화면으로 돌아갑니다.")]
    [InlineData(Fault.ExceptionInTheFirstLoad, "데이터를 불러오지 못했습니다.\n타이틀 화면으로 돌아갑니다.")]
    public void A_load_that_fails_ends_in_a_message_and_at_the_title(Fault fault, string expected)
    {
        if (fault is Fault.Exception or Fault.ExceptionInTheFirstLoad)
            MainDataManager.getDataManagerList()[5] = new Failing();
        if (fault == Fault.ExceptionInTheFirstLoad)
            Hub.load(() => { });
        else
            Hub.loadUser(() => { });
        if (fault is Fault.Refusal or Fault.Unreadable)
        {
            Patience.Until(() => Server.HasOpen("user.user_resource_list"));
            if (fault == Fault.Refusal)
                Server.Answer("user.user_resource_list", error: 5555, text: expected);
            else
                Server.Answer("user.user_resource_list", "\"_0\":[null]");
        }
        StepUntil(() => PopupManager.isPopupOn());
        Assert.Equal(expected, Read(End + "Message"));

        PopupManager.close(isAll: true);   // simulates a newly opened screen, which closes all popups
        Step(30);
        Click(End + "Window/Ok");
        Step(2);
        Assert.Equal("Patch", World.ActiveScene.Name);
        Assert.False(PopupManager.isPopupOn() || MainDataManager.IsLoading());
        if (fault is Fault.Unreadable or Fault.Exception or Fault.ExceptionInTheFirstLoad)
            Assert.Contains(Errors, error => error.Contains("Exception: "));
    }

    sealed class Failing : DataManager
    {
        public override void Init() => throw new InvalidDataException("broken on purpose");
        public override void InitUser() => throw new InvalidDataException("broken on purpose");
    }

    [Theory]
    [InlineData("DUPLICATE_LOGIN", null, "중복 로그인입니다.")]
    [InlineData("OP_KICKED", null, "운영자에 의해 접속 종료되었습니다.")]
    [InlineData("OP_KICKED", "점검이 시작됩니다.", "점검이 시작됩니다.")]
    public void The_server_can_end_the_session(string type, string? text, string expected)
    {
        Hub.ShowConfirmReconnect();
        // The second one waits for the first, which is never answered. The cover that it shows mustn't hide the message.
        MainDataManager.itemMgr!.updateItemList(null, true, showLoading: true);
        MainDataManager.itemMgr.updateItemList(null, true, showLoading: true);
        MainDataManager.ReceivedPushMessage(new() { Type = type, Msg = text });
        Step(15, 1);   // longer than the countdown to a reconnect, which the server's message must have cancelled
        Assert.Equal(expected, Read(End + "Message"));
        Click(End + "Window/Ok");
        Step(2);
        Assert.Equal("Patch", World.ActiveScene.Name);
    }

    // The message has closed the guild's news, which looks four times a second whether it may come again.
    [Fact]
    public void News_that_waits_stays_away_when_the_player_leaves()
    {
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = new() { STAGE_TYPE = "LOBBY" };
        Calm.Tell("길드원 강등", "길드원으로 강등되었습니다.");
        Step();
        MainDataManager.ReceivedPushMessage(new() { Type = "DUPLICATE_LOGIN" });
        Step(30);
        PopupManager.LastPopup()!.GetComponent<PopupConfirmHandler>()!.doOk();
        Step(1, 0.3);   // so long that the news looks in the very frame in which the player leaves
        Assert.Equal("Patch", World.ActiveScene.Name);
    }

    sealed class Talk : Component, IQuestDialogue;

    // The message closes the talk for whose end the alert has waited.
    [Fact]
    public void No_alert_that_waits_covers_the_end_of_the_session()
    {
        PopupManager._showPopup(new SceneObject("Talk").AddComponent<Talk>().Object, "Talk");
        Calm.OverScreens(() => PopupManager.showAlertPopup3("재화 보유 한도 초과", "더이상 획득할 수 없습니다.", ""));
        MainDataManager.ReceivedPushMessage(new() { Type = "DUPLICATE_LOGIN" });
        Step(30);
        Assert.Equal("NetworkAlertPopup", Assert.Single(PopupManager.list).Name);
    }

    // They would cover the match's introduction.
    [Fact]
    public void Windows_and_alerts_that_open_by_themselves_wait_for_the_end_of_a_match()
    {
        var opened = 0;
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = new() { STAGE_TYPE = "PVP" };
        Calm.Then(() => opened++);
        Calm.OverScreens(() => opened++);
        Calm.Tell("길드원 강등", "길드원으로 강등되었습니다.");
        Step(30);
        Assert.Equal((0, false), (opened, PopupManager.isPopupOn()));
        MainDataManager.areaNpcMgr.CURRENT_STAGE = new() { STAGE_TYPE = "NORMAL" };
        Step(60);
        Assert.Equal((2, true), (opened, PopupManager.isPopupOn()));
    }

    [Fact]
    public void Work_from_other_threads_is_done_in_order_and_a_fault_stops_only_itself()
    {
        var done = new List<int>();
        Task.Run(() =>
        {
            for (var i = 0; i < 100; i++)
            {
                var number = i;
                MainDataManager.AddMainAction(() =>
                {
                    if (number == 50)
                        throw new InvalidDataException("broken on purpose");
                    done.Add(number);
                });
            }
        }).Wait();
        MainDataManager.AddMainAction(() => MainDataManager.AddMainAction(() => done.Add(1000)));
        Step();
        Assert.Equal(Enumerable.Range(0, 100).Where(i => i != 50), done);
        Step();
        Assert.Equal(1000, done[^1]);
        Assert.Contains("InvalidDataException: broken on purpose", Errors);
    }
}

/// <summary>The script of the scene in which players sign in to a world. This one does nothing, so that tests start
/// without a login.</summary>
public sealed class QuietServer : ServerScript
{
    protected override void OnStarted() { }
    protected override void OnUpdate() { }
}
