namespace Larkfield;

// Invitations to the party, and requests to join it.
public partial class PartyDataManager
{
    const string PartyToast = "ToastAlertPopup";
    const int SecondsToAnswer = 5;

    // Seconds after which a waiting question is no longer shown, because the server would refuse the answer.
    const int LongestWait = 14;

    public enum RefuseType { NORMAL = 0, NONRESPONSE = 1 }

    /// <summary>An invitation that the player has sent. `UPDATED_AT` is local time by the server's clock.</summary>
    public sealed class InviteStatus
    {
        public long TARGET_SEQ;
        public DateTime UPDATED_AT;
        public int COUNT;
    }

    /// <summary>A request of the player to join a party.</summary>
    public sealed class RequestStatus
    {
        public string? TARGET_PARTY_ID;
        public DateTime UPDATED_AT;
        public int COUNT;
    }

    readonly List<InviteStatus> inviting = [], refused = [], refused_nonresponse = [];
    readonly List<RequestStatus> request = [], rejected = [];
    readonly Queue<Action> questions = [];
    SceneObject? question;

    /// <summary>The open dialog with an invitation or a request to join, or null.</summary>
    internal SceneObject? Question => question.OrNull();

    public int getCountInviting()
    {
        updateInviting();
        return inviting.Count;
    }

    public void updateInviting()
    {
        inviting.RemoveAll(sent => IsOver(sent.UPDATED_AT, SettingProvider.GlobalSetting.PARTY_REQUEST_COOLTIME));
        refused.RemoveAll(sent => IsOver(sent.UPDATED_AT, SettingProvider.GlobalSetting.PARTY_REJECTED_COOLTIME));
        refused_nonresponse.RemoveAll(sent
            => IsOver(sent.UPDATED_AT, SettingProvider.GlobalSetting.PARTY_REJECTED_NONRESPONSE_COOLTIME));
    }

    public void updateRequesting()
    {
        request.RemoveAll(sent => IsOver(sent.UPDATED_AT, SettingProvider.GlobalSetting.PARTY_REQUEST_COOLTIME));
        rejected.RemoveAll(sent => IsOver(sent.UPDATED_AT, SettingProvider.GlobalSetting.PARTY_REJECTED_COOLTIME));
    }

    /// <summary>Returns "INVITE" if the player can be invited. Otherwise returns the reason why not: "INPARTY",
    /// "UNINVITABLE" (the party is full), "INVITING" (already invited) or "REFUSED".</summary>
    public string checkPartyStatus(long user_seq)
    {
        updateInviting();
        if (CURRENT_PARTY?.Has(user_seq) == true)
            return "INPARTY";
        if (CURRENT_PARTY?.PARTY_MEMBER_CNT >= MAX_PARTY_USER)
            return "UNINVITABLE";
        if (inviting.Exists(sent => sent.TARGET_SEQ == user_seq))
            return "INVITING";
        return refused.Concat(refused_nonresponse).Any(sent => sent.TARGET_SEQ == user_seq) ? "REFUSED" : "INVITE";
    }

    /// <summary>Returns "REQUEST" if the player can ask to join the party. Otherwise returns the reason why not:
    /// "INPARTY", "REQUESTING" or "REJECTED".</summary>
    public string checkPartyStatus(string? party_id)
    {
        updateRequesting();
        if (CURRENT_PARTY != null && CURRENT_PARTY.PARTY_ID == party_id)
            return "INPARTY";
        if (request.Exists(sent => sent.TARGET_PARTY_ID == party_id))
            return "REQUESTING";
        return rejected.Exists(sent => sent.TARGET_PARTY_ID == party_id) ? "REJECTED" : "REQUEST";
    }

    /// <summary>Returns players to invite, filtered by type (such as friends) and by part of the name.</summary>
    public List<rk.UserInfo>? getSearchFriendList(string? key, string? type)
    {
        var friends = MainDataManager.getFriendDataManager();
        var found = type?.ToUpperInvariant() switch
        {
            "FRIEND" => friends?.getFriendListByStatus("BOTH") is { Count: > 0 } list
                ? list.Select(friend => friend.USER_INFO).OfType<rk.UserInfo>().ToList() : null,
            "GUILD" => MainDataManager.getGuildDataManager()?.getMemberList() is { Count: > 0 } list
                ? list.Select(member => member.USER_INFO).OfType<rk.UserInfo>().Where(user => user.USER_SEQ != OwnSeq).ToList()
                : null,
            "SEARCH" => [.. friends?.getSearchFriendListOriginal() ?? []],
            _ => null,
        };
        return string.IsNullOrEmpty(key)
            ? found
            : found?.FindAll(user => user.USER_NAME?.Contains(key.Trim(), StringComparison.OrdinalIgnoreCase) == true);
    }

    public bool inviteUser(long to_user_seq)
    {
        if (WhyNotInvite(to_user_seq) is { } refusal)
        {
            PopupManager.ToastAlert(L.T(refusal), PartyToast, 2);
            return false;
        }
        RC.party.invite_user(Server, to_user_seq, OnCoveredReply<RC.party.invite_user_res>(_ =>
        {
            var again = Take(refused, to_user_seq) ?? Take(refused_nonresponse, to_user_seq) ?? new() { TARGET_SEQ = to_user_seq };
            again.UPDATED_AT = TimerUtil.getServerDateTime();
            inviting.Add(again);
            PopupManager.ToastAlert(L.T("대상에게 파티초대를 보냈습니다."), PartyToast, 2);
        }));
        return true;
    }

    public void requestRefused(long user_seq, bool response)
    {
        if (Take(inviting, user_seq) is not { } sent)
            return;
        sent.COUNT++;
        sent.UPDATED_AT = TimerUtil.getServerDateTime();
        (response ? refused : refused_nonresponse).Add(sent);
        PopupManager.ToastAlert(L.T("상대가 응답이 없거나, 거절하였습니다."), PartyToast, 2);
        onRequestRefused.Raise();
    }

    public void GetInvitedParty(string? party_id, long from_user_seq)
        => RC.party.get_invited_party_info(Server, party_id, from_user_seq, OnReply<RC.party.get_invited_party_info_res>(reply =>
        {
            var party = ReadParty(reply.result);
            if (party?.MEMBERS?.FirstOrDefault(member => member.LEADER_UNIT?.USER_SEQ == party.MANAGER)
                is not { LEADER_UNIT: { } leader })
            {
                Log.Error("No PartyManager UnitInfo");
                return;
            }
            Ask("파티 초대", string.Format(L.T("<{0}>님이 파티에 초대하였습니다"), party.PARTY_NAME),
                Describe(leader.HERO, leader.LEVEL, leader.BATTLE_POWER), Accept,
                isLate => refuseParty(party.PARTY_ID, isLate ? RefuseType.NONRESPONSE : RefuseType.NORMAL));

            void Accept()
            {
                // Two players who have invited each other are together as soon as one of them accepts.
                if (CURRENT_PARTY?.Has(from_user_seq) != true)
                    joinParty(party.PARTY_ID, null);
            }
        }));

    public void joinParty(string? party_id, Action? cb)
    {
        RC.party.join_party(Server, party_id, OnReply<RC.party.join_party_res>(reply =>
        {
            if (!reply.result)
            {
                PopupManager.ToastAlert(L.T("파티에 참여할 수 없습니다."), PartyToast, 2);
                TellFriend();
                return;
            }
            LoadingController.AddLoadingDoneEvent(() =>
            {
                Toast("파티에 가입하였습니다.");
                SoundGroups.Play(JoinSound);
            });
            cb?.Invoke();
        }, failed: TellFriend));

        // The player may have joined another party meanwhile, or entered a dungeon. He reads why he can't come, and the friend
        // who has invited him would go on waiting. He hasn't declined, so he can soon be invited again.
        void TellFriend() => refuseParty(party_id, RefuseType.NONRESPONSE);
    }

    public void refuseParty(string? party_id, RefuseType refuseType)
        => RC.party.refuse_party(Server, party_id, (int)refuseType, OnReply<RC.party.refuse_party_res>(_ => { }));

    string? WhyNotInvite(long user_seq)
    {
        if (CURRENT_PARTY?.PARTY_MEMBER_CNT >= MAX_PARTY_USER)
            return "파티 가입 가능 인원이 초과되었습니다.";
        if (CURRENT_PARTY != null && !IsManager(OwnSeq, includeMode: true))
            return "파티장만 초대가 가능합니다.";
        if (MainDataManager.areaNpcMgr?.CURRENT_STAGE?.REQ_PARTY == "N")
            return RkErrors.ErrString[RkErrors.ERR_CODE_PARTY_CANT_INVITE_STAGE];
        return checkPartyStatus(user_seq) switch
        {
            "INVITE" => null,
            "INVITING" => "초대중인 유저입니다.",
            "INPARTY" => "이미 파티에 가입된 유저입니다.",
            _ => TellPause(user_seq),
        };
    }

    // Returns a message that says why the player can't be invited again yet, and for how many seconds.
    string TellPause(long user_seq)
    {
        var setting = SettingProvider.GlobalSetting;
        var (said, since, pause) = refused.Find(sent => sent.TARGET_SEQ == user_seq) is { } declined
            ? ("조금 전 초대를 거절하였습니다.", declined.UPDATED_AT, setting.PARTY_REJECTED_COOLTIME)
            : ("조금 전 초대에 답이 없었습니다.", refused_nonresponse.Find(sent => sent.TARGET_SEQ == user_seq)!.UPDATED_AT,
                setting.PARTY_REJECTED_NONRESPONSE_COOLTIME);
        var seconds = Math.Ceiling(TimerUtil.getLeftToResetTime(since).TotalSeconds + pause);
        return $"{L.T(said)} {rk.Texts.Fill("{0}초 뒤에 다시 초대할 수 있습니다.", Math.Max(1, seconds))}";
    }

    // Shows a question dialog, or queues it while another one is open. Shows it again if the player couldn't see it until
    // its end. `no` gets true if the player didn't answer in time.
    void Ask(string title, string text, string who, Action yes, Action<bool> no)
    {
        var until = Clock.RealTime + LongestWait;
        questions.Enqueue(Show);
        LoadingController.AddLoadingDoneEvent(AskNext);

        void Show()
        {
            if (Clock.RealTime > until)
            {
                no(true);
                AskNext();
                return;
            }
            var isAnswered = false;
            SceneObject? dialog = null;
            dialog = question = PopupManager.showTimerConfirmPopup2(L.T(title), text, who, () => Answer(yes),
                () => Answer(() => no(false)), () => Answer(EndUnanswered), SecondsToAnswer);
            dialog.OrNull()?.GetComponent<PopupConfirmHandler>().OrNull()?.IgnoreEarlyBack();
            if (!dialog.Alive())
                Answer(() => no(true));

            void EndUnanswered()
            {
                if (IsInView(dialog) || VLSceneManager.IsLeaving)
                    no(true);
                else
                    questions.Enqueue(Show);
            }

            void Answer(Action answer)
            {
                if (isAnswered)
                    return;
                isAnswered = true;
                question = null;
                answer();
                PopupManager.close(dialog);
                // Wait until this dialog has closed before showing the next one.
                VLUtil.Invoke2(MainDataManager.instance!, () => LoadingController.AddLoadingDoneEvent(AskNext), 0.1f, "");
            }
        }
    }

    // Whether the player can see the dialog. A change of the field closes it.
    static bool IsInView(SceneObject? dialog) => PopupManager.list.Exists(popup => popup == dialog && popup.ActiveInHierarchy)
        && !LoadingController.GetActiveLoadingController();

    void AskNext()
    {
        // After the end of the session, a question would cover its message.
        if (MainDataManager.instance.OrNull() is { Enabled: true } && !question.Alive() && questions.TryDequeue(out var next))
            next();
    }

    static string Describe(rk.Hero? hero, int level, int power)
        => string.Format(L.T("<{0} / Lv.{1} / 전투력 {2:#,0}>"), hero?.HERO_NAME_S, level, power);

    static rk.PartyInfo? ReadParty(string? json)
    {
        try
        {
            return string.IsNullOrEmpty(json) ? null : VLJson.ToObject<rk.PartyInfo>(json);
        }
        catch (Exception e)
        {
            Log.Exception(e);
            return null;
        }
    }

    static InviteStatus? Take(List<InviteStatus> list, long user_seq)
    {
        var found = list.Find(sent => sent.TARGET_SEQ == user_seq);
        if (found != null)
            list.Remove(found);
        return found;
    }

    // Whether the given number of seconds has passed, by the server's clock: the computer's may be set back meanwhile.
    static bool IsOver(DateTime since, float seconds) => TimerUtil.getLeftToResetTime(since).TotalSeconds < -seconds;

    void ForgetAnswered(rk.PartyInfo party)
    {
        foreach (var list in (List<InviteStatus>[])[inviting, refused, refused_nonresponse])
            list.RemoveAll(sent => party.Has(sent.TARGET_SEQ));
        request.RemoveAll(sent => sent.TARGET_PARTY_ID == party.PARTY_ID);
        rejected.RemoveAll(sent => sent.TARGET_PARTY_ID == party.PARTY_ID);
    }
}
