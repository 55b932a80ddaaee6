using RC;

namespace Larkfield;

// Switches to another hero. Much of the player's data depends on the hero and is loaded again.
public partial class UnitDataManager
{
    const int NOT_FAR_ENOUGH = 7013;

    readonly Dictionary<int, bool> currentFieldAvailDic = [];
    readonly Dictionary<int, int> recentStageIdxDic = [];

    static rk.Stage? Here => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;

    public void setLeaderUnit(rk.UnitInfo h, bool is_force_update, bool isCurrentFieldHeroChange)
    {
        if (!is_force_update && MAIN_UNIT?.UNIT_SEQ == h.UNIT_SEQ)
        {
            Log.Info("Already Leader");
            return;
        }
        var isOtherLevel = MAIN_UNIT?.LEVEL != h.LEVEL;
        var uncover = Cover();
        unit.set_leader_unit(Server, h.UNIT_SEQ, isCurrentFieldHeroChange, false, (reply, error) =>
        {
            if (MainDataManager.instance.OrNull() is not { } hub)
                return;
            if (error == null && reply.ret && Guard.Run(() => Change(isOtherLevel, isCurrentFieldHeroChange, uncover)))
                return;
            uncover();
            if (error?.ErrorCode == NOT_FAR_ENOUGH && Here is not { FIELD_TYPE: "MMO", DEFAULT_CHANNEL_COUNT: 0 })
                TellNotFarEnough(h);
            else
                hub.IsError(error);
        });
    }

    // Tells the player that the hero's quests don't allow him to enter the current stage yet.
    static void TellNotFarEnough(rk.UnitInfo h)
    {
        var (hero, stage) = (MainDataProvider.getHeroProvider()?.getInfo(h.HERO_IDX)?.HERO_NAME_S, Here?.STAGE_NAME);
        PopupManager.ToastAlert(rk.Texts.Fill("[{0}]은 퀘스트 진행도가 부족하여 [{1}]을 진행할 수 없습니다.", hero, stage),
            "ToastAlertPopup", 2);
    }

    void Change(bool isOtherLevel, bool isCurrentFieldHeroChange, Action uncover)
    {
        REBIRTH_DEBUFF_UNTIL = 0;
        IS_REBIRTH_DEBUFF = false;
        MainDataManager.userInfoMgr!.InitLastBg();
        MainDataManager.itemMgr!.ResetBestEquip();
        dicEquipSetStat.Clear();
        updateUnitList(() =>
        {
            NPCFactory.UpdateNpc();
            if (isOtherLevel)
                onUnitLVUpdate.Raise();
            onLeaderChanged.Raise();
            loadSkillLevel(null);
            ForgetSkillChoices();
            MainDataManager.questMgr!.ReleaseQuestAll();
            PopupManager.clearTutorial();
            uncover();
            if (isCurrentFieldHeroChange)
                // The hero stays in this field, so `EnterFirst` won't call `LoadAgain`.
                LoadAgain();
            MainDataManager.userInfoMgr.EnterFirst(isCurrentFieldHeroChange, LoadAgain, false);
            MainDataManager.instance!.SetAudioVolume();
        }, uncover);
    }

    void LoadAgain()
    {
        var (quests, sets) = (MainDataManager.questMgr!, MainDataManager.collectMgr!);
        quests.loadUserQuest(()
            => MainDataManager.itemMgr!.loadItemListWithOpt(()
            => sets.loadUserCollectionSummary(()
            => sets.loadUserCollection(()
            =>
            {
                sets.InitDoneCollectList(false, null);
                MainDataManager.userInfoMgr!.LoadAllUserNpc(()
                    => loadUnitAwStoneStatList(()
                    => loadUnitUniqPassive(() =>
                    {
                        if (MAIN_UNIT is not { } main)
                            return;
                        // Discard the hero's cached stats: they may have been computed before the items were loaded.
                        ClearEquipSetStat();
                        GetEquipSetStat(main.EQUIP_SETTING_IDX);
                        quests.UserAchiveRewardListReset();
                    })));
            }, true), true), true, true), is_first_request: true, update_npc: true);
    }

    /// <summary>Sets the hero with whom a new player starts the game. Calls `cb` on success and `failed`
    /// otherwise.</summary>
    public void setFirstLeaderUnit(rk.UnitInfo h, Action? cb, Action? failed = null)
        => unit.set_leader_unit(Server, h.UNIT_SEQ, false, true,
            OnReply<unit.set_leader_unit_res>(reply => (reply.ret ? cb : failed)?.Invoke(), failed));

    // --- Each hero's last stage, and whether it may enter the current field

    public void loadAllHeroRecentStagesAndChangeAvailable(Action? cb)
        => unit.get_all_hero_recent_stages_and_change_available(Server,
            OnReply<unit.get_all_hero_recent_stages_and_change_available_res>(reply =>
        {
            var heroes = reply.hero_idx ?? [];
            for (var i = 0; i < heroes.Length; i++)
            {
                currentFieldAvailDic[heroes[i]] = reply.available?.ElementAtOrDefault(i) ?? false;
                recentStageIdxDic[heroes[i]] = reply.recent_stage_idx?.ElementAtOrDefault(i) ?? 0;
            }
            cb?.Invoke();
        }));

    public bool getChangeCurrentFieldAvailable(int hero_idx) => currentFieldAvailDic.GetValueOrDefault(hero_idx);
    public int getRecentStageIdx(int hero_idx) => recentStageIdxDic.GetValueOrDefault(hero_idx);
}
