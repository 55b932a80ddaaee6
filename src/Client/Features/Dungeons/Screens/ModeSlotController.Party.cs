using static Larkfield.RkErrors;

namespace Larkfield;

// Shows the reward for winning in a full party, and sends chat messages that invite players to join the party.
public partial class ModeSlotController
{
    static QuestDataManager? Goals => MainDataManager.getQuestDataManager();

    // Reloads the achievement for winning in a full party from the server when its reset time has passed.
    void checkFullPartyAchiv(rk.Mode m)
    {
        if (!m.HAVE_FULL_PARTY_REWARD || m.FULL_PARTY_ACHIEVEMENT is not { } record
            || TimerUtil.getLeftToResetTime(record.RESET_AT) >= TimeSpan.Zero)
            return;
        Goals?.loadUserAchievement(() => Refresh(record), true);
    }

    void Refresh(rk.UserAchievement record)
    {
        record.ACHIEVEMENT = null;
        if (this.Alive())
            dm.OrNull()?.reloadData();
    }

    public void GetFullPartyReward()
    {
        if (Current?.FULL_PARTY_ACHIEVEMENT is not { } record)
            return;
        // Copy the player's achievement for the popup, because claiming the reward moves the original to its next step.
        var taken = record.USER_ACHIEVE_CLONE;
        Goals?.ReceiveAchievement(record.ACHIEVEMENT_IDX, () =>
        {
            PopupManager.showPopup("AchieveReceivePopup").Bind(taken);
            Refresh(record);
        }, () => Goals?.loadUserAchievement(() => Refresh(record), true));
    }

    public void ShowFullPartyRewardPopup()
    {
        if (Current is { } shown)
            PopupManager.showPopup("FullPartyRewardPopup").Bind(shown);
    }

    // --- Party adverts in the chat

    public void AdvertiseIndividual()
    {
        const string Title = "개인 홍보";
        if (Current is not { MODE_TYPE.Length: > 0 } advertised)
            return;
        if (MainDataManager.getUserInfoDataManager()?.getUserInfo() is { REJECT_PARTY: "Y" })
            Toast("파티 거절 상태일 때에는 가입 신청을 할 수 없습니다.");
        else if (MainDataManager.getPartyDataManager()?.CURRENT_PARTY is { PARTY_ID.Length: > 0 })
            Refuse(Title, ERR_CODE_PARTY_HAVE);
        else
            Advertise(advertised, Title, "INDIVIDUAL", "ADS_IV", SettingProvider.GlobalSetting.CHAT_PERMISSION_DENIED_ADS_IV_SEC);
    }

    public void AdvertiseParty()
    {
        const string Title = "파티 홍보";
        if (Current is not { MODE_TYPE.Length: > 0 } advertised)
            return;
        if (MainDataManager.getPartyDataManager()?.CURRENT_PARTY is not { PARTY_ID.Length: > 0 } party)
            Refuse(Title, ERR_CODE_PARTY_NO_PARTY);
        else if (!party.IS_MANAGER)
            Refuse(Title, ERR_CODE_PARTY_NO_MANAGER);
        else
            Advertise(advertised, Title, "PARTY", "ADS_PT", SettingProvider.GlobalSetting.CHAT_PERMISSION_DENIED_ADS_PT_SEC);
    }

    static void Refuse(string title, int code) => PopupManager.showAlertPopup2(L.T(title), L.T(ErrString[code]));

    void Advertise(rk.Mode advertised, string title, string type, string key, int pause)
    {
        if ((MainDataManager.unitMgr?.MAIN_UNIT?.LEVEL ?? 0) < advertised.STAGE_REQ_LV)
        {
            Refuse(title, ERR_CODE_UNIT_LEVEL_NOT_SATISFIED);
            return;
        }
        var left = 0;
        if (MainDataManager.getChatDataManager()?.CheckAdsCountAdd(key + "_0", (int)Clock.RealTime, pause, out left) != true)
        {
            if (left >= 1)
                MainDataManager.Toast(rk.Texts.Fill("{0}초 후에 {1}를 이용할 수 있습니다.", left, title));
            return;
        }
        if (GetComponentAbove<PopupAnchorController>() is { } popup)
            MainDataManager.userInfoMgr?.SendAdvertiseChat(advertised.STAGE_INFO?.STAGE_IDX ?? 0, type, () =>
            {
                PopupManager.close(popup.OrNull()?.Object);
                // Tell the player that the party advert is in the chat, because the chat isn't visible on this screen.
                Toast("채팅에 올렸습니다. 답을 기다려 주세요.");
            });
        else
            Log.Error("No PopupAnchor");
    }
}
