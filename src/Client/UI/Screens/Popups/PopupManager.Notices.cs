namespace Larkfield;

// Contents that open at their time are announced one after the other, the most important first.
public partial class PopupManager
{
    const float NoticeDelay = 0.5f, NoticeTime = 3;

    public class ContentsOpenPopup
    {
        public string POPUP = "";
        public string? MESSAGE;

        /// <summary>Called with the toast when it is shown.</summary>
        public Action<SceneObject>? onOpen;
    }

    /// <summary>The notices' templates, the most important first.</summary>
    public static readonly List<string> popupOrder =
    [
        "GuildSiegeAlertPopup", "FieldBossAlertPopup", "GuildWarAlertPopup", "GuildDungeonAlertPopup", "AncientDungeonAlertPopup"
    ];

    /// <summary>The notices that wait, in the order in which they will be shown.</summary>
    public static readonly SortedList<int, ContentsOpenPopup> contentsList = [];

    // True while a notice is shown or about to be; its end shows the next.
    static bool isAnnouncing;

    /// <summary>Announces a content, in its turn. If a notice of this template still waits, the new one replaces
    /// it.</summary>
    public static void ShowContentsOpen(string popup, string? msg, Action<SceneObject>? onOpen = null)
    {
        var key = popupOrder.IndexOf(popup);
        while (contentsList.TryGetValue(key, out var other) && other.POPUP != popup)
            key--;   // templates that aren't in `popupOrder` come first, the newest before the others
        contentsList[key] = new() { POPUP = popup, MESSAGE = msg, onOpen = onOpen };
        if (!isAnnouncing)
            AnnounceIn(NoticeDelay);   // notices that come at the same moment are put in order first
    }

    // Shows the next notice after some seconds. Without a hub there is no callback, so the state is reset.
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
            AnnounceIn(NoticeDelay);   // the game is still starting: there is no place for it yet
            return;
        }
        var notice = contentsList.Values[0];
        contentsList.RemoveAt(0);
        var toast = ToastAlert(notice.MESSAGE, notice.POPUP, NoticeTime);
        if (toast.Alive() && toast.GetComponent<ToastAlertMsg>() is { } body)
            body.end_cb += AnnounceNext;
        else
            AnnounceIn(toast.Alive() ? NoticeTime : 0);   // a toast can't tell when it is over
        if (toast.Alive())
            notice.onOpen?.Invoke(toast);
    }

    static void ClearNotices()
    {
        contentsList.Clear();
        isAnnouncing = false;
    }
}
