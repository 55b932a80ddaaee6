namespace Larkfield;

/// <summary>An item that the party rolls dice for. Shows the countdown, the player's choice and the winner.</summary>
public class DiceRewardController : Component
{
    public enum TIME_OUT_EVENT { DO, GIVEUP }

    /// <summary>What happens when the player doesn't decide in time: `DO` rolls the dice for him, `GIVEUP` passes on
    /// the item.</summary>
    public TIME_OUT_EVENT time_out_event = TIME_OUT_EVENT.GIVEUP;

    /// <summary>How long the player can decide whether to roll the dice, and how long the result stays visible, in
    /// seconds.</summary>
    public int MaxLeftTime = 30, ResultDPTime = 3;
    public Label? LeftTimeLabel;
    public ProgressBar? LeftTimeSlider;
    public bool destroyOnDone;

    int left_time = 30;

    // The part of the current second that has passed.
    float t;

    // Whether the dice popup is finished, because the player has made a choice or the time has run out.
    bool diced;

    rk.DiceRewardToast? Dice => this.Bound<rk.DiceRewardToast>();

    protected override void OnEnabled()
    {
        left_time = MaxLeftTime;
        ShowTime();
    }

    /// <summary>Begins the countdown anew, and lets the player choose again.</summary>
    internal void Begin()
    {
        (diced, left_time, t) = (false, MaxLeftTime, 0);
        ShowTime();
        GetComponentAbove<DiceResultPopupController>().OrNull()?.WaitAgain();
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

    /// <summary>Shortens the countdown by some seconds, but leaves at least one.</summary>
    internal void Shorten(double seconds)
    {
        left_time = Math.Max(1, left_time - (int)seconds);
        ShowTime();
    }

    void ShowTime()
    {
        if (t == 0)
            LeftTimeLabel.OrNull()?.text = left_time > 0 ? $"{left_time}" : "";
        LeftTimeSlider.OrNull()?.value = left_time > 0 ? (left_time - t) / MaxLeftTime : 0;
    }

    // Ends the countdown, because the player has decided whether to roll the dice or the time is up. Returns false if
    // it had already ended.
    bool Answer()
    {
        if (diced)
            return false;
        diced = true;
        (left_time, t) = (0, 0);
        ShowTime();
        return true;
    }

    // The server has refused the answer, because its disk may be full. The buttons are still there, so they must work: the next
    // click counts, or shows again why not.
    void AllowAnswer() => diced = false;

    public void DoDice()
    {
        if (Answer() && Dice is { } dice)
            DiceRewardManager.doDice(dice.DICE_KEY, no => TakeAnswer(dice, "DICED", no), AllowAnswer);
    }

    /// <summary>Called by the button with which the player declines to roll the dice for the item.</summary>
    public void GiveUpDice2()
    {
        if (Answer() && Dice is { } dice)
            DiceRewardManager.giveUp(dice.DICE_KEY, () => TakeAnswer(dice, "GIVEUP", dice.NO), AllowAnswer);
    }

    /// <summary>Gives up the roll. The slot doesn't change until the result arrives.</summary>
    public void GiveUpDice(Action? cb)
    {
        if (Answer() && Dice is { } dice)
            DiceRewardManager.giveUp(dice.DICE_KEY, cb, AllowAnswer);
    }

    // Shows whether the player has rolled the dice or given up, unless the final result has already arrived.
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

    // The other items keep their places, because the player may be about to click on one of them.
    protected override void OnDestroyed() => DiceRewardManager.DiceDone();

    /// <summary>Does nothing, but layouts can call it.</summary>
    public void CheckOwnItem() { }
}
