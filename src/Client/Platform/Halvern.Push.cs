using HalvernS;

namespace Larkfield;

// Settings for push notifications, and reminders that the device shows at a later time.
public partial class Halvern
{
    public void GetAllowPushNoti(Action<AllowPushNotification, AllowPushNotification, AllowPushNotification, Result?>? callback)
        => Push.GetAllowPushNotification((result, notice, game, night) => callback?.Invoke(notice, game, night, result));

    /// <summary>Sets which push notifications the player gets. `None` leaves a setting unchanged. `callback` runs only
    /// on success.</summary>
    public void SetAllowPushNoti(AllowPushNotification noti, AllowPushNotification game, AllowPushNotification night,
        Action? callback)
        => Push.SetAllowPushNotification(noti, game, night, result =>
        {
            if (result?.IsSuccess() == true)
                callback?.Invoke();
            else
                PopupManager.ToastAlert(L.T("푸시 설정 변경을 실패하였습니다."), 3f);
        });

    /// <summary>Schedules a notification in `time` seconds. Stores its id under `key`, so that it can be
    /// cancelled.</summary>
    public int ScheduleLocalPushNotification(string key, int time, string message)
    {
        var id = Push.SetLocalNotification(time, message, 1, "", null);
        KeyValueStore.Set(key, id);
        return id;
    }

    public void CancelLocalPushNotification(string key)
    {
        if (KeyValueStore.GetInt(key, -1) is not -1 and var id)
            Push.CancelLocalNotification(id);
    }

    public void CancelAllLocalPushNotification() => Push.DeleteAllNotification();
}
