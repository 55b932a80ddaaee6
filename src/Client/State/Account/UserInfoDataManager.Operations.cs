using System.Globalization;
using RC;

namespace Larkfield;

// The results of the last fight, and server calls for level rewards, the player's options and item exchanges in events.
public partial class UserInfoDataManager
{
    List<rk.UserDamageInfo>? lastStageDamageStat;
    List<rk.Reward>? last_reward;

    // --- Results of the last fight

    /// <summary>Shows the result of a stage. `stat` is a JSON list with each player's statistics.</summary>
    public void resultStage(int result, string? resultType, string? stat)
    {
        if (NowStage() is { } stage)
        {
            stage.SET_CLEAR_INFO = result;
            stage.CLEAR_TYPE = resultType ?? "";
        }
        setDamageStatistics(stat);
        MatchDataManager.ReturnToField();
        onStageDone.Raise();
    }

    public void setDamageStatistics(string? stat)
        => lastStageDamageStat = string.IsNullOrEmpty(stat) ? null : VLJson.ToObject<List<rk.UserDamageInfo>>(stat);
    public void setDamageStatistics(List<rk.UserDamageInfo>? list) => lastStageDamageStat = list;
    public List<rk.UserDamageInfo>? getDamageStatistics() => lastStageDamageStat;

    public List<rk.UserDamageInfo>? getDamageStatisticsByCamp(string? camp)
        => int.TryParse(camp, NumberStyles.Integer, CultureInfo.InvariantCulture, out var side)
            ? lastStageDamageStat?.FindAll(who => who.Camp == side) : null;

    public void setLastReward(List<rk.Reward>? r_list) => last_reward = r_list;

    /// <summary>Returns the rewards of the last fight and clears them, so that the popup shows them only
    /// once.</summary>
    public List<rk.Reward>? getLastReward()
    {
        var rewards = last_reward;
        last_reward = null;
        return rewards;
    }

    public void callAutoBattleEvent() => onAutoBattleChanged.Raise();

    // --- Levels and rewards

    public void AchieveLevelUp(Action? cb)
    {
        var close = PopupManager.CloserOfFront();
        user.user_achieve_level_up(Server, OnCoveredReply<user.user_achieve_level_up_res>(reply =>
        {
            if (!reply.result)
                return;
            MainDataManager.unitMgr!.SetBattlePower2(reply.newBattlePower);
            cb?.Invoke();
            close();
        }));
    }

    public void ReceiveVIPReward(int select_vip_lv, Action? cb) => user.receive_vip_reward(Server, select_vip_lv,
        OnCoveredReply<user.receive_vip_reward_res>(_ => loadUserResource(cb, checkMax: false, showLoading: true)));

    /// <summary>Whether the player has an uncollected reward for the current VIP level.</summary>
    public bool CheckVipReward() => getUserInfo() is { } info && getUserResource("VRL").ALL_AMT < info.VIP_LV;

    public void GetGuideKitReward(string guide_key, int try_cnt_idx, Action? cb)
        => user.get_guide_kit_reward(Server, guide_key,
            OnReply<user.get_guide_kit_reward_res>(
                _ => MainDataManager.tryCntMgr!.LoadTryCount(try_cnt_idx, false, cb, null)));

    // --- Options, party advertisements and events

    /// <summary>Toggles an option that is stored on the server: "REJECT_PARTY", "REJECT_GUILD" or
    /// "REJECT_WHISPER".</summary>
    public void setGameOption(string key, Action? cb)
        => user.set_game_option(Server, key, OnReply<user.set_game_option_res>(reply =>
    {
        Server.userInfo = reply.user_info;
        cb?.Invoke();
    }));

    /// <summary>Posts an advertisement in the chat. With the `ads_type` "INDIVIDUAL", the player looks for a party for
    /// this stage. With "PARTY", his party looks for members.</summary>
    public void SendAdvertiseChat(int stage_idx, string ads_type, Action? cb)
        => user.send_advertisement(Server, stage_idx, ads_type, OnReply<user.send_advertisement_res>(_ => cb?.Invoke()));

    /// <summary>Loads the items that can be exchanged in an event. "" means the general exchange.</summary>
    public void getUserChangeEvent(string? str, Action? cb)
    {
        void Take(rk.UserWorldSummary[]? summaries)
        {
            MainDataManager.itemMgr!.InitEventItemChangeInfo(summaries, str);
            cb?.Invoke();
        }
        if (str == "")
            user.get_user_change_event(Server, "ITEM_CHANGE", OnReply<user.get_user_change_event_res>(reply => Take(reply.ret)));
        else
            user.get_user_change_event_strvalue(Server, str,
                OnReply<user.get_user_change_event_strvalue_res>(reply => Take(reply.ret)));
    }

    public void ResultItemChangeEvent() => MainDataManager.itemMgr!.updateItemList(TellItemChange, true, true);

    static void TellItemChange()
    {
        MainDataManager.Fire("LOAD_ITEM_CHANGE_EVENT");
        MainDataManager.Fire("CHECK_NEW_EVENT2");
        MainDataManager.Fire("LOAD_ITEM_CHANGE_EVENT_XMAS");
    }

    /// <summary>Asks the server whether a feature is open. If so, runs `cb`; if not, shows the player the
    /// reason.</summary>
    public void CheckContentsBlock(string contentsName, Action? cb)
        => user.check_contents_block(Server, contentsName, OnCoveredReply<user.check_contents_block_res>(_ => cb?.Invoke()));

    /// <summary>Whether to show the information popup before a summon.</summary>
    public bool CheckOpenSummonInfo() => KeyValueStore.GetText("SummonInfoShow_pref_key") != "N";
}
