namespace Larkfield;

/// <summary>A slot in the quest list. A click sends the hero to an NPC who offers repeatable quests.</summary>
public class QuestRepeatController : Component
{
    public SceneObject? SlotLayer, focusLayer;
    public Label? PurposeLabel;

    static QuestDataManager Quests => MainDataManager.getQuestDataManager()!;
    static QuestProvider Rows => MainDataProvider.getQuestProvider()!;
    static rk.Stage? CurrentStage => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
    static rk.UnitInfo? MainHero
        => MainDataManager.getUnitDataManager()?.getMainUnit() is { UNIT_SEQ: > 0 } hero ? hero : null;

    protected override void OnStarted()
    {
        SlotLayer.OrNull()?.SetActive(true);
        checkSlotLayer();
    }

    public void checkSlotLayer()
    {
        var tries = MainDataProvider.getTryCountProvider()?.getInfoByKey("REPEAT_QUEST");
        var used = MainDataManager.getTryCountDataManager()?.GetInfo(tries?.TRY_CNT_IDX ?? 0)?.CNT ?? 0;
        var isShown = CurrentStage?.STAGE_TYPE == "NORMAL"
            && MainDataProvider.getDisplayConditionProvider()?.getInfoTrue("REPEAT_QUEST", 0) is { IS_OPEN: true }
            && used < tries?.CNT && Quests.getRepeatQuestCount() < 1
            && MainHero is { } hero && Rows.getRepeatNpcList(hero.LEVEL).Exists(npc => Quests.isAvailNpc(npc, hero.LEVEL));
        if (SlotLayer is { } layer && layer.Alive() && layer.ActiveSelf != isShown)
        {
            layer.SetActive(isShown);
            Object.Parent.OrNull()?.GetComponent<NewQuestManager>().OrNull()?.TableReposition();
        }
        if (isShown && PurposeLabel.Alive())
            PurposeLabel.text = L.T("일일 수행 가능 횟수(_CNT_/_MAX_CNT_)")!.Replace("_MAX_CNT_", $"{tries!.CNT}").Replace("_CNT_", $"{used}");
    }

    public void ClickSlot()
    {
        if (focusLayer.Alive())
            TraceUtil.Toggle(focusLayer.ActiveSelf, doQuest, StopChaseNpc);
    }

    public void doQuest()
    {
        if (MainHero is not { } hero)
        {
            Log.Error("repeat quest / main unit is null");
            return;
        }
        var here = CurrentStage?.STAGE_IDX ?? 0;
        foreach (var npc in Rows.getRepeatNpcListInStage(here).Concat(Rows.getRepeatNpcList(hero.LEVEL)))
        {
            if (!Quests.isAvailNpc(npc, hero.LEVEL))
                continue;
            if (MainDataProvider.getNpcConditionProvider()?.getAvailNpcConditionList(npc) is not { Count: > 0 } places)
            {
                Log.Error($"Npc : {npc} / repeat quest null ");
                continue;
            }
            if (places.Select(place => MainDataProvider.getStageProvider()?.getInfo(place.STAGE_IDX))
                .FirstOrDefault(stage => stage?.STAGE_TYPE is "NORMAL" or "GUILD_TOWN") is not { } found)
                continue;
            if (found.STAGE_IDX == here)
                StartChaseNpc(here, npc);
            else
                ShowRecommendPopup(found, npc);
            return;
        }
    }

    void ShowRecommendPopup(rk.Stage stage, int npcIdx) => PopupManager.showConfirmPopup2(L.T("지역 퀘스트"),
        L.T("현재 지역에는 지역 퀘스트가 존재하지 않습니다.\n지역 퀘스트가 있는 지역으로 이동하시겠습니까?"),
        rk.Texts.Fill("추천 지역 : {0}", stage.STAGE_NAME),
        () => TraceUtil.TravelTo(stage.STAGE_IDX, () => StartChaseNpc(stage.STAGE_IDX, npcIdx)));

    void StartChaseNpc(int stageIdx, int npcIdx)
    {
        Quests.CancelQuest(false);
        SetFocus(true);
        TraceUtil.BeginTraceNpc(stageIdx, npcIdx, true, false, false, hasArrived =>
        {
            if (!hasArrived)
                return;
            if (MainDataProvider.getNpcProvider()?.getInfo(npcIdx) is { } npc)
                PopupManager.showNpcPopup(npc, true, 0);
            StopChaseNpc();   // Behind a portal, this slot is gone, because each field has a quest list of its own.
        });
    }

    public void StopChaseNpc()
    {
        if (focusLayer is not { } layer || !layer.Alive() || !layer.ActiveSelf)
            return;
        SetFocus(false);
        TraceUtil.StopTrace(true, false);
    }

    void SetFocus(bool flag) => focusLayer.OrNull()?.SetActive(flag);
}
