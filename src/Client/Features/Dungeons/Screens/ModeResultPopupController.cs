namespace Larkfield;

/// <summary>Handles the buttons of the popup that shows the result of a game mode, such as a dungeon.</summary>
public class ModeResultPopupController : Component
{
    bool isDoing;

    // Opens this popup again when the player returns from the store, where he bought the currency for another visit to
    // the game mode.
    Action? afterCharge;

    public void SetAfterCharge(Action f) => afterCharge = f;

    // The back key leaves, too, but not while the party still rolls dice for the loot.
    protected override void OnEnabled() => GetComponent<PopupConfirmHandler>().OrNull()?.onBack = () =>
    {
        if (!DiceRewardManager.HasOffers)
            Exit();
    };

    /// <summary>Leaves the finished game mode, such as a raid, and returns to the screen from which the player entered
    /// it.</summary>
    public void Exit()
    {
        if (isDoing)
            return;
        LoadingController.AddLoadingDoneEvent(() => MainDataManager.voiceTalkMgr?.LeaveTalkRoomInstant(VoiceTalkType.Mode));
        KBattleScript.InitHoldLoading();
        isDoing = true;
        MainDataManager.matchMgr?.ReturnModeLoadUI();
        MainDataManager.userInfoMgr?.EnterLobby(null);
        // If this popup still exists after 5 seconds, the server has refused to let the player leave. Let him try
        // again.
        VLUtil.Invoke2(this, () => isDoing = false, 5, "");
    }

    public void ShowStatistics() => ShowStatisticsPopup(isFirst: true, duplication: true);

    internal static void ShowStatisticsPopup(bool isFirst, bool duplication)
        => PopupManager.showPopup("RaidStatisticsPopup", isFirst, duplication).OrNull()
            ?.GetComponent<PopupConfirmHandler>().OrNull()?.setOKNoClose(static () => PopupManager.close());

    public void Retry()
    {
        KBattleScript.InitHoldLoading();
        MainDataManager.unitMgr?.RetryContents(afterCharge);
    }
}
