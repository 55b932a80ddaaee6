namespace Larkfield;

// Opens the popup or screen that an NPC offers when the player talks to it.
public partial class PopupManager
{
    // The longest time in seconds for which a found match waits for a hero who is flying to another place.
    const int FlightHold = 60;

    /// <summary>Opens the NPC's popup. The greeting animation plays immediately; the popup waits until no screen is
    /// open and the field has loaded. `quest_idx` selects a dialogue. `casting_check` is ignored.</summary>
    public static void showNpcPopup(rk.Npc? npc, bool casting_check = true, int quest_idx = 0)
    {
        if (npc == null)
            return;
        NPCFactory.getNpcUnitObject(npc.NPC_IDX)?.mgo.Play("Greeting");
        if (npc.NPC_TYPE == "PORTAL")
            ZonePortal.RefreshCollider();
        if (NpcNaviController.getSelectedNpc()?.NPC_IDX == npc.NPC_IDX)
            NpcNaviController.StopNpcTracking();
        MainSceneItem.AddOnHomeEvent(() => KBattleScript.CheckHold(() => _showNpcPopup(npc, false, quest_idx)));
    }

    public static void _showNpcPopup(rk.Npc? npc, bool casting_check, int quest_idx)
    {
        if (npc == null || !NPCFactory.ServesPlayer(npc) || MainDataManager.questMgr is not { } quests)
            return;
        if (quests.getNpcDialogQuestList(npc) is [var first, ..] dialogues)
            quests.StartDialogueScene(dialogues.Find(quest => quest.QUEST_IDX == quest_idx) ?? first);
        else if (npc.NPC_TYPE == "NPC_PEGASUS")
        {
            // The server refuses a locked destination only at the end of the flight.
            if (MainDataProvider.getDisplayConditionProvider()?.CheckStage(npc.STAGE_IDX, noToast: false) != false)
                MainDataManager.matchMgr?.SetHoldReadyMatch(FlightHold, () => TakeOff(npc));
        }
        else if (npc.NPC_TYPE == "WARP_PORTAL")
            showConfirmPopup(L.T("차원 이동석"), "나가시겠습니까?", LeaveInstance);
        else if (npc.SKILL_CLASS == "PREFAB")
            showPopup(npc.PREFAB_NAME ?? "");
        else if (npc.SKILL_CLASS is { Length: > 0 } and not NPCManager.GuildTreeClass)
            OpenNpcScreen(npc, "UI_NPC_Function");
        else if (npc.NPC_TYPE == "NPC_REBIRTH")
            MainDataManager.unitMgr?.ShowRebirthDebuffPopup();
        else if (TutorialLayer is { Children.Count: > 0 })
            Log.Info("tutorial opened");
        else if (MainDataProvider.getCommunityProvider()?.getInfo(npc.NPC_IDX) != null
            || quests.getQuestListByNpc($"{npc.NPC_IDX}").Count > 0)
            OpenNpcScreen(npc, "UI_NPC2");
        else if (npc.SKILL_CLASS == NPCManager.GuildTreeClass && NPCManager.GuildTreeKeeper is { } keeper)
            // A tap on the guild's tree opens the screen of the NPC who takes care of it.
            OpenNpcScreen(keeper, "UI_NPC_Function");
        // When `CheckRepeatQuestAvail` returns false, it has already shown the player a message.
        else if (npc.NPC_TYPE == "QUEST_BOARD" && quests.CheckRepeatQuestAvail())
            ToastAlert(L.T("지금은 게시판이 비어 있습니다."));
    }

    static void TakeOff(rk.Npc npc)
        => KBattleScript.s_instance.OrNull()?.Send(new vq.CMsgFlyStart { PREFAB_NAME = npc.PREFAB_NAME });

    static void LeaveInstance()
    {
        MainDataManager.matchMgr?.ReturnModeLoadUI();
        MainDataManager.userInfoMgr?.EnterFirst(false, null, true);
    }

    static void OpenNpcScreen(rk.Npc npc, string scene)
    {
        if (isPopupOn())
            close(isAll: true);
        MainDataProvider.getNpcProvider()?.SELECTED_NPC = npc;
        // If the story waits for a gift to an NPC, open the tab for gifts ("LIKES"), even if this NPC also has quests.
        var isForGift = MainDataProvider.getCommunityProvider()?.getInfo(npc.NPC_IDX) != null
            && MainDataManager.questMgr?.DoesStoryWaitFor("GAVE_GIFTS") == true;
        var asks = !isForGift && MainDataManager.questMgr?.getQuestListByNpc($"{npc.NPC_IDX}").Count > 0;
        VLTabManager.setTabMenu("NPC", asks ? "QUESTS" : "LIKES");
        MainSceneItem.LoadScenes(scene, true, null, true);
    }
}
