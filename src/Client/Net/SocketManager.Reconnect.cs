namespace Larkfield;

// Taking a session up again after its link was lost: the player agrees (or a countdown does), a new socket presents the
// cookie and the count of bytes received, the server answers with its own count, and each side sends the rest again.
public sealed partial class SocketManager
{
    /// <summary>Whether a loss of the link is being dealt with and the new link doesn't run yet.</summary>
    public volatile bool IsProcessingReconnect;

    int tryReconnectCount;
    bool isConnectingAgain;   // from the player's consent until a link runs, or he is asked again
    long resyncTime;          // while the server owes the answer to a RESYN

    public int GetTryReconnectCount() => tryReconnectCount;

    /// <summary>Begins to reconnect after a lost link. Returns false when that is under way already or the session is
    /// over.</summary>
    internal bool TakeUpLoss(VirtualTCPThread2 link)
    {
        lock (threadLock)
        {
            if (IsProcessingReconnect || th != link || isClosed || connectFailedCode != null)
                return false;
            return IsProcessingReconnect = true;
        }
    }

    public void ChangeNetwork()
    {
        Log.Info($"[ChangeNetwork] {IsProcessingReconnect}");
        if (!IsProcessingReconnect)
            socketClose();
    }

    public void RunThreadReconnector()
    {
        lock (threadLock)
        {
            if (isConnectingAgain || th != null)
                return;
            isConnectingAgain = true;
            threadReconnector = NetCommon.StartThread("Reconnector", workReconnector);
        }
    }

    void workReconnector()
    {
        if (reconnect() && SendRESYN())
            Log.Info("after socketManager.ReRunThread()");
        else if (!isClosed)
        {
            Log.Error("Reconnect Error!");
            lock (threadLock)
                IsProcessingReconnect = isConnectingAgain = false;
            ShowConfirmReconnect();
        }
        Log.Info("workReconnector DONE");
    }

    bool reconnect()
    {
        if (Reachability() != 0)
            Thread.Sleep(NETWORK_THREAD_SLEEP_MILLISEC);
        Log.Info($"[SocketManager.Reconnect] start {Reachability()}");
        tryReconnectCount++;
        return IsNetworkBack() && IsOldReceiverDone() && Init(server, port, isReconnect: true) && Connect();
    }

    static int Reachability() => MainDataManager.instance != null ? MainDataManager.instance.GetNetworkReachability() : 0;

    static bool IsNetworkBack()
    {
        for (var attempt = 1; attempt <= 3; attempt++)
        {
            if (Reachability() != 0)
                return true;
            Log.Info($"[SocketManager.Reconnect] Network Not Reachable. tryCount: {attempt}");
            Thread.Sleep(NETWORK_THREAD_SLEEP_MILLISEC);
        }
        return false;
    }

    // Waits for the old receiver to end. It may still pass a packet to a slow reader, and before that the count of
    // received bytes isn't final.
    bool IsOldReceiverDone() => threadReceiver?.Join(CONNECT_TIMEOUT_MILLISEC) ?? true;

    bool SendRESYN()
    {
        if (!isSetCookie())
            return Begin();
        resyncTime = Environment.TickCount64;
        Log.Info($"[CTRL_RESYN] cookie:{Digest(cookie)}, totalReceivedPacketCount:{totalReceivedServerPacketCount}");
        return runThread(TCPPacket.EncodeRESYN(cookie, totalReceivedServerPacketCount));
    }

    // Called when the server has resumed the session: sends again what it hasn't acknowledged, before anything new.
    void Reconnected(ulong cookie)
    {
        SetCookie(cookie);
        lock (lockObj)
        {
            if (th is not { } link)
                return;
            lock (bufferWriteLock)
            {
                foreach (var slice in bufferWrites)
                    link.Send(slice, isForce: true);
                if (bufferWrites.Count > 0)
                    Log.Error(
                        $"[SocketManager.Reconnected] bufferWrites.Count:{bufferWrites.Count}, length:{bufferWrites.Sum(slice => (long)slice.count)}");
            }
            link.SetReady();
            foreach (var connection in connections)
                if (connection != null)
                    connection.isRequestSent = false;
            SendRequests(link);
            resyncTime = 0;
        }
        MainDataManager.AddMainAction(MainDataManager.HideReconnectText);
        Log.Info("Reconnected DONE");
    }

    /// <summary>Called when the player doesn't want to reconnect: ends the streams of all connections.</summary>
    public void ReconnectFailed()
    {
        for (var id = 0; id < connections.Length; id++)
            Interlocked.Exchange(ref connections[id], null)?.sessionRead2.Close();
    }

    internal void ShowConfirmReconnect() => MainDataManager.AddMainAction(() =>
    {
        InitLatestReceivedPongDateTime();
        if (!isClosed && MainDataManager.instance != null)
            MainDataManager.instance.ShowConfirmReconnect();
    });

    /// <summary>Looks for answers that are overdue; the sender thread calls this at least once a second.</summary>
    internal void CheckAnswers()
    {
        lock (lockObj)
        {
            // While a RESYN is under way, only that can be overdue: the requests were lost with the link, and their
            // time-out starts again when they are sent again.
            if (resyncTime == 0)
                CheckOpenings();
            else if (IsOverdue(resyncTime))
            {
                Log.Error("The server doesn't answer the request to go on with the session.");
                socketClose();   // this link is as good as lost: the player is asked again
            }
        }
    }

    void CheckOpenings()
    {
        foreach (var connection in connections)
        {
            if (connection is not { sessionConnected: false, isRequestSent: true, request: not null }
                || !IsOverdue(connection.requestTime))
                continue;
            connection.request = null;
            Log.Error("The server doesn't answer the request to open a connection.");
            ConnectFailed(ConnectErrCode.NOT_CONNECTED, NoAnswer);
            return;
        }
    }

    static bool IsOverdue(long since) => Environment.TickCount64 - since > CONNECT_TIMEOUT_MILLISEC;
}
