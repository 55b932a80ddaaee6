namespace Larkfield;

// Instant travel: for a price, the server moves the hero next to the goal.
public partial class TraceUtil
{
    /// <summary>Whether the server can warp the hero to the goal. It can't if the goal is only a position in the
    /// current stage.</summary>
    internal static bool HasWarpGoal
        => _npcIdx > 0 || _mobList.Count > 0 || _targetSeq > 0 || _stageIdx != KBattleScript.CurrentStageIdx;

    /// <summary>Handles the warp button: asks the player to confirm the price, then warps the hero to the
    /// goal.</summary>
    public void Warp()
    {
        if (MainDataProvider.getStageProvider()?.getInfo(_stageIdx) is not { STAGE_IDX: not 0 }
            || MainDataManager.getItemDataManager()?.GetWarpCost() is not { } cost)
            return;
        KBattleScript.SetHoldLoading(true);
        if (MainDataProvider.getUserResourceTypeProvider()?.isUserResource(cost.COST_TYPE) == true)
        {
            if (!CostUtil.checkCostAndGo(cost.COST_TYPE, cost.COST_VALUE))
            {
                MainSceneItem.AddOnHomeEvent(KBattleScript.InitHoldLoading);
                return;
            }
        }
        else if (MainDataProvider.getItemProvider()?.getInfoByItemType("TELEPORT") is not [_, ..])
        {
            ReleaseHold();
            return;
        }
        if (PopupManager.showPopup("CostPopup") is not { } popup)
        {
            ReleaseHold();
            return;
        }
        popup.GetComponent<DataMapper>()!.setData(cost);
        popup.GetComponent<CostPopupMsgController>()!.setPopupInfo(L.T("즉시 이동"), WarpNow, ReleaseHold);
        // Keeps the player from entering another field only while the popup is open, because another dialog may close
        // it before he answers.
        KBattleScript.HoldWhileOpen(popup);
    }

    static void ReleaseHold() => KBattleScript.SetHoldLoading(false);

    static void WarpNow()
    {
        StopTrace(init: false, ignoreOnCancel: true);
        MainDataManager.getUserInfoDataManager()?.WarpTo(_stageIdx, _npcIdx, _mobList.FirstOrDefault(), _targetSeq, Resume);
    }

    static void Resume()
    {
        var achievement = HuntedFor;
        if (_npcIdx > 0)
            BeginTraceNpc(_stageIdx, _npcIdx, _explicitCancel, _isWithFighting, false, _onReached);
        else if (_mobList.Count > 0)
        {
            BeginTraceMob(_stageIdx, _mobList, _explicitCancel, _isWithFighting, false);
            HuntedFor = achievement;
        }
        else if (_targetSeq > 0)
            BeginTracePlayer(_stageIdx, _targetSeq, 0, _onReached);
        else
            StopTrace(true, false);
    }
}
