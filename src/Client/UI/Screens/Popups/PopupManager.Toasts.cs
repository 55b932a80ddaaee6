namespace Larkfield;

// Toasts: short messages that disappear by themselves. They appear above the popups, and don't wait in the popup queue.
public partial class PopupManager
{
    const string DefaultToast = "ToastAlertPopup";

    // A message is shown for at least this time per letter, so that slow readers can finish it, too.
    const float SecondsPerLetter = 0.1f;

    // The last toast about a change of battle power.
    static SceneObject? _esPopup;

    /// <summary>All toasts in the order of their creation. Some may already be destroyed.</summary>
    public static readonly List<SceneObject> listToast = [];

    /// <summary>Shows a message for `duration` seconds, or longer if it needs more time to be read. With `noDuplicate`,
    /// it appears only after the previous message has closed, so that the two don't overlap.</summary>
    public static SceneObject? ToastAlert(string? msg, string popupName = DefaultToast, float duration = 2,
        bool closeOthers = false, bool noDuplicate = false)
    {
        var toast = InstantiatePopupAnchored(popupName);
        if (!toast.Alive())
        {
            TellMissing(popupName);
            return null;
        }
        toast.Name = popupName;
        Pointers.IgnoreSecondClick();   // A double click would show the same message twice.
        if (popupName == DefaultToast)
            duration = Math.Max(duration, WeftText.StripSymbols(msg ?? "").Length * SecondsPerLetter);
        if (noDuplicate && !IsAnnouncement(toast)
            && listToast.FindLast(t => t.Alive() && !IsAnnouncement(t)).OrNull()?.GetComponent<ToastAlertMsg>() is { } before)
        {
            toast.SetActive(false);
            before.end_cb += () => Begin(toast, msg, duration);
        }
        else
        {
            Begin(toast, msg, duration);
            if (closeOthers)
                CloseToast();
        }
        Remember(toast);
        return toast;
    }

    static bool IsAnnouncement(SceneObject toast) => toast.GetComponent<AnnouncementTurn>().Alive();

    static void TellMissing(string popupName)
    {
        if (!VLSceneManager.IsLeaving)
            Log.Error("NO POPUP : " + popupName);
    }

    public static SceneObject? ToastAlert(string? msg, bool closeOthers) => ToastAlert(msg, DefaultToast, 1, closeOthers);
    public static SceneObject? ToastAlert(string? msg, float duration) => ToastAlert(msg, DefaultToast, duration);
    public static SceneObject? ToastAlert_NoDuplicate(string? msg, float duration)
        => ToastAlert(msg, DefaultToast, duration, noDuplicate: true);

    static void Begin(SceneObject toast, string? msg, float duration)
    {
        if (!toast.Alive())
            return;
        toast.SetActive(true);
        if (toast.GetComponent<ToastAlertMsg>() is { } body)
            body.setMessage(msg, duration);
    }

    static void Remember(SceneObject toast)
    {
        listToast.RemoveAll(t => !t.Alive());
        listToast.Add(toast);
    }

    /// <summary>Ends all toasts within a fraction of a second, including those that are still waiting, unless they can wait
    /// on.</summary>
    public static void CloseToast()
    {
        foreach (var toast in listToast.ToArray())
            if (toast.Alive() && toast.GetComponent<AnnouncementTurn>() is not { WaitsOn: true }
                && toast.GetComponent<ToastAlertMsg>() is { } body)
                body.InvokeImmediately();
    }

    /// <summary>Shows any popup template as a toast for some seconds. `cb` is called when it disappears, or at once if
    /// the template doesn't exist.</summary>
    public static SceneObject? ToastPopup(string popupName, float duration = 3, Action? cb = null)
    {
        var toast = InstantiatePopupAnchored(popupName);
        if (!toast.Alive())
        {
            TellMissing(popupName);
            cb?.Invoke();
            return null;
        }
        toast.Name = popupName;
        toast.GetOrAddComponent<VLDelayDestory>().DelayTime = duration;
        if (cb != null)
            toast.GetOrAddComponent<ToastAlertMsg>().end_cb = cb;
        return toast;
    }

    /// <summary>Tells the player that his battle power has changed by `diff`. `pureEquip` is the part that comes from
    /// equipment. Shows nothing if `diff` is 0.</summary>
    public static SceneObject? ToastEquipAlert(int diff, int pureEquip = 0, float duration = 2)
    {
        if (diff == 0)
            return null;
        if (_esPopup.Alive() && !_esPopup.ActiveSelf)
        {
            // The previous toast hasn't appeared yet, so the new one tells both changes.
            if (_esPopup.GetComponent<EquipToast>() is { } waiting)
                (diff, pureEquip) = (diff + waiting.Equip + waiting.Skill, pureEquip + waiting.Equip);
            _esPopup.Destroy();
            if (diff == 0)
                return null;
        }
        else if (_esPopup.Alive() && _esPopup.GetComponent<ToastAlertMsg>() is { } before)
            before.InvokeImmediately();
        var toast = InstantiatePopupAnchored("EquipScoreToast");
        if (!toast.Alive())
            return null;
        toast.Name = "EquipScoreToast";
        if (toast.GetComponent<ToastAlertMsg>() is { } body)
            body.setMessage(rk.Texts.Number(Math.Abs((long)diff)), duration);
        if (toast.GetComponent<EquipToast>() is { } details)
            details.SetEquipScore(diff > 0, pureEquip, diff - pureEquip);
        var hero = MainDataManager.unitMgr?.MAIN_UNIT?.UNIT_SEQ;
        AnnouncementTurn.DropUnless(toast, () => MainDataManager.unitMgr?.MAIN_UNIT?.UNIT_SEQ == hero);
        Remember(toast);
        return _esPopup = toast;
    }

    public static SceneObject? showBlackScreen(float duration) => ToastAlert("", "BlackScreenPopup", duration);
    public static SceneObject? showGuildSiegeStartPopup(float duration = 3)
        => ToastAlert(L.T(StageAims.OfSiege), "GuildSiegeStartPopup", duration);
    public static SceneObject? showGuildWarStartPopup(float duration = 3) => ToastAlert("", "GuildWarStartPopup", duration);
    public static SceneObject? showQuestTitle(string popupName) => InstantiatePopupAnchored(popupName);
}
