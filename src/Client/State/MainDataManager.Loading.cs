using System.Collections;

namespace Larkfield;

// Loading covers for requests, time-triggered actions, and the network status text.
public partial class MainDataManager
{
    /// <summary>The start of the text that is shown while the connection is being checked ("Checking the
    /// network...").</summary>
    public const string PREFIX_CHECK_NETWORK_TEXT = "네트워크 확인 중입니다...";

    static int loading_cnt;

    public static string? PREV_LOADING_INDICATOR_TEXT, CURRENT_LOADING_INDICATOR_TEXT;

    List<OnTimeAction>? onTimeActions;
    internal IEnumerable<string> TimedKeys => (onTimeActions ?? []).Select(a => a.timeKey);

    /// <summary>Whether to keep the loading indicator hidden, while the reconnect popup is open.</summary>
    internal bool isCheckLoadingIndicatorText;
    internal string? loadingIndicatorText;

    public class OnTimeAction
    {
        /// <summary>The key of a row in the table of time conditions, such as opening hours. The action runs when this
        /// condition becomes true.</summary>
        public string timeKey = "";
        public Action action = () => { };

        /// <summary>Whether the time condition was met at the last check.</summary>
        public bool lastStatus;
    }

    /// <summary>Counts a request as started or finished. The loading popup covers the screen while any request is
    /// running.</summary>
    public static void StartLoading(bool start, bool alphaAnim)
    {
        loading_cnt = Math.Max(0, loading_cnt + (start ? 1 : -1));
        PopupManager.showLoadingPopup(loading_cnt > 0 && !IsAskingReconnect, alphaAnim);
    }

    public static void EndLoading()
    {
        loading_cnt = 0;
        PopupManager.showLoadingPopup(false, false);
    }

    public static bool IsLoading() => loading_cnt > 0;

    public static void DelayUnloadSceneIStatic(string sceneName) => Scenes.Unload(sceneName);

    /// <summary>Runs the action each time the time condition with the key `s` becomes true, for example at an opening
    /// hour. Can be called from any thread.</summary>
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

    // Checks the time conditions at each full minute and runs the actions of those that have become true.
    IEnumerator checkOnTime()
    {
        yield return new WaitRealSeconds((float)(60 - Clock.Now.TimeOfDay.TotalSeconds % 60));
        while (instance.Alive())
        {
            foreach (var entry in onTimeActions!.ToArray())
            {
                var holds = TimerUtil.CheckKey(entry.timeKey);
                if (holds && !entry.lastStatus)
                    Guard.Run(entry.action);
                entry.lastStatus = holds;
            }
            yield return new WaitRealSeconds(60);
        }
    }

    /// <summary>Hides the loading indicator while the reconnect popup is open, and stores its last text for the next
    /// attempt.</summary>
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
