namespace Larkfield;

/// <summary>An item that the party rolls for: its countdown, the player's answer, and who has won it.</summary>
public class DiceRewardController : Component
{
    public enum TIME_OUT_EVENT { DO, GIVEUP }

    /// <summary>The action when the player doesn't answer in time.</summary>
    public TIME_OUT_EVENT time_out_event = TIME_OUT_EVENT.GIVEUP;

    /// <summary>Seconds that the player has to answer, and seconds for which the result stays.</summary>
    public int MaxLeftTime = 30, ResultDPTime = 3;
    public Label? LeftTimeLabel;
    public ProgressBar? LeftTimeSlider;
    public bool destroyOnDone;

    int left_time = 30;

    // Seconds since the countdown last went on by one.
    float t;

    // Whether the player has answered, or the time is over.
    bool diced;

    rk.DiceRewardToast? Dice => this.Bound<rk.DiceRewardToast>();

    protected override void OnEnabled()
    {
        left_time = MaxLeftTime;
        ShowTime();
    }

    protected override void OnStarted()
    {
        if (Dice is { } dice && dice.STATUS != "DONE")
            DiceRewardManager.addDiceSlot(dice.DICE_KEY, Object);
    }

    protected override void OnUpdate()
    {
        t += Clock.GameDelta;
        if (left_time < 1)
            return;
        if (t > 1)
            (left_time, t) = (left_time - 1, 0);
        ShowTime();
        if (left_time > 0)
            return;
        if (time_out_event == TIME_OUT_EVENT.DO)
            DoDice();
        else
            GiveUpDice(null);
    }

    void ShowTime()
    {
        if (t == 0)
            LeftTimeLabel.OrNull()?.text = left_time > 0 ? $"{left_time}" : "";
        LeftTimeSlider.OrNull()?.value = left_time > 0 ? (left_time - t) / MaxLeftTime : 0;
    }

    // Notes the answer. Returns false when there was one before.
    bool Answer()
    {
        if (diced)
            return false;
        diced = true;
        (left_time, t) = (0, 0);
        ShowTime();
        return true;
    }

    public void DoDice()
    {
        if (Answer() && Dice is { } dice)
            DiceRewardManager.doDice(dice.DICE_KEY, no => TakeAnswer(dice, "DICED", no));
    }

    /// <summary>Called by the button that gives up the roll.</summary>
    public void GiveUpDice2()
    {
        if (Answer() && Dice is { } dice)
            DiceRewardManager.giveUp(dice.DICE_KEY, () => TakeAnswer(dice, "GIVEUP", dice.NO));
    }

    /// <summary>Ends the time for an answer: the slot waits for the result as it is.</summary>
    public void GiveUpDice(Action? cb)
    {
        if (Answer() && Dice is { } dice)
            DiceRewardManager.giveUp(dice.DICE_KEY, cb);
    }

    // Shows the player's answer, unless the result has come first.
    void TakeAnswer(rk.DiceRewardToast dice, string status, int no)
    {
        if (dice.STATUS != "READY")
            return;
        (dice.STATUS, dice.NO) = (status, no);
        Redraw();
    }

    void Redraw()
    {
        if (this.Alive())
            GetComponent<DataMapper>().OrNull()?.reloadData();
    }

    public void OnDiceResult(int maxDice, string? userName, long userSeq, long itemSeq, bool disassembled)
    {
        Answer();
        if (Dice is { } dice)
            DiceRewardManager.Apply(dice, maxDice, userName, userSeq, itemSeq, disassembled);
        Redraw();
        GetComponentAbove<DiceResultPopupController>().OrNull()?.DiceDone();
        Finish();
    }

    public void Finish()
    {
        if (!destroyOnDone)
            return;
        if (ResultDPTime > 0)
            VLUtil.Invoke2(this, Object.Destroy, ResultDPTime, "");
        else
            Object.Destroy();
    }

    protected override void OnDestroyed()
    {
        DiceRewardManager.DiceDone();
        DiceRewardManager.LayOut();
    }

    /// <summary>Does nothing yet; layouts call it.</summary>
    public void CheckOwnItem() { }
}
