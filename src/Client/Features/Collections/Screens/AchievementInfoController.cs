namespace Larkfield;

/// <summary>Handles the buttons of an achievement slot and of the achievement level panels. They act on the record that
/// is bound to the slot.</summary>
public partial class AchievementInfoController : Component
{
    const string Checker = "AchievementChecker", Folder = "A";

    static LuaScript? s_achiecmentChecker;

    /// <summary>Display time of result messages, in seconds.</summary>
    public float TOAST_POPUP_DURATION = 5;

    /// <summary>Widgets for goals about a field boss: a countdown, and objects that show whether the boss is
    /// present.</summary>
    public TimerController? tc;
    public SceneObject? IsAppear, IsNotAppear;

    /// <summary>The icons that show the rewards for the current step of the achievement.</summary>
    public DataMapper[]? RewardList;

    CallBackListController? guildAchivList;
    GridMapper? gm;

    static QuestDataManager Manager => MainDataManager.getQuestDataManager()!;
    DataMapper? Shown => GetComponent<DataMapper>().OrNull();
    rk.UserAchievement? Record => this.Bound<rk.UserAchievement>();

    protected override void OnCreated()
    {
        guildAchivList = GetComponentAbove<CallBackListController>();
        // Update the rewards on every data change, because a scrolling list reuses its slots for other records.
        if (Shown is { } mapper)
            mapper.onDataChanged += SetRewardList;
    }

    protected override void OnDestroyed()
    {
        if (Shown is { } mapper)
            mapper.onDataChanged -= SetRewardList;
    }

    protected override void OnEnabled()
    {
        ShowFieldBoss();
        SetRewardList();
    }

    public void SetRewardList()
    {
        if (RewardList is not { Length: > 0 } icons || Record is not { } record)
            return;
        var rewards = record.ACHIEVEMENT_REWARD_LIST;
        for (var i = 0; i < icons.Length; i++)
        {
            icons[i].Object.SetActive(i < rewards.Count);
            if (i < rewards.Count)
                icons[i].setData(rewards[i]);
        }
    }

    // --- Showing a category, and leading the player to a goal

    public void ShowAchieveListBySubCate() => Select(this.Bound<rk.Achievement>());
    public void ShowAchieveListByMainCate() => Select(this.Bound<rk.TreeviewNode>()?.DATA_OBJECT as rk.Achievement);

    static void Select(rk.Achievement? row)
    {
        if (row == null)
            return;
        Manager.IS_ACHIEVE_ALL = false;
        Manager.setSelectedAchieve(row, "");
    }

    public void SetTopMissionInfo()
    {
        if (Manager.getTopMissionInfo() is { } top)
            Shown.OrNull()?.setData(top);
    }

    /// <summary>The achievement (ACHIEVEMENT_IDX) to whose goal the player is being led by a click, or 0.</summary>
    internal static int Asking { get; private set; }

    /// <summary>Takes the player to the monster of this goal.</summary>
    public void Trace() => Lead(row =>
    {
        if (MainDataProvider.getAchievementProvider()?.GetMonster(row) is { } monster)
            MainDataProvider.getStageMonsterProvider()!.MobTraceHelper(monster, null);
    });

    /// <summary>Opens the screen on which the player can reach this goal, or sends the hero to the right
    /// place.</summary>
    public void DoAction() => Lead(row => (s_achiecmentChecker ??= VLLuaUtil.GetLuaScript(Checker, Folder)).Call("Check", row));

    void Lead(Action<rk.Achievement> toGoal)
    {
        if (Record?.ACHIEVEMENT is not { } row)
            return;
        Asking = row.ACHIEVEMENT_IDX;
        Guard.Run(() => toGoal(row));
        Asking = 0;
    }

    /// <summary>Discards the cached script, so that changes to its file take effect at its next start. For
    /// development.</summary>
    public void RefreshLuaScript() => VLLuaUtil.RemoveLuaScript(Checker, Folder);

    public void RefreshData()
    {
        if (Record is { } record && Manager.getTempAchievement(record.ACHIEVEMENT_IDX) >= 0)
            Shown!.reloadData();
    }

    void ShowFieldBoss()
    {
        if (IsAppear == null && IsNotAppear == null || Record?.COLLECTION_MOB is not { IS_FIELD_BOSS: true } boss
            || MainDataProvider.getFieldBossProvider() is not { } bosses)
            return;
        var isThere = bosses.getFieldBossSpawnTime(boss, out var seconds);
        if (IsAppear.Alive())
            IsAppear.SetActive(isThere);
        if (IsNotAppear.Alive())
            IsNotAppear.SetActive(!isThere);
        if (isThere && MainDataManager.getAreaNpcDataManager()?.FIELD_BOSS is { IS_ALIVE: false })
        {
            if (IsAppear.Alive() && IsAppear.GetComponent<Label>() is { } label)
                label.text = L.T("처치됨")!;
            if (tc.Alive() && tc.label.Alive())
                tc.label.text = "";
            return;
        }
        if (!tc.Alive())
            return;
        tc.AddOnTimerEnd(() => VLUtil.Invoke2(this, ShowFieldBoss, 1, ""), true);
        tc.startTimer(seconds);
    }

    // --- Raising the player's achievement level, and helpers that open popups

    public void AchieveLevelUpPopupOpen()
    {
        if (this.Bound<rk.UserInfo>() is { } player)
            OpenFor("AchieveLevelUpPopup", player);
    }

    public void AchieveLevelUp()
    {
        if (this.Bound<rk.UserInfo>() is not { } player
            || !CostUtil.checkCostAndGo(player.ACHV_LEVEL_UP_COST_TYPE, player.ACHV_LEVEL_UP_COST, closePopup: true))
            return;
        var account = MainDataManager.getUserInfoDataManager()!;
        account.AchieveLevelUp(() => account.LoadPaidAccount(() =>
        {
            if (MainDataManager.getUnitDataManager() is { MAIN_UNIT: { } hero } heroes)
                heroes.SetEquipSetStat(hero.EQUIP_SETTING_IDX, -1);
            ToastFor("AchieveLevelUpResultPopup", account.getUserInfo());
        }));
    }

    static void OpenFor(string popup, object record)
    {
        if (PopupManager.showPopup(popup, isFirst: true) is { } shown && shown.Alive() && shown.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(record);
    }

    void ToastFor(string popup, object? record)
    {
        if (PopupManager.ToastPopup(popup, TOAST_POPUP_DURATION) is { } toast && toast.Alive()
            && toast.GetComponent<DataMapper>() is { } mapper && record != null)
            mapper.setData(record);
    }
}
