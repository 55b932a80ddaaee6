namespace Larkfield;

// Resumes a session after its link was lost. Once the player agrees or a countdown ends, a new socket sends the cookie
// and the number of bytes received. The server answers with its own number, and both sides resend what is missing.
public sealed partial class SocketManager
{
    /// <summary>Whether a lost link is being replaced and the new one isn't running yet.</summary>
    public volatile bool IsProcessingReconnect;

    int tryReconnectCount;
    // Whether a reconnection is in progress that the player has agreed to. Ends when it succeeds or the player is asked
    // again.
    bool isConnectingAgain;
    // when the client last asked the server to resume the session (RESYN packet); 0 if no answer is pending
    long resyncTime;

    public int GetTryReconnectCount() => tryReconnectCount;

    /// <summary>Starts to reconnect after a link was lost. Returns false if this is already in progress or the session
    /// has ended.</summary>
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

    // Waits for the old receiver thread to end, because it may still be counting received bytes.
    bool IsOldReceiverDone() => threadReceiver?.Join(CONNECT_TIMEOUT_MILLISEC) ?? true;

    bool SendRESYN()
    {
        if (!isSetCookie())
            return Begin();
        resyncTime = Environment.TickCount64;
        Log.Info($"[CTRL_RESYN] cookie:{Digest(cookie)}, totalReceivedPacketCount:{totalReceivedServerPacketCount}");
        return runThread(TCPPacket.EncodeRESYN(cookie, totalReceivedServerPacketCount));
    }

    // Called when the server has resumed the session. Resends all unacknowledged data before anything new.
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

    /// <summary>Called when the player declines to reconnect. Closes the streams of all connections.</summary>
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

    /// <summary>Checks whether the server's answers are overdue. The sender thread calls this at least once per
    /// second.</summary>
    internal void CheckAnswers()
    {
        lock (lockObj)
        {
            // While a RESYN request is pending, the server can't answer any other.
            if (resyncTime == 0)
                CheckOpenings();
            else if (IsOverdue(resyncTime))
            {
                Log.Error("The server doesn't answer the request to go on with the session.");
                socketClose();   // Closing the link makes the game ask the player to reconnect again.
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
