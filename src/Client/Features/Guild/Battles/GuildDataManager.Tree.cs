using RC;

namespace Larkfield;

// The tree in the guild's town: members care for it, make it grow and collect its rewards.
public partial class GuildDataManager
{
    const string TreeReward = "GUILD_TREE_REWARD", TreeLove = "GUILD_LOVE";

    rk.UserGuildTree guild_tree_info = new();

    public event EventManager.VoidDelegate? onGuildTreeUpdate;

    /// <summary>Whether the guild's tree has reached a new level, but the visual effect for it hasn't been played
    /// yet.</summary>
    public bool IS_GET_TREE_LEVEL_UP_MSG { get; set; }

    public rk.UserGuildTree getGuildTreeInfo() => guild_tree_info;
    public void setGuildTreeInfo(rk.UserGuildTree tree) => guild_tree_info = tree;

    public void loadGuildTree(Action? cb) => LoadTree(cb);

    void LoadTree(Action? cb, bool isCovered = false)
        => guild.get_guild_tree(Server, userGuild.GUILD_SEQ, OnCoveredReply<guild.get_guild_tree_res>(reply =>
    {
        if (reply.result)
        {
            guild_tree_info = reply.info ?? new();
            guild_tree_info.TREE_DONATE_GLD = SettingProvider.GlobalSetting.GUILD_TREE_DONATION_UNIT;
            guild_tree_info.DECREASE_LEVEL_UP_TIME = SettingProvider.GlobalSetting.GUILD_TREE_DONATION_UNIT_TIME;
            onGuildTreeUpdate.Raise();
        }
        cb?.Invoke();
    }, isCovered: isCovered));

    public void ApplyGuildTreeLove(int action_idx, Action? cb) => guild.apply_guild_tree_love(Server, userGuild.GUILD_SEQ,
        action_idx, OnCoveredReply<guild.apply_guild_tree_love_res>(reply =>
    {
        if (!reply.result)
            return;
        if (TreeCounter(TreeLove) is { } row)
            MainDataManager.tryCntMgr?.getTryCount(row.TRY_CNT_IDX, Cover() + (() => LoadTree(null, isCovered: true)));
        cb?.Invoke();
    }));

    public void GuildTreeDonate(int donate_gold, Action? cb) => guild.guild_tree_donate(Server, userGuild.GUILD_SEQ, donate_gold,
        OnCoveredReply<guild.guild_tree_donate_res>(reply => OnTreeChanged(reply.result, cb)));

    public void GuildTreeLevelUp(Action? cb) => guild.guild_tree_level_up(Server, userGuild.GUILD_SEQ,
        OnCoveredReply<guild.guild_tree_level_up_res>(reply => OnTreeChanged(reply.result, cb)));

    void OnTreeChanged(bool isDone, Action? cb)
    {
        if (!isDone)
            return;
        LoadTree(null, isCovered: true);   // Until then, the page offers the same again.
        cb?.Invoke();
    }

    public void GetTreeReward()
    {
        if (IsJoinGuildToday())
            MainDataManager.Toast(RkErrors.ErrString[RkErrors.ERR_CODE_CANNOT_TREE_REWARD_JOIN_TODAY]);
        else if (TreeCounter(TreeReward) is not { } row)
            return;
        else if (!HasTriesLeft(row))
            MainDataManager.Toast(RkErrors.ErrString[RkErrors.ERR_CODE_GUILD_TREE_ALREADY_RECEIVED]);
        else
            guild.get_guild_tree_reward(Server, OnCoveredReply<guild.get_guild_tree_reward_res>(reply =>
            {
                if (!reply.result)
                    return;
                if (MainDataProvider.getItemProvider()?.getInfo(reply.item_idx) is { } item)
                    PopupManager.showAlertPopup2(L.T("보상 획득"), rk.Texts.Fill("보상으로 {0}을 받았습니다.\n우편함을 확인해주세요.",
                        item.ITEM_NAME));
                MainDataManager.tryCntMgr?.LoadTryCount(row.TRY_CNT_IDX, false, null, null);
            }));
    }

    public bool isTreeReceivable() => userGuild.GUILD_SEQ != 0 && !IsJoinGuildToday()
        && TreeCounter(TreeReward) is { } row && HasTriesLeft(row);

    public List<rk.GuildTreeAction> getGuildTreeActionList()
        => MainDataProvider.getGuildTreeActionProvider()?.getList().FindAll(row => row.TREE_ACTION_NAME != null) ?? [];

    static rk.TryCnt? TreeCounter(string key) => MainDataProvider.getTryCountProvider()?.getInfoByKey(key);

    static bool HasTriesLeft(rk.TryCnt row) => !(MainDataManager.tryCntMgr?.GetInfo(row.TRY_CNT_IDX)?.CNT >= row.CNT);
}
