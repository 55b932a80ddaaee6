using System.Diagnostics;
using System.Text.Json.Nodes;

namespace Larkfield;

/// <summary>Starts the publisher's crash reporter.</summary>
public class HalvernCrash : SDKComponent
{
    public string CrittercismAndroidAppID = ServiceKeys.Current.crashAppIdAndroid;
    public string CrittercismiOSAppID = ServiceKeys.Current.crashAppIdIos;

    public override void Init() => HVCrash.Init("ardent", CrittercismAndroidAppID);
}

/// <summary>The functions of the crash reporter. Most have no effect before `Init`.</summary>
public static class HVCrash
{
    public static void Init(string gameCode, string crittercismAppID) => HVCrashAndroid.Init(gameCode, crittercismAppID);
    public static void SetLastCrashReportPopup(bool isLastCrashReportPopup)
        => HVCrashAndroid.Switch("setPopup", isLastCrashReportPopup);
    public static void SetLogging(bool isLogging) => HVCrashAndroid.Switch("setLogging", isLogging);
    public static void SetUserKey(string userKey) => HVCrashAndroid.Plugin?.Call("setUserKey", userKey);
    public static bool GetOptOut() => HVCrashAndroid.Plugin?.Call<bool>("getOptOutStatus") ?? false;
    public static void SetOptOut(bool s) => HVCrashAndroid.Plugin?.Call("setOptOutStatus", s);
    public static void SetValue(string key, string value)
        => HVCrashAndroid.Plugin?.Call("setMetadata", new JsonObject { [key] = value });
    public static void LeaveBreadcrumb(string breadcrumb) => HVCrashAndroid.Plugin?.Call("leaveBreadcrumb", breadcrumb);
    public static void LogHandledException(Exception e) => HVCrashAndroid.Report("_logHandledException", e);

    public static void SetMetadata(string[] keys, string[] values)
    {
        if (keys.Length != values.Length)
        {
            Console.Error.WriteLine("HVCrash.SetMetadata given arrays of different lengths");
            return;
        }
        for (var i = 0; i < keys.Length; i++)
            SetValue(keys[i], values[i]);
    }
}

/// <summary>Sends uncaught and logged exceptions to the crash reporter.</summary>
public static class HVCrashAndroid
{
    const string HVCRASH_JAVA_CLASS = "net.halvern.crash.impl.CrashReportMotivePlugin",
        THROWABLE_CLASS = "net.halvern.crash.impl.ThrowableMotive";
    const string AheadOfTimeBackend = "AOT";

    static NativeClass? mHVCrashPlugin;
    static bool isInitialized;

    internal static NativeClass? Plugin => isInitialized ? mHVCrashPlugin : null;

    static object Activity => NativeClass.Find("com.halvern.ardentVL.VLMainActivity").Target;

    public static void Init(string gameCode, string appId)
    {
        if (Platform.Name != "Android")
            Console.Error.WriteLine("HVCrashAndroid only supports the Android platform. HVCrash will not be enabled");
        else if (isInitialized)
            Console.Error.WriteLine("HVCrash is already initialized.");
        else
            Start(gameCode, appId);
    }

    static void Start(string gameCode, string appId)
    {
        Log.Info("Initializing HVCrash with gameCode = " + gameCode);
        if (!NativeClass.Exists(HVCRASH_JAVA_CLASS))
        {
            Console.Error.WriteLine("HVCrash failed to initialize.  Unable to find class " + HVCRASH_JAVA_CLASS);
            return;
        }
        mHVCrashPlugin = NativeClass.Find(HVCRASH_JAVA_CLASS);
        mHVCrashPlugin.Call("setMotiveScriptingBackend", Activity, AheadOfTimeBackend);
        mHVCrashPlugin.Call("initialize", Activity, gameCode, appId);
        AppDomain.CurrentDomain.UnhandledException += OnUncaught;
        Log.Written += OnLogLine;
        isInitialized = true;
        mHVCrashPlugin.Call("setMotiveVersion", Activity, Platform.EngineVersion);
    }

    internal static void Forget()
    {
        AppDomain.CurrentDomain.UnhandledException -= OnUncaught;
        Log.Written -= OnLogLine;
        isInitialized = false;
    }

    internal static void Switch(string method, bool on)
    {
        if (NativeClass.Exists(HVCRASH_JAVA_CLASS))
            NativeClass.Find(HVCRASH_JAVA_CLASS).Call(method, Activity, on);
    }

    internal static void OnUncaught(object sender, UnhandledExceptionEventArgs e)
    {
        Console.Error.WriteLine("HVCrashAndroid._OnUnresolvedExceptionHandler");
        if (e.ExceptionObject is Exception exception)
            Report("_logCrashException", exception);
    }

    // Runs on the thread that logs. Never log an error here, because it would be reported again without end.
    static void OnLogLine(LogLine line)
    {
        if (line.Level != LogLevel.Exception || Plugin is not { } plugin)
            return;
        Console.Error.WriteLine("HVCrashAndroid._OnDebugLogCallbackHandler");
        try
        {
            if (string.IsNullOrEmpty(line.Stack))
                plugin.Call("_logCrashException", line.Text, line.Text, "");
            else
                plugin.Call("_logCrashException",
                    NativeClass.Find(THROWABLE_CLASS).Call("createMotiveException", line.Text, line.Stack));
        }
        catch (Exception e)
        {
            Console.Error.WriteLine("Unable to log a crash exception to HVCrash to to an unexpected error: " + e);
        }
    }

    /// <summary>Passes an exception and its stack trace to the crash report plugin. `method` is the plugin's method to
    /// call.</summary>
    internal static void Report(string method, Exception e)
    {
        if (Plugin is not { } plugin)
            return;
        var frames = new StackTrace(e, fNeedFileInfo: true).GetFrames();
        if (frames.Length == 0)
        {
            plugin.Call(method, e.GetType().Name, e.Message, TraceOf(e));
            return;
        }
        plugin.Call(method, e.GetType().Name, e.Message,
            frames.Select(f => f.GetMethod()?.DeclaringType?.Name ?? "")
                .ToArray(), frames.Select(f => f.GetMethod()?.Name ?? "").ToArray(),
            frames.Select(f => f.GetFileName() ?? "").ToArray(), frames.Select(f => f.GetFileLineNumber()).ToArray());
    }

    static string TraceOf(Exception e)
    {
        if (e.StackTrace == null)
            return "";
        var text = $"{e.GetType().FullName} : {e.Message}\r\n{e.StackTrace}";
        var seen = new HashSet<Exception> { e };
        for (var inner = e.InnerException; inner != null && seen.Add(inner); inner = inner.InnerException)
            text = $"{inner.GetType().FullName} : {inner.Message}\r\n{inner.StackTrace}\r\n{text}";
        return text;
    }
}
