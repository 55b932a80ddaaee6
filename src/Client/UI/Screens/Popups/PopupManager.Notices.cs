namespace Larkfield;

// Announces content that has just opened, such as a field boss. Shows one notice at a time, the most important first.
public partial class PopupManager
{
    const float NoticeDelay = 0.5f, NoticeTime = 3;

    public class ContentsOpenPopup
    {
        public string POPUP = "";
        public string? MESSAGE;

        /// <summary>Called when the notice is shown. The argument is the object that shows it.</summary>
        public Action<SceneObject>? onOpen;
    }

    /// <summary>The names of the notices' templates, from the most to the least important.</summary>
    public static readonly List<string> popupOrder =
    [
        "GuildSiegeAlertPopup", "FieldBossAlertPopup", "GuildWarAlertPopup", "GuildDungeonAlertPopup", "AncientDungeonAlertPopup"
    ];

    /// <summary>The notices that wait to be shown, in their order. Each says that something has opened, such as the
    /// guild war.</summary>
    public static readonly SortedList<int, ContentsOpenPopup> contentsList = [];

    // Whether a notice is visible or scheduled. When it ends, the next one is shown.
    static bool isAnnouncing;

    /// <summary>Queues a notice that some content has opened. Replaces a waiting notice with the same
    /// template.</summary>
    public static void ShowContentsOpen(string popup, string? msg, Action<SceneObject>? onOpen = null)
    {
        var key = popupOrder.IndexOf(popup);
        while (contentsList.TryGetValue(key, out var other) && other.POPUP != popup)
            // A notice that isn't in `popupOrder` gets a free negative key, so it is shown before those in the list.
            key--;
        contentsList[key] = new() { POPUP = popup, MESSAGE = msg, onOpen = onOpen };
        if (!isAnnouncing)
            // waits a moment, so that of several simultaneous notices the most important is shown first
            AnnounceIn(NoticeDelay);
    }

    // Shows the next notice of the queue after a delay.
    static void AnnounceIn(float seconds)
    {
        isAnnouncing = false;
        if (!MainDataManager.instance.Alive())
            return;
        isAnnouncing = true;
        VLUtil.Invoke2(MainDataManager.instance, AnnounceNext, seconds, "");
    }

    static void AnnounceNext()
    {
        isAnnouncing = contentsList.Count > 0;
        if (!isAnnouncing)
            return;
        if (!ShowLayer.Alive())
        {
            AnnounceIn(NoticeDelay);   // The game is still starting and can't show toasts yet. Tries again later.
            return;
        }
        var notice = contentsList.Values[0];
        contentsList.RemoveAt(0);
        var toast = ToastAlert(notice.MESSAGE, notice.POPUP, NoticeTime);
        if (toast.Alive() && toast.GetComponent<ToastAlertMsg>() is { } body)
            body.end_cb += AnnounceNext;
        else
            // This toast can't report its end, so show the next notice after a fixed time.
            AnnounceIn(toast.Alive() ? NoticeTime : 0);
        if (toast.Alive())
            notice.onOpen?.Invoke(toast);
    }

    static void ClearNotices()
    {
        contentsList.Clear();
        isAnnouncing = false;
    }
}
