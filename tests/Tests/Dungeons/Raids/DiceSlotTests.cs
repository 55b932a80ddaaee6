using Larkfield.Tests.Screens;
using vw;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests the client's handling of dice rolls, with scripted server replies.</summary>
public sealed class DiceSlotTests : GameTest
{
    const string Popup = "AncientDungeonDicePopup/Window/";

    static SessionMessage Offer(string key) => new() { StringValue = key, Msg = "GLD", IntValue = 500 };

    static SessionMessage Result(string key, long winner, int number = 87)
        => new() { StringValue = key, Msg = $"{winner}", IntValue = number, StringValue2 = "달래" };

    static rk.DiceRewardToast? DiceOf(SceneObject? slot) => slot.OrNull()?.GetComponent<DataMapper>()!.getData<rk.DiceRewardToast>();

    static void Pass(int seconds)
    {
        for (var i = 0; i < seconds * 10; i++)
            Step(1, 0.1);
    }

    [Fact]
    public void A_roll_is_sent_once_and_its_result_stays_whatever_comes_late()
    {
        var slot = DiceRewardManager.ShowDiceRewardPopup(Offer("7"))!;
        Step(3);
        var controller = slot.GetComponent<DiceRewardController>()!;
        controller.DoDice();
        controller.DoDice();
        controller.GiveUpDice2();
        Assert.Equal(["user.do_dice 7"], Server.Calls.Where(call => call.Contains("dice")));

        DiceRewardManager.diceResult(Result("7", winner: 2));
        Server.Answer("user.do_dice", "\"_0\":true,\"_1\":99");
        Assert.Equal(("DONE", -1, "DONE_FAIL", "<달래>님이 87점으로 획득하였습니다."),
            DiceOf(slot) is { } dice ? (dice.STATUS, dice.NO, dice.ANIM_STATE, dice.DP_RESULT_MSG) : default);
        Pass(5);
        Assert.False(slot.Alive());
    }

    [Fact]
    public void Silence_gives_up_after_half_a_minute_and_waits_for_the_result()
    {
        var slot = DiceRewardManager.ShowDiceRewardPopup(Offer("8"))!;
        Pass(29);
        Assert.DoesNotContain("user.giveup_dice 8", Server.Calls);
        Pass(5);
        Server.Answer("user.giveup_dice", error: RkErrors.ERR_CODE_COMMON_INVALID_PARAMS);   // the roll was decided just before
        Assert.Equal(("user.giveup_dice 8", "READY", false), (Server.Calls[^1], DiceOf(slot)!.STATUS, PopupManager.isPopupOn()));
        DiceRewardManager.diceResult(Result("8", winner: 1));
        Assert.Equal("87점으로 획득하였습니다!", DiceOf(slot)!.DP_RESULT_MSG);
    }

    [Fact]
    public void A_refused_roll_can_be_made_again_when_the_server_asks_anew()
    {
        var slot = DiceRewardManager.ShowDiceRewardPopup(Offer("12"))!;
        Step(3);
        var controller = slot.GetComponent<DiceRewardController>()!;
        controller.DoDice();
        Server.Answer("user.do_dice", error: RkErrors.ERR_CODE_COMMON_DB_ERROR);   // opens a popup
        // Until then, each click must tell why it can't be made, also when the time has run out.
        Pass(35);
        controller.DoDice();
        Server.Answer("user.do_dice", error: RkErrors.ERR_CODE_COMMON_DB_ERROR);
        MainDataManager.ReceivedPushMessage(new() { Type = "DICE_REWARD", StringValue = "12", Msg = "GLD", IntValue = 500 });
        Assert.Equal("30", controller.LeftTimeLabel!.text);
        controller.DoDice();
        Assert.Equal(3, Server.Calls.Count(call => call == "user.do_dice 12"));
        Server.Answer("user.do_dice", "\"_0\":true,\"_1\":100");   // The widest number must fit beside its text.
        PopupManager.close(isAll: true);
        Step(2);
        Assert.Single(World.FindComponents<DiceRewardController>(false));
    }

    [Fact]
    public void A_roll_behind_a_popup_goes_on_and_shows_the_time_that_is_left()
    {
        PopupManager.showAlertPopup2("", "");
        MainDataManager.ReceivedPushMessage(new() { Type = "DICE_REWARD", StringValue = "11", Msg = "GLD", IntValue = 500 });
        Pass(20);
        PopupManager.close(isAll: true);
        Step(2);
        Assert.Equal("10", World.FindComponents<DiceRewardController>(false).Single().LeftTimeLabel!.text);
        Pass(12);
        Assert.Contains("user.giveup_dice 11", Server.Calls);
    }

    [Fact]
    public void A_roll_that_is_offered_twice_behind_a_popup_shows_once_and_only_while_it_is_open()
    {
        const string decided = "13", open = "14";
        PopupManager.showAlertPopup2("", "");
        for (var time = 0; time < 2; time++)
        {
            foreach (var key in (string[])[decided, open])
                MainDataManager.ReceivedPushMessage(new() { Type = "DICE_REWARD", StringValue = key, Msg = "GLD", IntValue = 500 });
            Pass(10);
        }
        DiceRewardManager.diceResult(Result(decided, winner: 0));
        PopupManager.close(isAll: true);
        Step(2);
        var slot = World.FindComponents<DiceRewardController>(false).Single();
        Assert.Equal((open, "20"), (DiceOf(slot.Object)!.DICE_KEY, slot.LeftTimeLabel!.text));
    }

    [Fact]
    public void A_roll_that_was_decided_behind_a_popup_never_shows()
    {
        DiceRewardManager.diceResult(Result("9", winner: 0));
        Assert.Null(DiceRewardManager.ShowDiceRewardPopup(Offer("9")));
        Assert.NotNull(DiceRewardManager.ShowDiceRewardPopup(Offer("10")));
    }

    [Theory]
    [InlineData("[]")]
    [InlineData("")]
    [InlineData("[{")]
    [InlineData("[{\"STATUS\":\"DONE\",\"REWARD_TYPE\":\"GLD\",\"REWARD_VALUE\":5,\"DICE_KEY\":\"1\"}]")]
    public void Without_open_rolls_the_stage_leads_on_at_once(string rewards)
    {
        var done = 0;
        DiceRewardManager.ShowStageDiceResultPopup(rewards, () => done++);
        Step(5);
        Click(Popup + "Next");
        Click(Popup + "Next");
        Assert.Equal(1, done);
    }

    [Fact]
    public void The_stage_leads_on_after_the_last_result_or_when_none_comes()
    {
        var done = 0;
        DiceRewardManager.ShowStageDiceResultPopup(
            """[{"STATUS":"READY","REWARD_TYPE":"GLD","REWARD_VALUE":5,"NO":-1,"DICE_KEY":"21"},{"STATUS":"READY","REWARD_TYPE":"GLD","REWARD_VALUE":6,"NO":-1,"DICE_KEY":"22"}]""",
            () => done++);
        Step(5);
        DiceRewardManager.diceResult(Result("21", winner: 2));
        Assert.False(World.Find(Popup + "Next").Alive());
        World.Find("AncientDungeonDicePopup")!.GetComponent<DiceResultPopupController>()!.OnBackButton();
        Step(10);
        Assert.Equal("[입찰]/[포기]를 선택하지 않은 아이템이 존재합니다.", Read("NormalAlertPopup/Body/Message"));
        Click("NormalAlertPopup/Body/Window/Ok");
        Pass(50);   // The popup must not wait forever for the second item's result, which never arrives.
        Assert.True(World.Find(Popup + "Next").Alive());
        MainDataManager.ReceivedPushMessage(new() { Type = "DICE_REWARD", StringValue = "22", Msg = "GLD", IntValue = 6 });
        Assert.False(World.Find(Popup + "Next").Alive());
        DiceRewardManager.diceResult(Result("22", winner: 2));
        Click(Popup + "Next");
        Assert.Equal(1, done);
    }

    // The server's countdown has begun with the message that offers them.
    [Fact]
    public void Dice_that_have_waited_until_the_player_has_written_leave_less_time()
    {
        var field = new SceneObject("Message").AddComponent<InputField>();
        (field.isSelected, field.value) = (true, "잘했어요");
        MainDataManager.ReceivedPushMessage(new()
        {
            Type = "STAGE_DICE_RESULT", Msg = "7",
            StringValue2 = """[{"STATUS":"READY","REWARD_TYPE":"GLD","REWARD_VALUE":5,"NO":-1,"DICE_KEY":"31"}]""",
        });
        Pass(8);
        field.value = "";
        Pass(1);
        Server.Answer("match.get_result");
        Step(2);
        var left = World.Find("AncientDungeonDicePopup")!.GetComponentBelow<DiceRewardController>()!.LeftTimeLabel!.text;
        Assert.InRange(int.Parse(left), 20, 22);
    }
}
