namespace Larkfield;

// Handles server pushes that start or end the wait for a match.
public partial class MatchDataManager
{
    public void MatchStart(string? modeType, int modeIdx, bool isDirect)
    {
        if (string.IsNullOrEmpty(modeType))
            return;
        waitings.Add(new(modeType, modeIdx, ""));
        var name = NameOf(modeType, modeIdx);
        if (!isDirect)
            MainDataManager.Toast(rk.Texts.Fill(Server.userInfo is { IN_PARTY: true, IS_PARTY_MANAGER: false }
                ? "파티장이 [{0}] 매칭을 신청하였습니다." : "[{0}] 매칭을 신청하였습니다.", name));
        IS_DIRECT = isDirect;
        onWaitingsUpdate.Raise();
    }

    public void _MatchCancel(string? modeType, int modeIdx)
    {
        ForgetMatch();
        if (modeIdx == 0 || GetMatchingInfo(modeType, modeIdx) is not { } wait)
            return;
        waitings.Remove(wait);
        onWaitingsUpdate.Raise();
    }

    /// <summary>Called when a found match was cancelled. The player stays in the queue unless the server also sends
    /// MATCH_CANCEL.</summary>
    public void MatchCanceled(string? userName, int modeIdx, int cancelType, string? modeType)
    {
        matchCancelByOther = true;
        ForgetMatch();
        EndEntry();
        if (ReasonOf(cancelType, userName, NameOf(modeType, modeIdx)) is { Length: > 0 } reason)
            LoadingController.AddLoadingDoneEvent(() => PopupManager.ToastAlert_NoDuplicate(reason, 1));
    }

    void ForgetMatch() => (matchedParty, matchedMode) = (null, null);

    string ReasonOf(int cancelType, string? userName, string mode)
    {
        var isMe = userName == Server.userInfo?.USER_NAME;
        var isCompanion = isMyPartyMember(userName);
        var what = IS_DIRECT ? "입장이" : "매칭이";
        return cancelType switch
        {
            1 when isMe => L.T("매칭 불가 지역으로 이동하여 매칭이 취소되었습니다.")!,
            1 => rk.Texts.Fill("<{0}>님이 매칭 불가 지역으로 이동하여 매칭이 취소되었습니다.", userName),
            2 when !isCompanion => L.T("상대방이 응답이 없어 대기열로 돌아갑니다.")!,
            2 when isMe => L.T("응답하지 않아 매칭이 취소되었습니다.")!,
            2 => rk.Texts.Fill("<{0}>님이 아직 준비가 되지 않아 취소되었습니다.", userName),
            3 or 4 => rk.Texts.Fill($"파티 정보가 변경되어 [{{0}}] {what} 취소되었습니다.", mode),
            5 => rk.Texts.Fill($"파티원의 길드정보가 변경되어 [{{0}}] {what} 취소되었습니다.", mode),
            6 => rk.Texts.Fill($"파티원이 영웅을 교체하여 [{{0}}] {what} 취소되었습니다.", mode),
            7 => rk.Texts.Fill("입장이 제한되어 [{0}] 입장이 취소되었습니다.", mode),
            _ when isMe => rk.Texts.Fill($"[{{0}}] {what} 취소되었습니다.", mode),
            _ when isCompanion => rk.Texts.Fill($"<{{0}}>님의 요청으로 [{{1}}] {what} 취소되었습니다.", userName, mode),
            _ => L.T("상대방이 취소하여 대기열로 돌아갑니다.")!,
        };
    }
}
