namespace Larkfield;

/// <summary>The buttons shown after a tower floor: repeat it, play the next one, or leave.</summary>
public class TowerRewardSettingController : Component
{
    public SceneObject? rewardLayer, resultLayer;

    /// <summary>The button with which the player leaves the tower. Its action is set when the popup opens.</summary>
    public UIButtonHandler? exitButton;

    /// <summary>The colours for "EASY", "NORMAL" and "HARD".</summary>
    public ConditionColor[] ConditionColors = [];
    public Label? MaxResourceMsg;

    rk.Stage? curStage;
    rk.Challenge? infiniteTowerInfo;

    static UserInfoDataManager? User => MainDataManager.getUserInfoDataManager();

    public void ShowResult()
    {
        rewardLayer.OrNull()?.SetActive(false);
        SetMaxCostMsg();
        resultLayer.OrNull()?.SetActive(true);
    }

    public void ShowRewardEffect()
    {
        rewardLayer.OrNull()?.SetActive(true);
        resultLayer.OrNull()?.SetActive(false);
    }

    public void SetMaxCostMsg()
    {
        if (MaxResourceMsg.Alive())
            MaxResourceMsg.text = User?.getUserResourceMaxMsg() ?? "";
    }

    // Looks up the floor being played. Returns false if the player isn't in the tower.
    bool getCurrentInfiniteInfo()
    {
        curStage = MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
        infiniteTowerInfo = curStage == null ? null
            : MainDataProvider.getChallengeProvider()?.getInfoByStageIdx(curStage.STAGE_IDX);
        if (infiniteTowerInfo == null)
            Log.Error(curStage == null ? "Current Stage Error" : "Current Infinite Floor Error");
        return infiniteTowerInfo != null;
    }

    public void RetryInfinite()
    {
        if (!getCurrentInfiniteInfo())
            return;
        if (!HasTries(infiniteTowerInfo!))
        {
            PopupManager.showAlertPopup2(L.T("입장불가"), L.T(UsedUp));
            return;
        }
        User?.ClearEnterFieldStageIdx();
        User?.EnterChallenge(infiniteTowerInfo!, noCheck: true, null);
    }

    const string UsedUp = "일일 도전 가능 횟수를 모두 다 소진하였습니다.";

    static bool HasTries(rk.Challenge floor) => floor.DP_TRY_COUNT > 0 || floor.IS_FREE_PASS == "OK";

    public void GoNextFloor()
    {
        if (!getCurrentInfiniteInfo())
            return;
        if (MainDataProvider.getChallengeProvider()?.getInfiniteNextFloor(infiniteTowerInfo!.DP_ORDER) is not { } next)
            Log.Error("No Next Floor Error");
        else if (next.STAGE is not { } stage)
            Log.Error("No Next Stage Error");
        else if (!HasTries(next))
            PopupManager.showAlertPopup2(L.T("입장불가"), L.T(UsedUp));
        else
            Ask(next, stage);
    }

    void Ask(rk.Challenge next, rk.Stage stage)
    {
        var color = Array.FindLast(ConditionColors, entry => entry.Condition == next.CHALLENGE_DIFFICULTY_DP)?.Color;
        PopupManager.showConfirmPopup2(L.T("다음 층 도전"), rk.Texts.Fill("[00FF00FF]{0}[-] 에 도전하시겠습니까?", stage.STAGE_NAME),
            rk.Texts.Fill("권장 전투력 : {0:#,0}\n현재 전투력 : [{1}]{2:#,0}[-]\n획득 가능 보상 : {3}", stage.MOB_POWER,
                color is { } rgba ? Hex(rgba) : "FFFFFFFF", stage.DP_CURRENT_UNIT_BATTLE_POWER, stage.INFINITE_REWARD_DP),
            () =>
            {
                if (StoryGoesOnController.IsStoryElsewhere)
                    NextLead.StayInside();
                User?.EnterChallenge(next, noCheck: true, null);
            }, null, "NormalConfirmPopup3");
    }

    static string Hex(System.Numerics.Vector4 color)
        => string.Concat(new[] { color.X, color.Y, color.Z, color.W }.Select(part => $"{(int)MathF.Round(part * 255):X2}"));
}
