namespace Larkfield;

// Requests to join an advertised party, the leader's actions, and following a member.
public partial class PartyDataManager
{
    /// <summary>Joins an advertised party. `partyId_stageIdx` is the link from the advertisement and starts with the
    /// party's id.</summary>
    public void joinPartyByAds(string? partyId_stageIdx, string? partyId)
    {
        if (request.Exists(sent => sent.TARGET_PARTY_ID == partyId))
            return;
        request.Add(new() { TARGET_PARTY_ID = partyId, UPDATED_AT = TimerUtil.getServerDateTime() });
        RC.party.join_party_by_ads(Server, partyId_stageIdx, OnReply<RC.party.join_party_by_ads_res>(reply =>
        {
            if (reply.result)
                rejected.RemoveAll(sent => sent.TARGET_PARTY_ID == partyId);
            var text = !reply.result ? "파티에 참여할 수 없습니다."
                : reply.is_auto ? "파티에 가입되었습니다." : "파티장에게 파티를 신청하였습니다.";
            PopupManager.ToastAlert(L.T(text), PartyToast, 2);
        }, failed: () => request.RemoveAll(sent => sent.TARGET_PARTY_ID == partyId)));
    }

    public void requestRejected(string? party_id)
    {
        if (request.Find(sent => sent.TARGET_PARTY_ID == party_id) is not { } sent)
            return;
        request.Remove(sent);
        sent.COUNT++;
        sent.UPDATED_AT = TimerUtil.getServerDateTime();
        rejected.Add(sent);
        PopupManager.ToastAlert(L.T("파티장이 거절 또는 응답할 수 없는 상황입니다."), PartyToast, 2);
        onRequestRefused.Raise();
    }

    public void GetJoinRequest(string? party_id, long from_user_seq, int heroIdx, int level, string? user_name, int battlePower)
    {
        if (MainDataProvider.getHeroProvider()?.getInfo(heroIdx) is not { HERO_IDX: not 0 } hero)
        {
            Log.Error("No Hero Info");
            return;
        }
        Ask("파티 가입 신청", string.Format(L.T("<{0}>님이 파티에 가입 신청을 하였습니다."), user_name),
            Describe(hero, level, battlePower), () =>
            {
                if (CURRENT_PARTY is { } party)
                    enlistUserinParty(party.PARTY_ID, from_user_seq, null);
            }, _ => rejectRequest(party_id, from_user_seq));
    }

    public void enlistUserinParty(string? party_id, long user_seq, Action? cb)
        => RC.party.enlist_user_in_party(Server, party_id, user_seq, OnReply<RC.party.enlist_user_in_party_res>(reply =>
        {
            if (reply.result)
                cb?.Invoke();
            else
                PopupManager.ToastAlert(L.T("파티에 참여할 수 없습니다."), PartyToast, 2);
        }));

    public void rejectRequest(string? party_id, long user_seq)
        => RC.party.reject_request(Server, party_id, user_seq, OnReply<RC.party.reject_request_res>(_ => { }));

    /// <summary>Removes a member from the party. The server confirms the change with a push.</summary>
    public void KickUser(long user_seq)
        => RC.party.kick_user(Server, user_seq, OnCoveredReply<RC.party.kick_user_res>(_ => { }));

    public void changeManager(long user_seq)
        => RC.party.change_manager(Server, user_seq, OnCoveredReply<RC.party.change_manager_res>(_ => { }));

    public void ChangeJoinStatus(Action? cb)
        => RC.party.change_auto_join(Server, OnReply<RC.party.change_auto_join_res>(_ =>
        {
            if (CURRENT_PARTY is { } party)
                party.AUTO_JOIN = !party.AUTO_JOIN;
            cb?.Invoke();
            onPartyUpdated.Raise();
        }));

    /// <summary>Makes the hero walk to a party member, even in another stage.</summary>
    public void followUser(long user_seq, bool is_reached, Action? cb)
        => RC.party.follow_user(Server, user_seq, OnReply<RC.party.follow_user_res>(reply =>
        {
            Log.Info($"res : {reply.result} diff : {reply.diffCh} st : {reply.stageIdx}");
            if (reply.result)
            {
                cb?.Invoke();
                GoOn(user_seq, reply.stageIdx, is_reached);
            }
            else if (reply.diffCh)
            {
                PopupManager.showConfirmPopup(L.T("알림"),
                    L.T("파티원이 다른 채널에 있습니다.\n해당 채널로 이동하고 다시 추적하시겠습니까?"),
                    () => Follow(user_seq, reply.stageIdx, reply.chNum), StopWalking);
            }
            else
            {
                StopWalking();
                if (MainDataProvider.getDisplayConditionProvider()?.CheckStage(reply.stageIdx, false) != false)
                    PopupManager.ToastAlert(RkErrors.ErrString[RkErrors.ERR_CODE_PARTY_FOLLOW_UNFOLLOWABLE_STAGE], PartyToast, 2);
            }
        }));

    void GoOn(long user_seq, int stageIdx, bool is_reached)
    {
        if (!is_reached)
            Follow(user_seq, stageIdx, 0);
        else if (stageIdx == MainDataManager.areaNpcMgr?.CURRENT_STAGE?.STAGE_IDX)
            Log.Info("제대로 도착함 lolol");
        else
            PopupManager.showConfirmPopup(L.T("알림"), L.T("파티원이 다른 지역으로 이동하였습니다.\n다시 추적하시겠습니까?"),
                () => Follow(user_seq, stageIdx, 0), StopWalking);
    }

    // Follows a member, first into his channel unless it is 0.
    void Follow(long user_seq, int stageIdx, int channel)
    {
        MainDataManager.questMgr?.CancelQuest(setAuto: false);   // It would lead the hero away in the next field.
        // The stage can't be reached on foot, for example from the lobby. The server then chooses the channel, too.
        if (!TraceUtil.IsTracable(stageIdx, no_toast: true))
        {
            MainDataManager.userInfoMgr?.FollowEnter(user_seq);
            return;
        }
        if (channel != 0)
            MainDataManager.userInfoMgr?.ChangeChannel(channel, Walk);
        else
            Walk();

        void Walk() => TraceUtil.BeginTracePlayer(stageIdx, user_seq, channel, reached =>
        {
            if (!reached)
                return;
            Log.Info("stage 확인합시다");
            followUser(user_seq, true, null);
        });
    }

    static void StopWalking() => KBattleScript.s_instance.OrNull()?.Send(new vq.CMsgStopTrackTo());
}
