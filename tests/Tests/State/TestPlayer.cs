namespace Larkfield.Tests.State;

/// <summary>Simulates a signed-in player without a server.</summary>
static class TestPlayer
{
    /// <summary>Signs in with a profile, or signs out if it is null.</summary>
    public static void SignIn(rk.UserInfo? profile) => Session.vsession = profile == null ? null : new() { userInfo = profile };

    public static void Hold(this UserInfoDataManager account, string code, long amount)
        => account.Hold(new() { RESOURCE_TYPE = code, ALL_AMT = amount });
    public static void Hold(this UserInfoDataManager account, rk.UserResource resource)
        => account.UpdateUserResource(VLJson.ToJson(resource));

    /// <summary>Runs `load`, which calls a method of the server. A simulated server replies to the call of `method`
    /// with `values`.</summary>
    public static void Load(Action load, string method, params object[] values)
    {
        var (before, server) = (Session.vsession, new TestSession());
        Session.vsession = server;
        try
        {
            using var hub = MainDataManager.instance.Alive() ? null : new IdleHub();
            load();
            server.Answer(method, string.Join(',', values.Select((value, i) => $"\"_{i}\":{VLJson.ToJson(value)}")));
        }
        finally
        {
            Session.vsession = before;
        }
    }

    public static void Own(this ItemDataManager bag, params rk.UserItem[] items) => bag.ReplaceItems(items);

    /// <summary>Loads this PvP record as if the server had sent it. Returns the client's own copy, so that a test sees
    /// how the client changes it.</summary>
    public static rk.UserPvpRecord Fought(rk.UserPvpRecord record)
    {
        var fights = MainDataManager.pvpMgr = new();
        Load(fights.InitUser, "pvp.get_user_pvp_record_info", true, new rk.RankInfo(), record);
        return fights.GetUserPvPRecord()!;
    }

    // Provides an inactive `MainDataManager`, because the client ignores server replies without one.
    sealed class IdleHub : IDisposable
    {
        readonly SceneObject holder = new("Idle hub");

        public IdleHub()
        {
            holder.SetActive(false);
            MainDataManager.instance = holder.AddComponent<MainDataManager>();
        }

        public void Dispose()
        {
            holder.Destroy();
            MainDataManager.instance = null;
        }
    }
}
