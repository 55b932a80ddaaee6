using System.Collections;

namespace Larkfield;

// Waiting: requests that cover the screen, actions at full minutes, and the text about the network.
public partial class MainDataManager
{
    /// <summary>The beginning of the wait indicator's text while the connection is checked.</summary>
    public const string PREFIX_CHECK_NETWORK_TEXT = "네트워크 확인 중입니다...";

    static int loading_cnt;

    public static string? PREV_LOADING_INDICATOR_TEXT, CURRENT_LOADING_INDICATOR_TEXT;

    List<OnTimeAction>? onTimeActions;
    internal IEnumerable<string> TimedKeys => (onTimeActions ?? []).Select(a => a.timeKey);

    /// <summary>Whether `checkLoadingIndicator` goes on. The reconnect popup sets it before starting that, and clears
    /// it to end it.</summary>
    internal bool isCheckLoadingIndicatorText;
    internal string? loadingIndicatorText;

    public class OnTimeAction
    {
        /// <summary>The key of the time condition.</summary>
        public string timeKey = "";
        public Action action = () => { };

        /// <summary>Whether the condition held at the last look.</summary>
        public bool lastStatus;
    }

    /// <summary>Counts a request in or out; while there is one, the loading popup covers the screen.</summary>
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

    /// <summary>Runs the action each time the condition of this key begins to hold. Any thread.</summary>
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

    /// <summary>Marks the conditions that hold already, so that their actions wait until they begin to hold again.
    /// Called when the server's time is first known, because the actions are added before.</summary>
    internal void PassOverOpenTimes() => onTimeActions?.ForEach(entry => entry.lastStatus = TimerUtil.CheckKey(entry.timeKey));

    // Runs actions at each full minute.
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

    /// <summary>Keeps the wait indicator hidden while the reconnect popup is up, and stores its last text for the next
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
