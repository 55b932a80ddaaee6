using System.Text.Json;
using HalvernS.Internal;

namespace HalvernS;

/// <summary>The state of a switch for push notifications. `None` means not set; in a request, it leaves the switch
/// unchanged.</summary>
public enum AllowPushNotification { None, On, Off }

/// <summary>The push notification settings of one game world.</summary>
public sealed class WorldAllowPushNotification(string? worldId, AllowPushNotification notice, AllowPushNotification game,
    AllowPushNotification nightNotice)
{
    public string? WorldID { get; set; } = worldId;
    public AllowPushNotification Notice { get; set; } = notice;
    public AllowPushNotification Game { get; set; } = game;
    public AllowPushNotification NightNotice { get; set; } = nightNotice;

    internal static WorldAllowPushNotification Read(Dictionary<string, JsonElement> m)
        => new(m.GetString("worldId"), (AllowPushNotification)m.GetInt("notice"), (AllowPushNotification)m.GetInt("game"),
            (AllowPushNotification)m.GetInt("nightNotice"));

    public override string ToString()
        => $"[WorldAllowPushNotification] worldId({WorldID}), notice({Notice}), game({Game}), nightNotice({NightNotice})";
}

/// <summary>Whether a certain local notification is enabled.</summary>
public sealed class UsePush(int notificationId = 0, bool isUse = true)
{
    public int NotificationID => notificationId;
    public bool IsUse => isUse;

    public override string ToString() => $"[UsePush] notificationId({notificationId}), isUse({isUse})";
}

/// <summary>Push notifications: scheduled ones on this device, those sent to other players, and the settings that allow
/// them.</summary>
public static class Push
{
    public delegate void SendPushNotificationDelegate(Result? result);
    public delegate void SetUsePushNotificationDelegate(Result? result);
    public delegate void GetUsePushNotificationDelegate(Result? result, bool use);
    public delegate void SetAllowPushNotificationDelegate(Result? result);
    public delegate void GetAllowPushNotificationDelegate(Result? result, AllowPushNotification notice,
        AllowPushNotification game, AllowPushNotification nightNotice);
    public delegate void SetWorldsAllowPushNotificationDelegate(Result? result);
    public delegate void GetWorldsAllowPushNotificationDelegate(Result? result,
        List<WorldAllowPushNotification>? worldAllowPushNotificationList);

    static readonly Kit push = new("Push");

    public static void SendPushNotification(string message, List<string>? playerIdList, SendPushNotificationDelegate? callback)
        => push.Debug("SendPushNotification message:" + message)
            .Call("sendPushNotification", message, Utils.ToJson(playerIdList),
                push.Reply("SendPushNotificationCallback: ", callback, (c, m) => c(m.GetResult())));

    public static void SendPushNotification(string message, int notificationId, List<string>? playerIdList,
        SendPushNotificationDelegate? callback)
        => push.Debug($"SendPushNotification message:{message} , notificationId : {notificationId}")
            .Call("sendPushNotificationWithNotificationId", message, notificationId, Utils.ToJson(playerIdList),
                push.Reply("SendPushNotificationCallback: ", callback, (c, m) => c(m.GetResult())));

    public static void SetUseLocalPushNotification(bool use, int notificationId, SetUsePushNotificationDelegate? callback)
        => push.Debug($"SetUseLocalPushNotification use:{use} , notificationId : {notificationId}")
            .Call("setUseLocalPushNotification", use, notificationId,
                push.Reply("SetUsePushNotificationCallback: ", callback, (c, m) => c(m.GetResult())));

    public static void GetUseLocalPushNotificationList(GetUsePushNotificationDelegate? callback)
        => push.Debug("GetUseLocalPushNotificationList")
            .Call("getUseLocalPushNotificationList",
                push.Reply("GetUsePushNotificationCallback: ", callback, (c, m) => c(m.GetResult(), m.GetBool("use"))));

    /// <summary>Schedules a notification that the device shows in `sec` seconds. Returns an id for cancelling
    /// it.</summary>
    public static int SetLocalNotification(int sec, string message, int notificationId, string soundFileName,
        Dictionary<string, object?>? extras)
        => push.Debug("SetLocalNotification").Ask<int>("setLocalNotification", sec, message, notificationId, soundFileName,
            Utils.ToJson(extras));

    public static bool CancelLocalNotification(int localPushId)
        => push.Debug("CancelLocalNotification").Ask<bool>("cancelLocalNotification", localPushId);
    public static void DeleteAllNotification() => push.Debug("DeleteAllNotification").Call("deleteAllNotification");

    public static void SetAllowPushNotification(AllowPushNotification notice, AllowPushNotification game,
        AllowPushNotification nightNotice, SetAllowPushNotificationDelegate? callback)
        => push.Debug($"SetAllowPushNotification  notice : {notice} game : {game} nightNotice : {nightNotice}")
            .Call("setAllowPushNotification", (int)notice, (int)game, (int)nightNotice,
                push.Reply("SetAllowPushNotificationCallback: ", callback, (c, m) => c(m.GetResult())));

    public static void GetAllowPushNotification(GetAllowPushNotificationDelegate? callback)
        => push.Debug("GetAllowPushNotification").Call("getAllowPushNotification",
            push.Reply("GetAllowPushNotificationCallback: ", callback,
            (c, m) => c(m.GetResult(), (AllowPushNotification)m.GetInt("notice"), (AllowPushNotification)m.GetInt("game"),
                (AllowPushNotification)m.GetInt("nightNotice"))));

    public static void SetWorldsAllowPushNotification(List<WorldAllowPushNotification>? worldAllowPushNotificationList,
        SetWorldsAllowPushNotificationDelegate? callback)
        => push.Debug("setWorldsAllowPushNotification")
            .Call("setWorldsAllowPushNotification", Utils.ToJson(worldAllowPushNotificationList),
                push.Reply("SetWorldsAllowPushNotificationCallback: ", callback, (c, m) => c(m.GetResult())));

    public static void GetWorldsAllowPushNotification(GetWorldsAllowPushNotificationDelegate? callback)
        => push.Debug("getWorldsAllowPushNotification").Call("getWorldsAllowPushNotification",
            push.Reply("GetWorldsAllowPushNotificationCallback: ", callback,
            (c, m) => c(m.GetResult(), m.GetList("worldAllowPushNotificationList", WorldAllowPushNotification.Read))));
}
