using RC;

namespace Larkfield;

/// <summary>The player's account: profile, resources, mail, NPC relations and current location.</summary>
public partial class UserInfoDataManager : DataManager
{
    public event EventManager.VoidDelegate? onResourceUpdate, onResourceGLDUpdate, onResourceGEMUpdate, onResourceGTKUpdate,
        onResourceTKAUpdate,
        onResourceTKBUpdate, onResourceTKQUpdate, onResourceINVUpdate, onResourceDTKUpdate, onResourceRTKUpdate,
        onPostCntUpdate, onPostReceived,
        onHeroPost, onUserAccountInfoUpdate, onUserNpcUpdate, onStageDone, onAutoBattleChanged, onChannelListUpdate,
        onSelectedUserInfoChanged,
        onHome, onRedIconUpdate, onResourceVRLUpdate;

    /// <summary>The player whose profile was viewed last.</summary>
    public rk.UserInfo? SELECTED_USER { get; set; }

    /// <summary>Whether a tutorial is running. Results and news are delayed until it ends.</summary>
    public bool IS_TUTORIAL_PLAYING { get; set; }

    /// <summary>Returns the player's own profile, or null before the login.</summary>
    public rk.UserInfo? getUserInfo() => Session.vsession?.userInfo;

    /// <summary>Loads the player's data. The game waits for his currencies, but not for his data about NPCs.</summary>
    public override void InitUser()
    {
        loadUserResource(base.InitUser, checkMax: false, showLoading: false);
        LoadAllUserNpc(null);
    }

    /// <summary>Raises the event `name` if it is one of those that screens may raise. Ignores all others.</summary>
    public override void Fire(string? name)
    {
        if (name is not ("onResourceINVUpdate" or "onResourceUpdate" or "onHome" or "onResourceVRLUpdate" or "onRedIconUpdate"))
            return;
        if (name == "onRedIconUpdate" && onRedIconUpdate != null)
            Log.Error("Fire onRedIconUpdate Event");
        base.Fire(name);
    }

    public void loadUserAccountInfo(Action? cbSuccess, Action? cbFail) => user.get_user_info(Server, (reply, error) =>
    {
        if (error != null)
        {
            cbFail?.Invoke();
            return;
        }
        Server.userInfo = reply.info;
        cbSuccess?.Invoke();
        onUserAccountInfoUpdate.Raise();
    });

    /// <summary>Loads the player's account, and covers the screen until then. Use it after a purchase that changes the next
    /// one's price.</summary>
    internal void LoadPaidAccount(Action? cb)
    {
        var uncover = Cover();
        loadUserAccountInfo(uncover + cb, uncover);
    }

    /// <summary>Loads another player's profile. Runs `cb` if the player exists, else `cb2`.</summary>
    public void loadUserInfoBySeq(long user_seq, long hero_idx, Action? cb, Action? cb2)
    {
        MainDataManager.StartLoading(true, true);
        user.get_user_info_by_user_seq(Server, user_seq, hero_idx, (r, error)
            => ShowProfile(error, r.userInfo, r.unitInfo, r.guildInfo, r.arena_rankInfo, r.field_rankInfo, cb, cb2));
    }

    public void loadUserInfoByUnitSeq(long unit_seq, Action? cb, Action? cb2)
    {
        MainDataManager.StartLoading(true, true);
        user.get_user_info_by_unit_seq(Server, unit_seq, (r, error)
            => ShowProfile(error, r.userInfo, r.unitInfo, r.guildInfo, r.arena_rankInfo, r.field_rankInfo, cb, cb2));
    }

    void ShowProfile(APIError? error, rk.UserInfo? found, rk.UnitInfo? hero, rk.Guild? guild, rk.RankInfo? arena,
        rk.RankInfo? field, Action? cb, Action? cb2)
    {
        if (error == null)
            // `Guard.Run` catches errors, so that the loading indicator is always removed afterwards.
            Guard.Run(() => Select(found, hero, guild, arena, field, cb, cb2));
        MainDataManager.StartLoading(false, false);
    }

    void Select(rk.UserInfo? found, rk.UnitInfo? hero, rk.Guild? guild, rk.RankInfo? arena, rk.RankInfo? field,
        Action? cb, Action? cb2)
    {
        if (found is null or { USER_SEQ: 0 })
        {
            cb2?.Invoke();
            return;
        }
        SELECTED_USER = found;
        found.LEADER_UNIT_INFO = hero;
        found.SELECT_USER_GUILD_INFO = guild;
        found.SELECT_USER_ARENA_RANK = arena;
        found.SELECT_USER_FIELD_RANK = field;
        onSelectedUserInfoChanged.Raise();
        cb?.Invoke();
    }
}
