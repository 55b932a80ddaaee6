using RC;

namespace Larkfield.Tests.Social;

/// <summary>Uses the chat with mouse and keyboard in the real client, with another player in the same world.
/// Screenshots are saved to build/pictures.</summary>
public sealed class ChatPlayTests : CompanyPlayTest
{
    const string Window = "ChatRoot/Window/", Field = Window + "Any/Input";

    void Hear(string channel, string text, string emoticon = "")
    {
        Server.Call<user.send_chat_msg_res>(friend, channel, channel == "W" ? UserSeq : 0L, text, emoticon);
        Play(0.2);
    }

    List<rk.ChatMsg> History => [.. MainDataManager.getChatDataManager()!.message_list.ToArray()];
    SceneObject Table => Shown(Window + "Lines/Table")!;

    void Say(string text, string field = Field)
    {
        Click(field);
        TypeHangul(text);
        Press(Key.Enter);
        Play(0.4);
    }

    // The chat box ignores clicks during the first second after it appears.
    void OpenChat()
    {
        Play(1);
        Click("Field/BottomLeft/Chat");
        Play(1);
    }

    // Checks that the rows are listed below each other without overlapping.
    void CheckRows(int count)
    {
        var rows = Table.Children.Where(row => row.ActiveSelf).OrderBy(row => row.Name, StringComparer.Ordinal).ToList();
        Assert.Equal(count, rows.Count);
        Assert.Equal(count, rows.Select(row => row.Name).Distinct().Count());
        var top = float.MinValue;
        foreach (var row in rows)
        {
            var box = Bounds.OfWidgets(row, Table.Transform);
            Assert.True(box.Min.Y >= top - 0.5f, $"{row.Name} lies over the next: {box.Min.Y} {top}");
            top = box.Max.Y;
        }
    }

    [Fact]
    public void Korean_goes_out_and_walks_nobody_and_lines_of_others_come()
    {
        EnterWithFriend();
        Picture("chat-hud-empty");
        Hear("CH", "안녕하세요! 옥이 할머니 보신 분?");
        Hear("CH", "", "EMO_DEFAULT_HELLO");
        Hear("WD", "종달벌 두루미 잡으러 가실 분 모집합니다. 도시락은 각자 준비하세요.");
        Picture("chat-hud");
        OpenChat();
        Assert.NotNull(InputField.Active);   // The player can type at once.
        foreach (var tab in (string[])["Region", "Region", "All", "All"])
        {
            Click(Window + tab);   // Every second click presses the open tab again.
            Assert.NotNull(InputField.Active);
        }
        var place = ServerHero.Position;
        Say("빵집 앞에 계세요");
        Assert.Equal("빵집 앞에 계세요", History[^1].MESSAGE);
        TypeHangul("와");   // Type without another click, because the text field must keep the focus after Enter.
        Press(Key.W);
        Input.Post(new(InputKind.KeyDown, Key: Key.Enter));
        // This letter arrives in the same frame as the Enter key, and must begin the next message.
        Input.Post(new(InputKind.Text, Text: "저"));
        Step();
        Input.Post(new(InputKind.KeyUp, Key: Key.Enter));
        TypeHangul("기");
        Press(Key.Enter);
        Play(1);
        Assert.Equal(["와", "저기"], History[^2..].Select(line => line.MESSAGE));
        Assert.Equal(place, ServerHero.Position);

        Click(Window + "Any/Channel");
        Play(0.3);
        Picture("chat-channels");
        Click(Window + "Any/Emoticon");
        Play(0.3);
        Picture("chat-emoticons");
        Click(Window + "Emoticons/List/Grid/EmoticonSlot");
        Play(0.3);
        Picture("chat-picked");
        Click(Window + "Any/Send");
        Play(0.5);
        Assert.Equal(("", "EMO_DEFAULT_HELLO"), (History[^1].MESSAGE, History[^1].CHAT_EMOTICON_KEY));
        Picture("chat-root");
        CheckRows(7);

        Click(Field);
        Input.Post(new(InputKind.Text, Text: "😀 👍🏽"));   // The font has no emoji, so this would be an empty line.
        Press(Key.Enter);
        Play(0.4);
        Assert.Contains("글꼴에 없는", Read("ToastAlertPopup"), StringComparison.Ordinal);
        CheckRows(7);
    }

    [Fact]
    public void Lines_that_came_while_it_was_closed_show_once_and_a_reader_keeps_the_place()
    {
        EnterWithFriend();
        for (var i = 1; i <= 220; i++)
            Server.Push(new("M", $"{i}번째 종소리")
            {
                StringValue = $"[url=USER_{friend}]달래[/url]", StringValue2 = "CH", IntValue = (int)friend,
            }, UserSeq);
        Until(() => History.Count == 200 && History[^1].MESSAGE == "220번째 종소리", "lines");
        OpenChat();
        Hear("CH", "종 좀 그만 치세요");
        CheckRows(50);
        var view = Shown(Window + "Lines")!.GetComponent<ScrollView>()!;
        view.MoveRelative(new(0, -300, 0));
        Play(0.5);
        var seen = Table.Children[10];
        var height = seen.Transform.LocalToWorld.Translation.Y;
        Hear("CH", "네");
        Hear("CH", "긴 이야기를 한 줄에 다 적으면 이 줄은 두 줄이 되고, 그래도 읽던 자리는 그대로여야 한답니다. 정말이에요.");
        Assert.Equal(height, seen.Transform.LocalToWorld.Translation.Y, 0.01f);
        CheckRows(50);
        Picture("chat-scrolled");
    }

    [Fact]
    public void A_whisper_goes_both_ways_and_its_name_leads_to_the_player()
    {
        EnterWithFriend();
        Hear("W", "[url=PARTY_1002]여기[/url]를 [[b]b]누르지 마세요");
        Assert.Equal("여기를 누르지 마세요", History[^1].MESSAGE);
        OpenChat();
        Click(Window + "WhisperTab");
        Play(0.3);
        Picture("chat-whisper-none");
        var line = Table.Children.First(row => row.ActiveSelf);
        line.Name = "Wanted";
        Click(Window + "Lines/Table/Wanted/Name");
        PlayUntil(() => Shown("UserDetailPopup") != null, "details");
        Play(1);
        Picture("chat-details");
        Click("UserDetailPopup/Window/Close");
        Play(0.5);
        Click(Window + "Lines/Table/Wanted/Body/Text");
        Play(0.3);
        Assert.Equal(friend, MainDataManager.getFriendDataManager()!.getWhisperUser());
        Assert.Equal("달래", Read(Window + "Whisper/Target/Text"));
        Picture("chat-answer");
    }

    [Fact]
    public void Enter_closes_a_notice_and_the_player_can_type_again_at_once()
    {
        EnterWithFriend();
        Hear("W", "어디서 만날까요?");
        Server.Store.Use(tx => tx.GetPlayer(friend).Options.Add("REJECT_WHISPER"));
        OpenChat();
        Say("방앗간 뒤에서요", Window + "Whisper/Input");
        CloseNotice("Whisper");   // The message was refused.
        Click(Window + "WorldTab");
        foreach (var isShown in (bool[])[false, true])
            PopupManager.ShowLayer!.SetActive(isShown);   // As during a quest's talk, after which there must not be a second notice.
        CloseNotice("World");   // The notice tells the price of a message.

        void CloseNotice(string bar)
        {
            PlayUntil(() => Shown("NormalAlertPopup") != null, "notice");
            Play(1);
            Press(Key.Enter);
            Play(0.5);
            Assert.Null(Shown("NormalAlertPopup"));
            Assert.Same(Shown(Window + bar + "/Input")!.GetComponent<InputField>(), InputField.Active);
        }
    }

    // The news of it closes all windows. It may also have waited until he stood.
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_is_expelled_from_his_guild_first_sends_what_he_is_writing(bool hasWalked)
    {
        EnterWithFriend();
        Hear("CH", "어디쯤이세요?");
        Play(1);
        if (hasWalked)
        {
            Input.Post(new(InputKind.KeyDown, Key: Key.W));
            Play(0.2);
            Input.Post(new(InputKind.KeyUp, Key: Key.W));
            BeExpelled();
        }
        Click("Field/BottomLeft/Chat");
        Play(0.3);
        TypeHangul("곧가요");
        if (!hasWalked)
            BeExpelled();
        Play(1.5);
        Press(Key.Enter);
        PlayUntil(() => Shown("NormalAlertPopup") != null, "news", 3);
        PlayUntil(() => History[^1].MESSAGE == "곧가요", "message", 2);
    }

    static void BeExpelled() => MainDataManager.ReceivedPushMessage(new() { Type = "GUILD_KICKED", Msg = "종달길드" });

    [Fact]
    public void The_news_of_an_expulsion_closes_no_talk_that_has_begun_while_the_player_wrote()
    {
        var isOver = false;
        EnterWithFriend();
        Hear("CH", "어디쯤이세요?");
        OpenChat();
        TypeHangul("곧가요");
        BeExpelled();
        Play(1);
        NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1, QUEST_ORDER = 1 }, 21011, () => isOver = true, "END");
        Play(2);
        Assert.Equal((true, false), (PopupManager.IsDialogueOpen, isOver));
    }

    [Theory]
    [InlineData("box")]
    [InlineData("menu")]
    [InlineData("box, after a talk with others")]
    public void What_is_typed_after_a_whisper_goes_to_nobody_else(string opener)
    {
        EnterWithFriend();
        var talksOn = opener.Contains("talk");
        Hear("CH", "안녕하세요");
        if (talksOn)
            OpenChat();
        Hear("W", "어디서 만날까요?");
        Hear("CH", "오늘 날씨가 좋네요");
        if (talksOn)
        {
            Say("그러네요", Window + "Normal/Input");
            Click(Window + "Close");
        }
        if (opener == "menu")
        {
            Click("BattleMode/TopRight/Menu");
            Play(0.5);
            Click("TopRight/Fold/MainMenu/MainMenu/All");
            Play(1);
            Click("GameMenu/Window/Folk/Entries/Chat");
            Play(1);
        }
        else
        {
            OpenChat();
        }
        Picture("chat-whispered");
        Say("방앗간 뒤에서요", Shown(Window + "Whisper") != null ? Window + "Whisper/Input" : Window + "Normal/Input");
        Assert.Equal(("W", "방앗간 뒤에서요", friend), (History[^1].CHANNEL, History[^1].MESSAGE, History[^1].USER_SEQ));

        // Once it is answered, the chat opens as the player has left it.
        Click(Window + "Region");
        Click(Window + "Close");
        OpenChat();
        Assert.NotNull(Shown(Window + "Normal"));
    }
}
