namespace Larkfield;

// The instant move: for a price the server puts the hero beside the goal, and the trace goes on from there.
// The scene's deferred work is held while the player decides, and released on every way out.
public partial class TraceUtil
{
    /// <summary>Whether the server could put the hero there: it knows stages and who is in them, but no mere spots.</summary>
    internal static bool HasWarpGoal
        => _npcIdx > 0 || _mobList.Count > 0 || _targetSeq > 0 || _stageIdx != KBattleScript.CurrentStageIdx;

    /// <summary>Called by the warp button: pays the price and takes the hero to the stage.</summary>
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
        KBattleScript.HoldWhileOpen(popup);   // the rebirth dialog, for one, closes it without an answer
    }

    static void ReleaseHold() => KBattleScript.SetHoldLoading(false);

    static void WarpNow()
    {
        StopTrace(init: false, ignoreOnCancel: true);
        MainDataManager.getUserInfoDataManager()?.WarpTo(_stageIdx, _npcIdx, _mobList.FirstOrDefault(), _targetSeq, Resume);
    }

    static void Resume()
    {
        if (_npcIdx > 0)
            BeginTraceNpc(_stageIdx, _npcIdx, _explicitCancel, _isWithFighting, false, _onReached);
        else if (_mobList.Count > 0)
            BeginTraceMob(_stageIdx, _mobList, _explicitCancel, _isWithFighting, false);
        else if (_targetSeq > 0)
            BeginTracePlayer(_stageIdx, _targetSeq, 0, _onReached);
        else
            StopTrace(true, false);
    }
}
