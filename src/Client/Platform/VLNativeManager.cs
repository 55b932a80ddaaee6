using System.Globalization;
using HalvernS.Internal;

namespace Larkfield;

public static class VLPermission
{
    public const string RECORD_AUDIO = "android.permission.RECORD_AUDIO",
        READ_EXTERNAL_STORAGE = "android.permission.READ_EXTERNAL_STORAGE";
}

/// <summary>Device services that the engine doesn't offer: permissions, toasts, the clipboard, the network type,
/// achievements. Calls a native class, which sends its replies to this object.</summary>
public class VLNativeManager : SDKComponent
{
    public delegate void EventHeadsetPluged(bool state);

    const string Activity = "com.halvern.ardentVL.VLMainActivity";

    static readonly string[] networkNames = ["NONE", "WIFI", "2G", "3G", "LTE"];

    /// <summary>Called when a headset is plugged in or unplugged. There is only one listener; setting a new one
    /// replaces it.</summary>
    [State] public EventHeadsetPluged? HeadsetPlugedEvent;

    NativeClass? vlMainActivityClass, vlMainActivityObject;
    Action? requestPermissionSuccess, requestPermissionFailed;

    public override void Init()
    {
        vlMainActivityClass = vlMainActivityObject = NativeClass.Find(Activity);
        AddObserver();
    }

    public void AddObserver() => Log.Info("[Tamsin] AddObserver");
    public void RemoveObserver() => Log.Info("[Tamsin] RemoveObserver");

    NativeClass OfClass => vlMainActivityClass ?? throw new InvalidOperationException("The host hasn't started this service");
    NativeClass OfObject => vlMainActivityObject ?? throw new InvalidOperationException("The host hasn't started this service");

    public void showLeaderboard(string? id)
    {
        Log.Info("[VLNativeManager] showLeaderboard");
        if (string.IsNullOrEmpty(id))
            OfObject.Call("showAllLeaderboard");
        else
            OfObject.Call("showLeaderboard", id);
    }

    public void showAchievement()
    {
        Log.Info("[VLNativeManager] showAchievement");
        OfObject.Call("showAchivement");
    }

    public void unlockAchivement(string id)
    {
        Log.Info("[VLNativeManager] unlockAchivement");
        OfClass.Call("achievementUnlock", id);
    }

    public void progressAchivement(string id, int p)
    {
        Log.Info($"[VLNativeManager] progressAchivement {id}{p}");
        OfClass.Call("achivementProgress", id, p);
    }

    public void submitLeaderboard(string id, long p)
    {
        Log.Info($"[VLNativeManager] submitLeaderboard {id}{p}");
        OfClass.Call("leaderboardSummit", id, p);
    }

    public int GetAndroidBuildVersion() => OfClass.Call<int>("GetAndroidBuildVersion");
    public void ShowAndroidToastAlert(string text) => OfObject.Call("ShowToastAlert", text);
    public void DisableNavUI() => OfObject.Call("DisableNavUI");
    public int getDeepLinkCode() => OfClass.Call<int>("getDeepLinkCode");
    public string? getDeepLinkUri() => OfClass.Call<string>("getDeepLink");

    public bool isHeadsetOn
    {
        get
        {
            var isOn = OfObject.Call<bool>("GetisHeadsetPlug");
            Log.Info($"[Tamsin] isHeadsetOn - {isOn}");
            return isOn;
        }
    }

    public void SetTextClipBoard(string? text)
    {
        Log.Info("[Tamsin] SetTextClipboard " + text);
        OfObject.Call("SetTextClipBoard", text);
    }

    /// <summary>The network type, such as "WIFI"; an empty text for an unknown type.</summary>
    public string GetNetworkReachability()
    {
        var result = OfObject.Call<int>("GetNetworkReachability");
        var name = (uint)result < networkNames.Length ? networkNames[result] : "";
        Log.Info($"[GetNetworkReachability] result: {result}, ret: {name}");
        return name;
    }

    // --- Permissions. Older systems grant them when the game is installed, newer ones ask the player at run time

    bool IsAskedAtRunTime => GetAndroidBuildVersion() >= VLAOSBuildCode.MARSHMALLOW;

    public bool CheckSelfPermission(string permission)
        => !IsAskedAtRunTime || OfObject.Call<bool>("CheckSelfPermmision", permission);

    /// <summary>Asks the player for a permission. Only one request can be pending: a second one replaces the first,
    /// whose callbacks are then never called.</summary>
    public void RequestPermission(string permission, string description, Action? success, Action? failed)
    {
        if (!IsAskedAtRunTime)
        {
            success?.Invoke();
            return;
        }
        (requestPermissionSuccess, requestPermissionFailed) = (success, failed);
        OfObject.Call("RequestPermission", permission, description);
    }

    // --- Messages from the device

    public void CallBackRequestPermission(string result)
    {
        var answer = result == "true" ? requestPermissionSuccess : requestPermissionFailed;
        // Clears the callbacks before calling one, because it may request the next permission.
        requestPermissionSuccess = requestPermissionFailed = null;
        answer?.Invoke();
    }

    public void ReceiveHeadsetPlug(string state)
    {
        var isPlugged = state == "true";
        Log.Info($"[Tamsin] ReceiveHeadsetPlug State {isPlugged}");
        HeadsetPlugedEvent?.Invoke(isPlugged);
    }

    public void DidReceiveMemoryWarning()
    {
        Log.Info("[Tamsin] DidReceiveMemoryWarning");
        MainDataManager.AddMainAction(Bundles.ReleaseUnused);
    }

    // --- Reporting events for analytics

    public void FBLogEvent(string id, double valueToSum, Dictionary<string, object?> dic)
        => SDKManager.FacebookLogQueue.Enqueue(() => SocialNetwork.LogEvent(id, (float)valueToSum, dic));

    /// <summary>Converts the values to text and writes them as JSON. Stops at a value that can't be converted, and
    /// returns the values before it.</summary>
    public static string DicToJson(Dictionary<string, object?> dic)
    {
        var texts = new Dictionary<string, string?>();
        Guard.Run(() =>
        {
            foreach (var (key, value) in dic)
                texts.Add(key, Convert.ToString(value, CultureInfo.InvariantCulture));
        });
        return Utils.ToJson(texts)!;
    }
}
