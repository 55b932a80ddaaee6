using System.Collections;
using System.Globalization;
using System.Net;

namespace Larkfield;

// Connects to the selected world and waits in its queue until the player can log in.
public partial class ServerScript
{
    const float DefaultPoll = 5;

    /// <summary>Connects to a world and loads the game data, then runs `callback`. If the world is full, the player
    /// first waits in a queue.</summary>
    public void Connect(bool isMaxUser, long userSeq, int worldId, Action callback)
    {
        callbackAfterResourceLoaded = callback;
        var address = KeyValueStore.GetText("PROXY_SERVER_ADDR");
        if (address == "")
        {
            ShowPopup(null, L.T("서버 접속 중 오류가 발생했습니다. [1]"), null);
            return;
        }
        // Split at the last colon, because an IPv6 address such as "[::1]:8470" contains several.
        var colon = address.LastIndexOf(':');
        var host = address[..Math.Max(0, colon)].Trim('[', ']');
        if (host == "" || !int.TryParse(address[(colon + 1)..], NumberStyles.None, CultureInfo.InvariantCulture, out var port)
            || port > IPEndPoint.MaxPort)
        {
            ShowPopup(null, L.T("서버 접속 중 오류가 발생했습니다. [2]"), null);
            return;
        }
        Log.Info($"Connect {host} {port}");
        LoadingIndicatorController.s_instance.OrNull()?.Show(L.T("Requesting...")!);
        Hub.Connect(host, port, (isConnected, error) =>
        {
            if (!this.Alive())
                return;
            LoadingIndicatorController.s_instance.OrNull()?.Hidden();
            if (!isConnected)
            {
                Log.Error(error ?? "");
                ShowPopup(null, string.IsNullOrEmpty(error) ? L.T("서버 접속 중 오류가 발생했습니다. [3]") : error, null);
            }
            else if (isMaxUser)
                Queue(userSeq, worldId);
            else
                processLogin();
        });
    }

    // --- The queue of a full world

    void Queue(long userSeq, int worldId)
    {
        ReadyUserObject.OrNull()?.SetActive(true);
        RC.user.ready_user(Session.vsession!, userSeq, worldId, (reply, error) =>
        {
            if (!this.Alive() || Hub.IsError(error))
                return;
            ShowCount(reply.readyCount);
            Hub.SetServerScriptObject(Object);
            StartRoutine(getReadyUserCount(reply.waitSec));
        });
    }

    // Shows how many players are ahead in the login queue, until this player may enter. A negative `settingWaitSec`
    // means that the server sends the number without being asked.
    IEnumerator getReadyUserCount(int settingWaitSec)
    {
        var interval = new WaitSeconds(settingWaitSec < 0 ? 1 : settingWaitSec == 0 ? DefaultPoll : settingWaitSec);
        while (!isReadyDone)
        {
            if (settingWaitSec < 0)
                TakeCount(Hub.ReadyUserCount);
            else
                RC.user.get_ready_user_count(Session.vsession!, (reply, error) =>
                {
                    if (!this.Alive() || isReadyDone)
                        return;
                    if (Hub.IsError(error))
                        isReadyDone = true;
                    else
                        TakeCount(reply.readyCount);
                });
            yield return interval;
        }
    }

    void TakeCount(int count)
    {
        if (count < 0)
            return;
        ShowCount(count);
        if (count > 0)
            return;
        isReadyDone = true;
        Hub.EnterWorld(false);
    }

    void ShowCount(int count)
    {
        if (ReadyUserCountLabel.Alive() && ReadyUserCountLabel.text != strEnterWorld)
            ReadyUserCountLabel.text = rk.Texts.Number(count);
    }

    /// <summary>Ends the wait in the queue. Called by `MainDataManager` when the player may enter the world.</summary>
    public void ReadyDone()
    {
        isReadyDone = true;
        if (ReadyUserCountLabel.Alive())
            ReadyUserCountLabel.text = strEnterWorld;
        StartRoutine(Enter());
    }

    IEnumerator Enter()
    {
        yield return new WaitSeconds(1);
        ReadyUserObject.OrNull()?.SetActive(false);
        processLogin();
    }

    // --- Loading the tables, then the player's data

    void processLogin()
    {
        LoadingIndicatorController.s_instance.OrNull()?.Show(strResourceLoading);
        channelOptionBtn.OrNull()?.SetActive(false);
        MainDataProvider.init(() => MainDataManager.AddMainAction(Connected), isRelease);
    }

    void Connected()
    {
        if (this.Alive() && Session.vsession != null)
            Hub.load(() =>
            {
                if (this.Alive())
                    StartRoutine(ResourceLoaded());
            });
    }

    // Continues the login as soon as no other load uses the loading indicator.
    IEnumerator ResourceLoaded()
    {
        while (LoadingIndicatorController.s_instance.OrNull() is { } indicator && indicator.GetText() != strResourceLoading
            && (indicator.IsActive() || MainDataManager.IsAskingReconnect))
            yield return null;
        LoadingIndicatorController.s_instance.OrNull()?.Hidden();
        var next = callbackAfterResourceLoaded;
        callbackAfterResourceLoaded = null;
        next?.Invoke();
    }
}
