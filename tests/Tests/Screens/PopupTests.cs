namespace Larkfield.Tests.Screens;

public sealed class PopupTests : GameTest
{
    protected override string[] Layouts =>
    [
        """<Layout name="Plain"><Object name="In" at="0 -200"><Sprite spriteName="any" width="100" height="40" /><BoxCollider /></Object></Layout>""",
        """
        <Layout name="Asks">
          <Object name="Field" use="Input" size="200 50"><InputField /><Object name="Text"><Label textStyle="Large" height="34" /></Object></Object>
          <Object name="Ok" use="Button" at="0 -100"><PopupCloser PopupLayer="Asks" /></Object>
        </Layout>
        """,
        """<Layout name="Beside"><PopupConfig dontAddToList="true" isBackOn="false" isColliderOn="false" /></Layout>""",
        """<Layout name="Choice"><PopupConfig isBackOn="false" isColliderOn="false" /></Layout>""",
        """<Layout name="Left"><PopupAnchorController anchor="LEFT_CENTER" /></Layout>""",
        """<Layout name="Rebirth"><RebirthPopupController Timer="." /><TimerController startOnEnable="true" OnTimerEnd="TimerController.ShowRemainTimeToast" /></Layout>""",
    ];

    static string[] Queue => [.. PopupManager.list.Select(p => p.Name)];
    static SceneObject Show(string name, bool isFirst = false, bool another = false)
        => PopupManager.showPopup(name, isFirst, another)!;

    [Fact]
    public void Two_dialogs_stack_and_the_newer_alone_takes_clicks()
    {
        var heard = "";
        var under = PopupManager.showConfirmPopup("A", "first", () => heard += "a", () => heard += "x")!;
        Step(30);
        var ok = Place("NormalConfirmPopup/Body/Window/Ok");
        var over = PopupManager.showConfirmPopup("B", "one\ntwo\nthree\nfour\nfive\nsix", () => heard += "b")!;
        Step(30);
        Assert.True(under != over && under.ActiveInHierarchy && over.ActiveInHierarchy);
        Click(ok);
        Click(new System.Numerics.Vector2(3, 3));
        Assert.Equal("", heard);
        Click(EventCamera.ToPixels(over.Find("Body/Window/Ok")!.Transform.Position, 1));
        Assert.Equal("b", heard);
        Assert.False(over.Alive());
        Click(ok);
        Assert.Equal("ba", heard);
        Assert.False(PopupManager.isPopupOn() || PopupManager.BGLayer!.ActiveSelf);
    }

    [Fact]
    public void Enter_presses_the_bright_button_in_front_but_never_while_a_request_waits_or_somebody_types()
    {
        var heard = "";
        PopupManager.showConfirmPopup("A", "under", () => heard += "a");
        var asking = PopupManager.showConfirmPopup("B", "waits for a reply", () =>
        {
            heard += "b";
            MainDataManager.StartLoading(true, false);
        }, noClose: true)!;
        Type(Key.Enter);   // A dialog that has only just appeared must ignore the key.
        Step(40);
        Assert.Equal("", heard);
        Type(Key.Enter);
        Step();
        Type(Key.Enter);
        Assert.Equal("b", heard);
        MainDataManager.StartLoading(false, false);
        PopupManager.close(asking);
        Type(Key.Enter);   // ignored, because it may have been meant for the previous dialog
        Assert.Equal("b", heard);
        Step(40);
        Type(Key.Enter);
        Assert.Equal("ba", heard);

        PopupManager.showConfirmPopup("C", "took long to open", () => heard += "c");
        Step(1, 2);
        Type(Key.Enter);
        Assert.Equal("ba", heard);
        PopupManager.close();

        var field = Show("Asks");
        Step(40);
        Click("Asks/Field");
        Type("x");
        Type(Key.Enter);   // The first Enter ends the typing; only the second one confirms the popup.
        Assert.True(field.Alive());
        Type(Key.Enter);
        Assert.False(field.Alive());
    }

    [Fact]
    public void Popups_wait_in_their_queue_unless_they_come_first()
    {
        var (a, b) = (Show("Plain"), Show("Left"));
        Assert.Equal(["Plain", "Left"], Queue);
        Assert.True(a.ActiveSelf && !b.ActiveSelf && b.Parent == PopupManager.LeftCenter);
        Assert.Same(b, Show("Left", isFirst: true));
        Assert.Equal(["Left", "Plain"], Queue);
        Assert.Equal((true, true, 1), (a.ActiveSelf, b.ActiveSelf, PopupManager.max_idx));
        var copy = Show("Plain", another: true);
        Assert.Equal((false, copy), (copy.ActiveSelf, PopupManager.popup_dic["Plain"]));

        var closed = 0;
        PopupManager.onPopupClose += () => closed++;
        a.Destroy();   // simulates a popup that destroys itself
        PopupManager.close();
        Assert.Equal(["Plain"], Queue);
        Assert.True(copy.ActiveSelf);
        PopupManager.close("Plain");
        Assert.Equal((1, false), (closed, PopupManager.isPopupOn()));

        var beside = Show("Beside");
        Assert.True(beside.ActiveSelf && PopupManager.isFullSizePopupOn() && !PopupManager.isPopupOn()
            && !PopupManager.BGLayer!.ActiveSelf);
        beside.SetActive(false);
        Assert.False(PopupManager.isFullSizePopupOn());
        Show("Plain");
        Assert.Null(PopupManager.showPopup("Nothing"));
        Assert.Contains("NO POPUP : Nothing", Errors);
        // A popup that doesn't exist must not hide the background of the open one.
        Assert.True(PopupManager.BGLayer!.ActiveSelf);
    }

    [Fact]
    public void Nothing_waits_for_a_popup_that_lets_clicks_through()
    {
        var choice = Show("Choice");
        var window = Show("Plain");   // as if the player had clicked a button beside the choice
        var next = Show("Left");
        Assert.Equal(["Plain", "Choice", "Left"], Queue);
        Assert.Equal((true, true, false), (choice.ActiveSelf, window.ActiveSelf, next.ActiveSelf));
        PopupManager.close();
        Assert.Equal(["Left", "Choice"], Queue);
        Assert.Equal((true, true), (choice.ActiveSelf, next.ActiveSelf));

        // Another choice comes while a window is open: Escape still closes the window.
        var second = Show("Choice", isFirst: true, another: true);
        Show("Plain");
        Assert.Equal(["Left", "Choice", "Choice", "Plain"], Queue);
        Assert.True(next.ActiveInHierarchy && second.ActiveSelf);
        PopupManager.close();
        PopupManager.close();
        Assert.Equal([second, choice], PopupManager.list);
    }

    [Fact]
    public void Alerts_wait_lose_nothing_to_each_other_and_can_come_by_force()
    {
        const string Ok = "NormalAlertPopup/Body/Window/Ok";
        var heard = "";
        var first = PopupManager.showAlertPopup("One", "1", () => heard += "1");
        PopupManager.showAlertPopup("Two", "2");
        // the same message again doesn't open a second popup
        Assert.Same(PopupManager.list[1], PopupManager.showAlertPopup("Two", "2"));
        PopupManager.showAlertPopup2("Three", "3", () => heard += "3");
        Assert.Equal(["3", "1", "2"], PopupManager.list.Select(popup => popup.GetComponent<NormalAlertMsg>()!.MsgLabel!.text));
        for (var left = 3; left > 0; left--)
        {
            Step(30);
            Click(EventCamera.ToPixels(PopupManager.LastPopup()!.Find("Body/Window/Ok")!.Transform.Position, 1));
        }
        Assert.Equal(("31", false), (heard, PopupManager.isPopupOn()));

        first = PopupManager.showAlertPopup("One", "1");
        var forced = PopupManager.showAlertPopup("Three", "3", () => PopupManager.showAlertPopup("Four", "4"), isForce: true)!;
        Assert.True(!first.Alive() && forced.Alive() && forced.ActiveInHierarchy);
        Step(30);
        Click(Ok);   // Closing this alert opens the alert "Four".
        Assert.Equal("4", Read("NormalAlertPopup/Body/Message"));
        Click("NormalAlertPopup/Body/Window/Ok");
        Assert.False(PopupManager.isPopupOn());

        PopupManager.showAlertPopup2("Five", "5", null, noClose: true);
        Step(30);
        Click("NormalAlertPopup/Body/Window/Ok");
        Assert.True(PopupManager.isPopupOn());
        Assert.Null(PopupManager.showAlertPopup("Six", "6", null, false, "Missing"));
        Assert.Contains("CRASHED : No Popup! [Missing]", Errors);
        PopupManager.showBoundedAlertPopup("Y", "Seven", cb: () => heard += "7");
        Assert.Equal("317", heard);
    }

    [Fact]
    public void Errors_that_take_turns_are_told_once_each()
    {
        for (var times = 0; times < 3; times++)
        {
            PopupManager.showAlertPopup2("One", "1");
            PopupManager.showAlertPopup2("Two", "2");
        }
        Assert.Equal(["2", "1"], PopupManager.list.Select(popup => popup.GetComponent<NormalAlertMsg>()!.MsgLabel!.text));
    }

    [Fact]
    public void What_an_alert_leads_to_happens_once_however_the_alert_goes()
    {
        var done = 0;
        PopupManager.TellThen("Lost", "1", () => done++);
        Step(5);
        Assert.Equal(0, done);
        PopupManager.close(isAll: true);   // closes all popups at once, as other parts of the game do
        Step(2);
        Assert.Equal(1, done);

        // Turn off the checks of the screen, because they would also report the exception that this test logs on
        // purpose.
        ChecksShow = false;
        PopupManager.TellThen("Lost", "2", () =>
        {
            done++;
            throw new InvalidDataException("broken on purpose");
        });
        PopupManager.LastPopup()!.GetComponent<PopupConfirmHandler>()!.doOk();
        Assert.False(PopupManager.isPopupOn());
        Step(2);
        Assert.Equal(2, done);
    }

    [Fact]
    public void A_late_reply_closes_only_the_popup_that_asked()
    {
        var own = Show("Plain");
        var close = PopupManager.CloserOfFront();
        var rebirth = Show("Rebirth", isFirst: true);
        close();
        close();
        Assert.Equal(["Rebirth"], Queue);

        Show("Plain", isFirst: true);
        close = PopupManager.CloserOfFront();
        Show("Plain", isFirst: true);   // The same popup is now used for something else, so `close` must leave it open.
        close();
        Assert.Equal(["Plain", "Rebirth"], Queue);

        PopupManager.showConfirmPopup("Use it?", "", () => close = PopupManager.CloserOfFront())!
            .GetComponent<PopupConfirmHandler>()!.doOk();
        close();   // The question has already closed itself. This call must not close the popup behind it.
        Assert.Equal(["Rebirth"], Queue);
        Assert.True(!own.Alive() && rebirth.ActiveInHierarchy);

        var closeAll = PopupManager.CloserOfAll();
        Show("Left", isFirst: true);
        closeAll();
        Assert.Equal(["Left"], Queue);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_hold_ends_with_its_dialog_unless_the_answer_takes_it_over(bool isTakenOver)
    {
        var moved = false;
        var dialog = Show("Plain");
        KBattleScript.HoldWhileOpen(dialog);
        KBattleScript.CheckHold(() => moved = true);
        Step(5);
        Assert.False(moved);
        if (isTakenOver)
            KBattleScript.SetHoldLoading(true);
        PopupManager.close(isAll: true);
        Step(2);
        Assert.Equal((!isTakenOver, isTakenOver), (moved, KBattleScript.IsHoldLoading()));
    }

    [Fact]
    public void A_question_with_a_time_is_answered_once()
    {
        var heard = "";
        void Ask()
            => PopupManager.showTimerConfirmPopup("Party", "Come?", () => heard += "ok", () => heard += "no",
                () => heard += "late", 3);
        Ask();
        Step(60);
        Assert.Equal("2초", Read("TimerConfirmPopup/Body/Window/Time/Text"));
        Click("TimerConfirmPopup/Body/Window/Ok");
        Assert.Equal("ok", heard);
        Ask();
        Step(4, 1);
        Assert.Equal("oklate", heard);
        Click("TimerConfirmPopup/Body/Window/Cancel");
        Assert.Equal("oklateno", heard);
    }

    [Fact]
    public void A_dialog_that_is_used_again_keeps_nothing_of_its_last_question()
    {
        var late = 0;
        void Invite(string? sub)
            => PopupManager.showTimerConfirmPopup2("Party", "Come?", sub, null, null,
                () => { late++; PopupManager.close(); }, 5);
        Invite("first");
        // The second question replaces the first, whose callback then runs. That must not close the dialog.
        Invite("second");
        Step();
        Assert.Equal((1, "second", true), (late, Read("TimerConfirmPopup2/Body/Window/Sub"), PopupManager.BGLayer!.ActiveSelf));
        PopupManager.close();

        PopupManager.showConfirmPopup2("A", "a", "careful");
        PopupManager.showConfirmPopup2("B", "b", null);
        Step();
        Assert.Equal("", Read("NormalConfirmPopup2/Body/Window/Sub"));
    }

    [Theory]
    [InlineData("NetworkConfirmPopup", true)]
    [InlineData("NormalConfirmPopup2", false)]
    public void Only_notices_can_be_answered_while_the_loading_screen_is_up(string popup, bool isAnswered)
    {
        var heard = false;
        LoadingController.SetLoading(true);
        PopupManager.showConfirmPopup2("A", "a", "", () => heard = true, null, popup);
        Step(30);
        Click(Place(popup + "/Body/Window/Ok"));
        Assert.Equal(isAnswered, heard);
    }

    [Fact]
    public void A_rebirth_that_is_closed_tells_nobody_of_its_end()
    {
        KeyValueStore.Set(GameOptionController.REBIRTH_AUTO, "ON");
        var popup = Show("Rebirth");
        Step();
        PopupManager.CheckRebirthOpen();
        PopupManager.CloseRebirthPopups();
        Assert.False(popup.Alive());
        Assert.Empty(PopupManager.listToast);
        MainDataManager.unitMgr = new();
        PopupManager.CheckRebirthPopup();
        Assert.Equal("RebirthPopup", Assert.Single(PopupManager.list).Name);
        PopupManager.close();
        PopupManager.CheckRebirthPopup();
        Assert.Empty(PopupManager.list);
    }
}
