using System.Collections;

namespace Larkfield;

// The popup that covers the screen during requests, actions that run at certain times of day, and the text about the
// state of the network.
public partial class MainDataManager
{
    /// <summary>The start of the text that is shown while the connection is being checked ("Checking the
    /// network...").</summary>
    public const string PREFIX_CHECK_NETWORK_TEXT = "네트워크 확인 중입니다...";

    static int loading_cnt, answeredInFrame = -1;

    public static string? PREV_LOADING_INDICATOR_TEXT, CURRENT_LOADING_INDICATOR_TEXT;

    List<OnTimeAction>? onTimeActions;
    internal IEnumerable<string> TimedKeys => (onTimeActions ?? []).Select(a => a.timeKey);

    /// <summary>Whether the loading indicator must stay hidden, because the player is being asked whether to
    /// reconnect.</summary>
    internal bool isCheckLoadingIndicatorText;
    internal string? loadingIndicatorText;

    public class OnTimeAction
    {
        /// <summary>The key of a time condition, such as opening hours. `action` runs when the condition becomes
        /// true.</summary>
        public string timeKey = "";
        public Action action = () => { };

        /// <summary>Whether the condition `timeKey` was met at the last check.</summary>
        public bool lastStatus;
    }

    /// <summary>Counts a request as started or finished. The loading popup covers the screen while any request is
    /// running. A double click doesn't repeat the request, even if the reply arrives before its second half.</summary>
    public static void StartLoading(bool start, bool alphaAnim)
    {
        if (start)
            Pointers.IgnoreSecondClick();
        else
            answeredInFrame = Clock.Frame;
        CountLoading(start, alphaAnim);
    }

    /// <summary>Whether a request that covered the screen has been answered in this frame. What changes now is the player's own
    /// doing, and he can't be about to click.</summary>
    internal static bool IsPlayerAnswered => answeredInFrame == Clock.Frame;

    /// <summary>Counts the loading of a list's rows as started or finished. Unlike `StartLoading`, it ignores no clicks,
    /// so that the player can turn pages quickly.</summary>
    internal static void CountLoading(bool start, bool alphaAnim)
    {
        loading_cnt = Math.Max(0, loading_cnt + (start ? 1 : -1));
        // After the end of the session nothing is answered any more, and the cover would lie over the dialog that says so.
        var hasEnded = instance.OrNull() is { Enabled: false };
        PopupManager.showLoadingPopup(loading_cnt > 0 && !IsAskingReconnect && !hasEnded, alphaAnim);
    }

    public static void EndLoading()
    {
        loading_cnt = 0;
        PopupManager.showLoadingPopup(false, false);
    }

    public static bool IsLoading() => loading_cnt > 0;

    public static void DelayUnloadSceneIStatic(string sceneName) => Scenes.Unload(sceneName);

    /// <summary>Runs the action each time a time condition becomes true, for example at an opening hour. `s` is the
    /// condition's key in the table TIME_CONDITION. Can be called from any thread.</summary>
    public void AddOnTimeAction(string s, Action a) => AddMainAction(() =>
    {
        var entry = new OnTimeAction { timeKey = s, action = a, lastStatus = TimerUtil.CheckKey(s) };
        if (onTimeActions != null)
        {
            onTimeActions.Add(entry);
            return;
        }
        onTimeActions = [entry];
        StartRoutine(checkOnTime());
    });

    /// <summary>Prevents time conditions that are already true from running their actions. They run when the conditions
    /// become true again.</summary>
    internal void PassOverOpenTimes() => onTimeActions?.ForEach(entry => entry.lastStatus = TimerUtil.CheckKey(entry.timeKey));

    // Checks the time conditions at each full minute of the server's time, and runs the actions of those that have become
    // true.
    IEnumerator checkOnTime()
    {
        while (instance.Alive())
        {
            yield return new WaitRealSeconds((float)(60 - TimerUtil.getServerZoneTime().TimeOfDay.TotalSeconds % 60));
            foreach (var entry in onTimeActions!.ToArray())
            {
                var holds = TimerUtil.CheckKey(entry.timeKey);
                if (holds && !entry.lastStatus)
                    Guard.Run(entry.action);
                entry.lastStatus = holds;
            }
        }
    }

    /// <summary>Hides the loading indicator while the reconnect popup is open. Keeps its text, which is shown again
    /// when the player tries to reconnect.</summary>
    internal IEnumerator checkLoadingIndicator()
    {
        while (isCheckLoadingIndicatorText)
        {
            if (LoadingIndicatorController.s_instance.OrNull() is { } indicator && indicator.IsActive())
            {
                var text = indicator.IsCheckNetworkText() ? PREV_LOADING_INDICATOR_TEXT : CURRENT_LOADING_INDICATOR_TEXT;
                if (!string.IsNullOrEmpty(text))
                {
                    loadingIndicatorText = text;
                    indicator.Hidden();
                }
            }
            yield return null;
        }
    }
}
