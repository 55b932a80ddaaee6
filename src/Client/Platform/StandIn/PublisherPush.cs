using System.Text.Json;
using System.Text.Json.Nodes;
using HalvernS.Internal;

namespace Larkfield;

/// <summary>Simulates push notifications and their settings. Scheduled notifications are shown as toasts while the game
/// runs.</summary>
sealed class PublisherPush
{
    const int Refused = 2;
    static readonly string[] switches = ["notice", "game", "nightNotice"];

    static PublisherState State => PublisherSdk.State;

    static PublisherPush() => Frame.Every(FramePhase.Messages, ShowDue);

    public void hvg_push_sendPushNotification(string message, string? players, int handler) => Send(message, 0, players, handler);
    public void hvg_push_sendPushNotificationWithNotificationId(string message, int notificationId, string? players,
        int handler) => Send(message, notificationId, players, handler);

    static void Send(string message, int notificationId, string? players, int handler) => PublisherSdk.Answer(handler, () =>
    {
        ServiceLog.Write("push", "send", ("message", message), ("notificationId", notificationId),
            ("players", ServiceLog.Json(players)));
        return Reply.Done;
    }, nameof(hvg_push_sendPushNotification));

    public void hvg_push_setUseLocalPushNotification(bool use, int notificationId, int handler)
        => PublisherSdk.Answer(handler, () =>
    {
        if (use)
            State.unusedPushes.Remove(notificationId);
        else
            State.unusedPushes.Add(notificationId);
        return Saved();
    });

    public void hvg_push_getUseLocalPushNotificationList(int handler)
        => PublisherSdk.Answer(handler, () => Reply.With(("use", State.unusedPushes.Count == 0)));

    public int hvg_push_setLocalNotification(int sec, string message, int notificationId, string soundFileName, string? extras)
    {
        State.localPushes.Add(new()
        {
            id = ++State.lastPushId, notificationId = notificationId, due = Clock.Now.UtcDateTime.AddSeconds(sec),
            message = message
        });
        State.Save();
        return State.lastPushId;
    }

    public bool hvg_push_cancelLocalNotification(int id)
    {
        var isThere = State.localPushes.RemoveAll(p => p.id == id) > 0;
        if (isThere)
            State.Save();
        return isThere;
    }

    public void hvg_push_deleteAllNotification()
    {
        State.localPushes.Clear();
        State.Save();
    }

    /// <summary>Sets the push settings. Refusing notices also refuses those at night.</summary>
    public void hvg_push_setAllowPushNotification(int notice, int game, int nightNotice, int handler)
        => PublisherSdk.Answer(handler, () =>
    {
        Take(State.allowPush, notice, game, nightNotice);
        return Saved();
    });

    static void Take(Dictionary<string, int> into, params ReadOnlySpan<int> values)
    {
        for (var i = 0; i < switches.Length; i++)
            if (values[i] != 0)
                into[switches[i]] = values[i];
        if (values[0] == Refused)
            into["nightNotice"] = Refused;
    }

    public void hvg_push_getAllowPushNotification(int handler)
        => PublisherSdk.Answer(handler,
            () => Reply.With([.. switches.Select(s => (s, (JsonNode?)State.allowPush.GetValueOrDefault(s)))]));

    /// <summary>Sets the push settings of several worlds. `list` is a JSON list with an object for each
    /// world.</summary>
    public void hvg_push_setWorldsAllowPushNotification(string? list, int handler) => PublisherSdk.Answer(handler, () =>
    {
        foreach (var element in JsonDocument.Parse(list ?? "[]").RootElement.EnumerateArray())
        {
            var world = DicExtension.Members(element);
            if (!State.worldsAllowPush.TryGetValue(world.GetString("WorldID") ?? "", out var values))
                State.worldsAllowPush[world.GetString("WorldID") ?? ""] = values = [];
            Take(values, world.GetInt("Notice"), world.GetInt("Game"), world.GetInt("NightNotice"));
        }
        return Saved();
    });

    public void hvg_push_getWorldsAllowPushNotification(int handler) => PublisherSdk.Answer(handler, () =>
    {
        var list = new JsonArray();
        foreach (var (world, values) in State.worldsAllowPush)
        {
            var entry = new JsonObject { ["worldId"] = world };
            foreach (var name in switches)
                entry[name] = values.GetValueOrDefault(name);
            list.Add(entry);
        }
        return Reply.With(("worldAllowPushNotificationList", list));
    });

    static Reply Saved()
    {
        State.Save();
        return Reply.Done;
    }

    // Shows due notifications as soon as toasts are available. Includes those that were due while the game was closed.
    static void ShowDue()
    {
        if (Clock.Frame % 60 == 0 && State.localPushes.Count > 0 && PopupManager.mineObject.Alive())
            ShowDue(Clock.Now.UtcDateTime);
    }

    static void ShowDue(DateTime now)
    {
        foreach (var push in State.localPushes.FindAll(p => p.due <= now))
        {
            State.localPushes.Remove(push);
            State.Save();
            if (State.unusedPushes.Contains(push.notificationId) || State.allowPush.GetValueOrDefault("game") == Refused)
                continue;
            ServiceLog.Write("push", "shown", ("id", push.id), ("message", push.message));
            MainActivity.Toast(push.message);
        }
    }
}
