namespace Larkfield;

/// <summary>The buttons below a mode's result.</summary>
public class ModeResultPopupController : Component
{
    bool isDoing;

    // Opens the result again after the player has bought an entry and not used it.
    Action? afterCharge;

    public void SetAfterCharge(Action f) => afterCharge = f;

    /// <summary>Leaves the mode, and opens the screen from which the player entered it.</summary>
    public void Exit()
    {
        if (isDoing)
            return;
        LoadingController.AddLoadingDoneEvent(() => MainDataManager.voiceTalkMgr?.LeaveTalkRoomInstant(VoiceTalkType.Mode));
        KBattleScript.InitHoldLoading();
        isDoing = true;
        MainDataManager.matchMgr?.ReturnModeLoadUI();
        MainDataManager.userInfoMgr?.EnterLobby(null);
        // if this is still here after some seconds, the server has refused, and the player may try again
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
