using System.Collections;
using RC;

namespace Larkfield;

// Handles a found match until the entry: a popup counts down, and the player may decline.
public partial class MatchDataManager
{
    const int MAX_TRY_CNT = 3;
    const float CountdownSeconds = 5;

    // How many seconds the client waits for the server to let the player into a found match, before it gives up.
    const float LongestEntry = 30;

    bool matchCancelByOther;
    string lastMatchedChannel = "";

    // Whether the client has asked to enter a found match, and the server hasn't let the player in yet.
    bool isEntering;

    SceneObject? MatchingPopup;

    public void GetMatchInfo(string? channel)
    {
        KBattleScript.SetHoldLoading(true);
        matchCancelByOther = false;
        match.get_match_info(Server, channel, (reply, error) =>
        {
            if (MainDataManager.instance.OrNull() is not { } hub || hub.IsError(error)
                || ReadMatch(reply.result) is not { } found)
            {
                KBattleScript.SetHoldLoading(false);
                return;
            }
            lastMatchedChannel = channel ?? "";
            hub.StartRoutine(Guarded(matchDone(lastMatchedChannel, found.ModeType!, found.ModeIdx, found.Data, OnDone), OnDone));
        });
    }

    static void OnDone(bool isEntering)
    {
        if (!isEntering)
            KBattleScript.SetHoldLoading(false);
    }

    static rk.MatchInfo? ReadMatch(string? text)
    {
        if (string.IsNullOrEmpty(text))
        {
            Log.Error("empty result");
            return null;
        }
        if (Read<rk.MatchInfo>(text) is { ModeType.Length: > 0 } found)
            return found;
        Log.Error("empty modeType");
        return null;
    }

    // Parses JSON. Logs an error and returns null when the text is invalid.
    static T? Read<T>(string? json) where T : class
    {
        try
        {
            return string.IsNullOrEmpty(json) ? null : VLJson.ToObject<T?>(json);
        }
        catch (Exception e)
        {
            Log.Error($"The server's {typeof(T).Name} can't be read: {e.Message}");
            return null;
        }
    }

    // Runs a coroutine. If it throws an exception, calls `onDone` with false, so that nothing waits for it forever.
    static IEnumerator Guarded(IEnumerator steps, Action<bool> onDone)
    {
        while (Advance())
            yield return steps.Current;

        bool Advance()
        {
            try
            {
                return steps.MoveNext();
            }
            catch (Exception e)
            {
                Log.Exception(e);
                onDone(false);
                return false;
            }
        }
    }

    // Shows the found match and requests the entry. Calls `onDone` once with whether the entry was requested, or never
    // if a later match replaces this one.
    IEnumerator matchDone(string channel, string modeType, int modeIdx, string? json, Action<bool> onDone)
    {
        var cancel = false;
        for (var try_cnt = 0; GetMatchingInfo(modeType, modeIdx) == null;)
        {
            if (++try_cnt > MAX_TRY_CNT)   // MATCH_START may arrive after MATCH_DONE, so wait for it
            {
                Log.Error($"No Matching Info {modeType} {modeIdx}");
                onDone(false);
                yield break;
            }
            yield return new WaitRealSeconds(1);
        }
        if (matchCancelByOther)   // the match was cancelled before its data arrived
        {
            onDone(false);
            yield break;
        }
        MATCHED_MODE = GetMatchingInfo(modeType, modeIdx);
        if (!SplitParties(json))
        {
            Log.Error("No Party Info");
            onDone(false);
            yield break;
        }
        PopupManager.close(true);
        MatchingPopup = PopupManager.showPopup(PopupFor(matchedMode!), true, false);
        var waitFor = MatchingPopup.Alive() ? Prepare(MatchingPopup, Decline) : 0;
        for (var i = 0; i < waitFor; i++)
        {
            if (IsOff())
            {
                onDone(false);
                yield break;
            }
            yield return new WaitRealSeconds(1);
        }
        if (IsOff())
        {
            onDone(false);
            yield break;
        }
        if (lastMatchedChannel != channel)
            yield break;
        BeginEntry(channel, modeType);
        onDone(true);
        yield return null;

        void Decline()
        {
            if (matchedMode?.MODE_TYPE == "PVP")
                return;
            cancel = true;
            CloseMatchingPopup();
            MatchCancel(modeType, modeIdx);
        }

        bool IsOff()
        {
            if (cancel || matchCancelByOther)
                return true;
            if (matchedMode != null)
                return false;
            matchedParty = null;
            MainDataManager.Toast(L.T("파티원에 의해 매칭이 취소되었습니다."));
            CloseMatchingPopup();
            return true;
        }
    }

    static string PopupFor(rk.Mode mode)
        => mode is { MODE_TYPE: "PVP", PVP.MAX_REALM: > 1 } ? "MatchingResultRvRPopup" : "MatchingResultPopup";

    // Prepares the popup in which the player accepts or declines a found match. Returns its countdown time in seconds.
    float Prepare(SceneObject popup, Action decline)
    {
        if (popup.GetComponent<PopupConfirmHandler>() is { } dialog)
        {
            dialog.setCancelNoClose(decline);
            dialog.IgnoreEarlyBack();
        }
        if (popup.GetComponent<PopupDataMapperDelegate>().OrNull()?.dataMapper.OrNull() is { } mapper)
            mapper.setData(matchedMode);
        if (popup.GetComponent<TimerController>() is not { } timer)
            return CountdownSeconds;
        timer.startTimer();
        return timer.duration;
    }

    void CloseMatchingPopup()
    {
        if (MatchingPopup.Alive() && MatchingPopup.ActiveInHierarchy)
            PopupManager.close(MatchingPopup);
    }

    void BeginEntry(string channel, string modeType)
    {
        isEntering = true;
        switch (modeType)
        {
            case "RAID":
                MainDataManager.raidMgr?._enterRaid(MatchingPopup);
                break;
            case "PVP":
                MainDataManager.pvpMgr?._enterPvp(MatchingPopup);
                break;
            case "DUNGEON":
                MainDataManager.dungeonMgr?._enterDungeon(MatchingPopup);
                break;
        }
        MainDataManager.instance.OrNull()?.StartRoutine(GiveUpEntry(channel));
    }

    // Gives up entering a match if it takes too long, for example because the server's push was lost.
    IEnumerator GiveUpEntry(string channel)
    {
        yield return new WaitRealSeconds(LongestEntry);
        if (isEntering && lastMatchedChannel == channel)
            EndEntry();
    }

    /// <summary>Cancels the entry into a match, so that the player can move to other stages again.</summary>
    public void EndEntry()
    {
        CloseMatchingPopup();
        if (!isEntering)
            return;
        isEntering = false;
        KBattleScript.SetHoldLoading(false);
    }

    /// <summary>Called when the server refuses to let the player into a match. Closes the match popup and stops waiting
    /// for the entry.</summary>
    internal void GiveUpEntry(SceneObject? popup)
    {
        if (popup.Alive() && popup.ActiveInHierarchy)
            PopupManager.close(popup);
        EndEntry();
    }

    /// <summary>Cancels the entry when the client has no data for the stage that the server opens.</summary>
    internal void FailEntry(string reason)
    {
        Log.Error(reason);
        EndEntry();
    }

    /// <summary>Enters the stage of the match with the matched party. `voice` is the voice chat room to join, or null
    /// for none. If the server refuses the entry, the previous party is restored.</summary>
    internal void EnterMatchedStage(rk.Stage stage, VoiceTalkType? voice)
    {
        if (MainDataManager.userInfoMgr is not { } user)
            return;
        isEntering = false;
        KBattleScript.InitHoldLoading();
        ApplyParty();
        user.ClearEnterFieldStageIdx();
        user.EnterField(stage, null, true, 0);
        user.AddAfterEnterField(() =>
        {
            if (stage.IS_CURRENT_STAGE)
                return;
            user.ClearEnterFieldStageIdx();
            ClearMatching();   // On the server, the wait was over when the match began.
            LeaveParty();   // Keeps `matchedParty`: if a full disk has refused the entry, the server sends the player there again.
        });
        if (voice is { } talk)
            MainDataManager.voiceTalkMgr?.JoinOnArrival(stage, talk);
    }
}
