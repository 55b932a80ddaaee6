namespace Larkfield;

/// <summary>A line in the list of sources of an item. A click takes the player there.</summary>
public class ListSourceController : Component
{
    static AreaNpcDataManager Areas => MainDataManager.getAreaNpcDataManager()!;

    public void PressSource()
    {
        if (ItemDialogs.RefuseInBulkSale("이동 불가", "일괄 판매 중에는 획득처로 이동할 수 없습니다.")
            || this.Bound<rk.ListSource>() is not { SEQ: not 0 } source)
            return;
        var popup = GetComponentAbove<PopupConfig>();
        if (!Follow(source) || !popup.Alive())
            return;
        if (source.SYSTEM_TYPE == "FIELD_BOSS")
            // Close only this popup, because the dialog that asks whether to go to the field boss must stay open.
            PopupManager.close(popup.Object);
        else
            PopupManager.close(isAll: true);
    }

    // Takes the player to a place or screen where the item can be obtained. Returns whether to close the popup that
    // lists these places. That would also close the message that tells why he can't go.
    bool Follow(rk.ListSource source)
    {
        var type = source.SYSTEM_TYPE ?? "";
        if (type == "FIELD_NORMAL")
            return enterStage(source);
        if (type == "FIELD_BOSS")
            traceBoss(source);
        else if (type is not ("KINGS_DUNGEON" or "XMAS") && !type.Contains("UI_"))
            Log.Error($"SYSTEM_TYPE ERR - {type}");
        else if (!string.IsNullOrEmpty(source.DISPLAY_CONDITION_KEY) && ItemDialogs.RefuseIfLocked(source.DISPLAY_CONDITION_KEY))
            return false;
        else if (type == "KINGS_DUNGEON")
            PopupManager.ToastAlert(L.T(IsInGuild ? "길드 마을에서 고대왕의 던전 관리인을 통해 입장할 수 있습니다." : "길드에 가입해야 입장할 수 있습니다."));
        else
            return type == "XMAS" && MainDataProvider.getNpcProvider()?.getInfo(source.SYSTEM_KEY) is { } npc
                ? NpcVisit.BeginAtNearestPlace(npc)
                : OpenScreen(source);
        return true;
    }

    static bool IsInGuild => Session.vsession?.userInfo?.GUILD_SEQ > 0;

    /// <summary>Sends the hero to the monsters of a stage that drop the item. Returns false if he can't go there
    /// now.</summary>
    public bool enterStage(rk.ListSource ls)
    {
        if (ls.STAGE is not { STAGE_IDX: not 0 } stage)
            Log.Error("No Stage Error");
        else if (ls.MONSTER_LIST is not { Count: > 0 } monsters)
            Log.Error("No Monster List");
        else if (MainDataProvider.getDisplayConditionProvider()?.CheckStage(stage.STAGE_IDX, false) != false
            && Areas.CheckAvailFieldForTeleport())
        {
            Hunt(stage.STAGE_IDX, PreyFor(ListedItem(), monsters));
            return true;
        }
        return false;
    }

    // Returns the ordinary monsters that drop the item. If none does, as for gear that drops in the form for another hero,
    // returns all of them.
    static List<rk.StageMonster> PreyFor(rk.Item? item, List<rk.StageMonster> monsters)
    {
        var ordinary = monsters.FindAll(spawn => spawn.MONSTER is { IS_BOSS: false, IS_NAMED: false });
        var droppers = ordinary.FindAll(spawn => MainDataProvider.getDropRewardProvider()
            ?.getDropRewardListByDropRewardIdx(spawn.DROP_REWARD_IDX)
            ?.Exists(drop => drop.REWARD_TYPE == "ITEM" && drop.REWARD_VALUE == item?.ITEM_IDX) == true);
        return droppers.Count > 0 ? droppers : ordinary;
    }

    public void traceBoss(rk.ListSource ls)
    {
        if (ls.FIELD_BOSS is not { } boss)
            return;
        PopupManager.showConfirmPopup("추적", $"해당 몬스터를 추적하시겠습니까?\nLv.{boss.MONSTER?.LEVEL} {boss.MONSTER?.MOB_NAME}", () =>
        {
            if (!Areas.CheckAvailFieldForTeleport())
                return;
            if (ls.STAGE is not { STAGE_IDX: not 0 } stage)
                Log.Error("No Stage Error");
            else
                Areas.Check(stage, "MAP", stage.STAGE_IDX, () =>
                {
                    UIOnOffManager.SetByTag("SET_NORMAL", true);
                    Hunt(stage.STAGE_IDX, [boss]);
                });
        });
    }

    static void Hunt(int stageIdx, List<rk.StageMonster> monsters)
    {
        PopupManager.close(isAll: true);
        MainSceneItem.UnloadAllUI(true, true);
        TraceUtil.TravelTo(stageIdx, () =>
        {
            TraceUtil.BeginTraceMob(stageIdx, [.. monsters.Select(monster => monster.MOB_IDX)], false, false, true);
            monsters.ForEach(Areas.TellIfAway);
        });
    }

    bool OpenScreen(rk.ListSource source)
    {
        if (source.SCENE_NAME is not { Length: > 0 } scene)
        {
            Log.Error("no scene name");
            return false;
        }
        var (type, layer) = (source.SYSTEM_TYPE!, GetComponentAbove<ItemDetailInfoController2>());
        var hasTabs = !string.IsNullOrEmpty(source.TAB_GROUP) && !string.IsNullOrEmpty(source.TAB_NAME);
        if (type.Contains("TRADE"))
            MainDataManager.itemMgr!.setTradeSearchItem(layer.Alive() ? layer.getItem().ITEM : ListedItem());
        if (scene == MainSceneItem.peek_scene())
        {
            if (hasTabs && scene == "UI_Hero_Equip")
                SwitchTabs(source, layer);
            else
            {
                SmeltPopupController.instance.OrNull()?.CloseAll();   // closes the item's card, which would cover the tab
                foreach (var (group, tab) in TabsOf(source))
                    VLTabManager.changeTabMenu(group, tab);
                // The market's search page searches by itself when it opens, but not if it was open before.
                World.FindComponents<TradeListController>().ForEach(list => list.SearchWantedItem());
            }
        }
        else if (hasTabs && ((string[])["DUNGEON", "RAID", "INFINITE", "ANCIENT"]).Any(type.Contains)
            && !type.Contains("UI_GUILD"))
            Areas.MoveUI(source.STAGE);
        else
        {
            var tabs = !type.Contains("UI_GUILD") ? source
                : MainDataProvider.getListSourceProvider()?.getInfoBySystemType($"{type}_{(IsInGuild ? "Y" : "N")}")
                    .FirstOrDefault();
            foreach (var (group, tab) in TabsOf(tabs))
                VLTabManager.setTabMenu(group, tab);
            MainSceneItem.OpenOnTop(scene);
        }
        return true;
    }

    // Returns the item whose sources are listed. It is bound to one of the objects above the list.
    rk.Item? ListedItem()
    {
        for (var above = Object.Parent; above.Alive(); above = above.Parent)
            if (above.GetComponent<DataMapper>() is { } shown
                && (shown.getData<rk.UserItem>()?.ITEM ?? shown.getData<rk.Item>()) is { ITEM_IDX: not 0 } item)
                return item;
        return null;
    }

    static void SwitchTabs(rk.ListSource source, ItemDetailInfoController2? layer)
    {
        layer.OrNull()?.SetPopupActivation(HeroEquipController.ItemLayer, false);
        var managers = World.Find("UI Root (HeroEquip)").OrNull()?.GetComponentsBelow<VLTabManager>(includeInactive: true) ?? [];
        foreach (var (group, tab) in TabsOf(source))
            managers.FindAll(manager => manager.tabGroup == group).ForEach(manager => manager.setTab2(tab));
    }

    static IEnumerable<(string Group, string Tab)> TabsOf(rk.ListSource? source)
        => (source?.TAB_GROUP ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries).Zip((source?.TAB_NAME ?? "").Split(','));
}
