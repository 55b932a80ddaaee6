/*
 * Lets players look at the guild's tree, care for it, start its growth and shorten that growth
 * with donations. The components don't call each other; they share the tree record held by the
 * guild data manager. A donation is first entered step by step into that record, as an amount and
 * the seconds it saves, and GuildTreeDonate then sends only the amount. The countdown reads the
 * same record when it starts, so it must be restarted to follow a changed end time.
 */
namespace Larkfield;

/// <summary>Shows the level of the guild's tree and how much affection its members have given it.</summary>
public class GuildTreeController : Component
{
    public SceneObject? guildTreeTip;
    public DataMapper? dm;

    static GuildDataManager? Guilds => MainDataManager.getGuildDataManager();

    protected override void OnEnabled()
    {
        if (!dm.Alive())
            dm = GetComponent<DataMapper>();
        // Shows the tree that is already held, so that the display has data while the load below
        // runs.
        SetGuildTreeInfo();
        Guilds?.loadGuildTree(null);
        guildTreeTip.OrNull()?.SetActive(false);
    }

    public void SetGuildTreeInfo()
    {
        if (dm.Alive() && Guilds?.getGuildTreeInfo() is { } tree)
            dm.setData(tree);
    }

    public void GetReward() => Guilds?.GetTreeReward();

    /// <summary>Shows the tip about the guild tree. A touch closes it.</summary>
    public void ShowTip()
    {
        if (!guildTreeTip.Alive())
            return;
        guildTreeTip.SetActive(true);
        // An existing UIButtonHandler means that closing is already wired, so showing the tip
        // again adds no second one.
        if (guildTreeTip.GetComponent<UIButtonHandler>().Alive())
            return;
        guildTreeTip.AddComponent<UIButtonHandler>().handler = () => guildTreeTip.SetActive(false);
    }
}

/// <summary>A button for one of the actions that care for the guild tree.</summary>
public class GuildTreeCareController : Component
{
    public void onClicked()
    {
        var guilds = MainDataManager.getGuildDataManager();
        if (this.Bound<rk.GuildTreeAction>() is not { } action || guilds?.getGuildTreeInfo() is not { } tree
            || MainDataProvider.getTryCountProvider()?.getInfoByKey("GUILD_LOVE") is not { } row)
            return;
        var used = MainDataManager.getTryCountDataManager()?.GetInfo(row.TRY_CNT_IDX);
        // Points that still fit. With a maximum of 100 and 95 given, room is 5: an action worth 10
        // first warns of the excess, and the final toast reports +5.
        var room = SettingProvider.GlobalSetting.GUILD_TREE_LOVE_MAX_VALUE - tree.TREE_LOVE;
        // A player without a counter passes, since comparing null gives false. A used-up counter
        // blocks only until its reset time.
        if (used?.CNT >= row.CNT && TimerUtil.getLeftToResetTime(used.RESET_AT) > TimeSpan.Zero)
            MainDataManager.Toast(RkErrors.ErrString[RkErrors.ERR_CODE_GUILD_LOVE_TRY]);
        else if (room <= 0)
            MainDataManager.Toast(L.T("애정도가 MAX 입니다. 더 이상 애정도를 줄 수 없습니다."));
        else if (room < action.INCREASE_LOVE)
            PopupManager.showConfirmPopup2(L.T("티아란의 나무 관리"), L.T(action.POPUP_TEXT),
                L.T("애정도가 초과됩니다. 초과되는 애정도는 적용되지 않습니다."), Care);
        else
            PopupManager.showConfirmPopup(L.T("티아란의 나무 관리"), L.T(action.POPUP_TEXT), Care);

        // Runs only once the player has confirmed. An action with an empty cost type skips the
        // cost check.
        void Care()
        {
            if (!string.IsNullOrEmpty(action.COST_TYPE) && !CostUtil.checkCostAndGo(action.COST_TYPE, action.COST_VALUE))
                return;
            guilds.ApplyGuildTreeLove(action.TREE_ACTION_IDX, () => MainDataManager.Toast(L.T(action.DIRECTION_TEXT)
                + rk.Texts.Fill("\n애정도 +{0}", Math.Min(room, action.INCREASE_LOVE))));
        }
    }
}

/// <summary>The buttons that start the guild tree's growth and shorten it by donating gold.</summary>
public class GuildTreeGrowthController : Component
{
    // A gold donation that saves at most this many seconds of the guild tree's growth is always accepted. A larger one
    // must not save more than the time that is left.
    const int LeastCut = 60;

    static GuildDataManager Guilds => MainDataManager.getGuildDataManager()!;
    static rk.UserGuildTree Tree => Guilds.getGuildTreeInfo();
    static int Unit => SettingProvider.GlobalSetting.GUILD_TREE_DONATION_UNIT;
    static int UnitTime => SettingProvider.GlobalSetting.GUILD_TREE_DONATION_UNIT_TIME;

    static void Tell(string text) => MainDataManager.Toast(L.T(text));

    /// <summary>
    /// LEVELUP_TIME is in minutes, so 150 is shown as 2 hours and 30 minutes. At the last level
    /// there is no next row and the press does nothing.
    /// </summary>
    public void GuildTreeLevelUp()
    {
        if (Tree.NEXT_TREE is not { } next)
            return;
        if (Guilds.getUserGuildMember() is null or { STAFF_LEVEL: < 1 })
            Tell("길드마스터 또는 부길드마스터만 가능합니다.");
        else if (Guilds.getUserGuild()?.LEVEL < next.OPEN_LEVEL)
            MainDataManager.Toast(rk.Texts.Fill("길드 레벨이 {0} 이상이어야 합니다.", next.OPEN_LEVEL));
        else
            PopupManager.showConfirmPopup(L.T("티아란의 나무 레벨업"),
                rk.Texts.Fill("티아란의 나무를 Lv.{0}로 성장하시겠습니까?\n필요 성장 시간 : {1}시간 {2}분 00초\n", next.TREE_IDX,
                    next.LEVELUP_TIME / 60, next.LEVELUP_TIME % 60),
                () =>
                {
                    // Checked on consent rather than when the question opens, so it sees the
                    // guild's funds at that moment.
                    if (CostUtil.checkGuildCost(next.LEVELUP_TYPE, next.LEVELUP_VALUE))
                        Guilds.GuildTreeLevelUp(null);
                    else
                        Tell(RkErrors.ErrString[RkErrors.ERR_CODE_GUILD_LACK_OF_GUILD_RESOURCE]);
                });
    }

    /// <summary>
    /// Reading this also shows a toast when the answer is false, so read it once per action. Any
    /// status other than "N" counts as growing.
    /// </summary>
    static bool IsGrowing
    {
        get
        {
            if (Tree.LEVEL_UP_STATUS != "N")
                return true;
            Tell("레벨업 중이 아닙니다.");
            return false;
        }
    }

    /// <summary>
    /// Shows a toast when true. With 100 seconds left, an entered saving of 120 is too much, while
    /// 100 or 60 is accepted.
    /// </summary>
    static bool IsExhausted
    {
        get
        {
            var tree = Tree;
            if (tree.DECREASE_LEVEL_UP_TIME <= LeastCut || tree.GrowthLeft.TotalSeconds >= tree.DECREASE_LEVEL_UP_TIME)
                return false;
            Tell("더 이상 성장 가속화시킬 수 없습니다.");
            return true;
        }
    }

    public void GuildTreeDonatePopup()
    {
        if (IsGrowing)
            PopupManager.showPopup("GuildTreeDonatePopup");
    }

    public void AddGuildTreeDonateResource()
    {
        if (!CostUtil.checkCost("GLD", Unit))
            Tell(RkErrors.ErrString[RkErrors.ERR_CODE_COMMON_NOT_ENOUGH_COST]);
        else if (!IsExhausted)
            Change(+1);
    }

    public void MinusGuildTreeDonateResource()
    {
        // Refuses a step only if it takes the amount below one unit and the saving below LeastCut.
        // At 1000 per unit and 60 seconds each, a total of 1000 and 60 would drop to 0 and 0, so
        // it stays.
        if (Tree.TREE_DONATE_GLD - Unit < Unit && Tree.DECREASE_LEVEL_UP_TIME - UnitTime < LeastCut)
            Tell("최소 금액 이하로는 내릴 수 없습니다.");
        else
            Change(-1);
    }

    /// <summary>
    /// Amount and seconds must move together, since one is sent and the other is what the limits
    /// and the display use.
    /// </summary>
    void Change(int units)
    {
        var tree = Tree;
        tree.TREE_DONATE_GLD += units * Unit;
        tree.DECREASE_LEVEL_UP_TIME += units * UnitTime;
        Guilds.setGuildTreeInfo(tree);
        GetComponent<DataMapper>().OrNull()?.setData(tree);
    }

    public void GuildTreeDonate()
    {
        if (!IsGrowing || IsExhausted)
            return;
        // Close the popup after the donation. Otherwise, each further press of Enter would donate again.
        var close = PopupManager.CloserOfFront();
        // The closer was taken before this request, so it belongs to the popup in front at the
        // press, not to one opened while the reply was under way.
        Guilds.GuildTreeDonate(Tree.TREE_DONATE_GLD, () =>
        {
            close();
            Tell("가속화에 성공하여 시간이 단축되었습니다.");
        });
    }
}

/// <summary>Shows the guild tree's remaining growth time as a countdown and a bar.</summary>
public class GuildTreeLevelingController : Component
{
    protected override void OnEnabled() => TimerStart();
    protected override void OnDisabled() => TimerStop();

    public void TimerStart()
    {
        if (GetComponent<TimerController>() is not { } timer || MainDataManager.getGuildDataManager()?.getGuildTreeInfo() is not { } tree)
            return;
        var left = tree.GrowthLeft.TotalSeconds;
        // Passes the full time and the part already elapsed, in seconds. For a level of 120
        // minutes with 1800 seconds left, that is 7200 and 5400. Without a next level, only the
        // time left is known.
        if (tree.NEXT_TREE is { } next)
            timer.startTimer(next.LEVELUP_TIME * 60.0, next.LEVELUP_TIME * 60.0 - left);
        else
            timer.startTimer(left);
    }

    public void TimerStop() => GetComponent<TimerController>().OrNull()?.stopTimer();

    public void TimerReset()
    {
        TimerStop();
        TimerStart();
    }
}
