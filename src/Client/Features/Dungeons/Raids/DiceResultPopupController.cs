using System.Collections;

namespace Larkfield;

/// <summary>Shows the rewards that the party rolls dice for at the end of a stage, and continues when all rolls are
/// decided.</summary>
public class DiceResultPopupController : Component
{
    // The longest wait for the results of the dice rolls, in seconds. By then the server has decided them all, but its
    // message may have been lost with the connection.
    const float LongestWait = 45;

    public GridMapper? gridMapper;
    public SceneObject? nextButton;

    // The number of rewards for which the players' dice rolls aren't decided yet.
    int diceLeft;
    Routine? waiting;
    Action? onDiceDone;

    List<DataMapper> Slots => gridMapper.OrNull()?.getDrawedDataMapperList() ?? [];

    public void SetOnAllDiceDone(Action onEnd) => onDiceDone = onEnd;

    public void SetDiceRewards(List<rk.DiceRewardToast> rewards)
    {
        WaitFor(gridMapper.Alive() ? rewards.Count(dice => dice.STATUS != "DONE") : 0);
        gridMapper.OrNull()?.setData(rewards, false);
    }

    /// <summary>Waits again for the results that are missing, because the server lets the players roll once more.</summary>
    internal void WaitAgain()
        => WaitFor(Slots.Count(slot => slot.Alive() && slot.getData<rk.DiceRewardToast>()?.STATUS != "DONE"));

    void WaitFor(int results)
    {
        diceLeft = results;
        nextButton.OrNull()?.SetActive(diceLeft == 0);
        waiting?.Stop();
        waiting = diceLeft > 0 ? MainDataManager.instance.OrNull()?.StartRoutine(GiveUpWaiting()) : null;
    }

    IEnumerator GiveUpWaiting()
    {
        yield return new WaitRealSeconds(LongestWait);
        if (this.Alive() && diceLeft > 0)
            ShowWayOn();
    }

    public void DiceDone()
    {
        if (--diceLeft <= 0)
            ShowWayOn();
    }

    void ShowWayOn()
    {
        diceLeft = 0;
        nextButton.OrNull()?.SetActive(true);
    }

    /// <summary>Calls the function that was set to run after the dice rolls. Calls it only once, even if the player
    /// taps twice.</summary>
    public void GoNext()
    {
        var next = onDiceDone;
        onDiceDone = null;
        next?.Invoke();
    }

    public void OnBackButton()
    {
        if (!gridMapper.Alive())
            return;
        if (PopupManager.LastPopup() is { } front && front != Object)
        {
            PopupManager.close();   // The back key closes the message that it has opened before.
            return;
        }
        if (diceLeft < 1)
        {
            GoNext();
            return;
        }
        var isUndecided = Slots.Exists(slot => slot.Alive() && slot.getData<rk.DiceRewardToast>()?.STATUS == "READY");
        PopupManager.showAlertPopup2(L.T("알림"), L.T(isUndecided
            ? "[입찰]/[포기]를 선택하지 않은 아이템이 존재합니다." : "파티원들의 결과를 기다리고 있습니다."));
    }
}

/// <summary>Lists the items that the player has won by dice.</summary>
public class DiceRewardLootController : Component
{
    public GridMapper? gridMapper;

    public void AddDiceReward() => gridMapper.OrNull()?.setData(MainDataManager.itemMgr?.GetDiceItemList(), true);
}
