namespace Larkfield;

/// <summary>Distributes the main hero's awakening points over the stats of the awakening stone. Nothing is sent until
/// the player saves.</summary>
public class AwStonePopupController : Component
{
    /// <summary>Shows how many awakening points are free, and how many the hero has in total.</summary>
    public Label? Display_Point_Label;

    /// <summary>The list of the current tab's stats.</summary>
    public SceneObject? ListGrid;

    /// <summary>The button that saves the awakening points that the player has distributed. Hidden while there are no
    /// unsaved ones.</summary>
    public SceneObject? SaveBtn;

    /// <summary>Covers the stats of a locked tab. They unlock when a stat in another tab has enough points.</summary>
    public SceneObject? BG_SpecialStat;
    public Label? Label_SpecialStat;

    /// <summary>The points that are placed but not saved: one AWAKENING_IDX per point.</summary>
    [State] public List<int> selectedStats = [];
    [State] public Dictionary<string, VLTab> TabDic = [];
    [State] public int temp_RestPoint, total_point;
    [State] public bool alreadyChecked;

    static UnitDataManager Heroes => MainDataManager.unitMgr!;
    static int FreePoints => Heroes.getAwStoneBasicRestPoint();
    VLTabManager? Tabs => GetComponent<VLTabManager>();
    internal string CurrentTab => Tabs.OrNull()?.now_tabKey ?? "";

    protected override void OnEnabled()
    {
        if (Heroes.MAIN_UNIT is { } main)
            Object.Bind(main);
        SettingPoints();
        checkReset(null);
        foreach (var tab in Object.GetComponentsBelow<AwStoneTabController>())
            if (tab.GetComponent<VLTab>() is { } key)
                TabDic[key.TabKey] = key;
            else
                Log.Error("No VLTab Error");
        EnableListGrid();
    }

    protected override void OnDisabled()
    {
        if (alreadyChecked && MainDataManager.unitMgr != null)
            checkReset(null);   // The popup is closed, so forget the points that the player hasn't saved.
    }

    static int EarnedPoints => Heroes.MAIN_UNIT is { } main ? UnitDataManager.GetTotalStonePoint(main) : 0;

    public void SettingPoints()
    {
        total_point = EarnedPoints;
        temp_RestPoint = FreePoints;
        selectedStats = [];
        DisplayTotalPoint();
    }

    public void checkReset(Action? cb)
    {
        alreadyChecked = false;
        Heroes.resetAwStoneTempUsedPoint(cb);
    }

    public void DisplayTotalPoint()
    {
        SaveBtn.OrNull()?.SetActive(FreePoints != temp_RestPoint);
        Display_Point_Label.OrNull()?.text = $"{temp_RestPoint} / {total_point}";
    }

    /// <summary>Closes the popup. If the player has distributed awakening points without saving them, asks him
    /// first.</summary>
    public void Close() => MenuChangeChecker.Check(() => PopupManager.close(Object));

    public void EnableListGrid() => ListGrid.OrNull()?.SetActive(true);

    /// <summary>Updates the whole popup. Called when the awakening stone has changed.</summary>
    public void Refresh()
    {
        if (EarnedPoints > total_point)
            AddEarnedPoints();
        else
        {
            if (alreadyChecked)
                // The awakening stone was reloaded, so there are no unsaved points left. Don't ask whether to save them.
                checkReset(null);
            resetAllPoint();
        }
        Object.GetComponent<DataMapper>().OrNull()?.reloadData();
        foreach (var slot in Slots)
            slot.Refresh();
        CheckCategory(CurrentTab);
    }

    List<AwStoneSlotController> Slots => ListGrid.OrNull()?.GetComponentsBelow<AwStoneSlotController>(includeInactive: true) ?? [];

    // --- Points that the player has distributed but not yet saved

    // Keeps the unsaved points when the stone has grown because the hero goes on hunting behind this popup.
    void AddEarnedPoints()
    {
        (total_point, temp_RestPoint) = (EarnedPoints, FreePoints - selectedStats.Count);
        foreach (var (stat, points) in selectedStats.CountBy(stat => stat))
            Heroes.setAwStoneTempUsedPoint(stat, points);
        DisplayTotalPoint();
    }

    public bool TempStatPlus(int aw_idx)
    {
        temp_RestPoint--;
        if (!IsTempStatCorrect())
            return false;
        selectedStats.Add(aw_idx);
        DisplayTotalPoint();
        if (!alreadyChecked)
        {
            MenuChangeChecker.AddChecker(L.T("각성"), L.T("각성 정보가 변경되었습니다. 저장하시겠습니까?"), SaveSelectedStats, checkReset);
            alreadyChecked = true;
        }
        return true;
    }

    public bool TempStatMinus(int aw_idx)
    {
        temp_RestPoint++;
        if (!IsTempStatCorrect())
            return false;
        selectedStats.Remove(aw_idx);
        DisplayTotalPoint();
        if (alreadyChecked && FreePoints == temp_RestPoint)
        {
            MenuChangeChecker.ClearChecker();
            alreadyChecked = false;
        }
        return true;
    }

    public bool IsTempStatCorrect()
    {
        if (temp_RestPoint > FreePoints)
        {
            temp_RestPoint = FreePoints;
            PopupManager.ToastAlert(L.T("잔여 스탯이 부족합니다."));
            return false;
        }
        if (temp_RestPoint >= 0)
            return true;
        temp_RestPoint = 0;
        PopupManager.ToastAlert(L.T("스탯 최대량 입니다."));
        return false;
    }

    public void resetAllPoint()
    {
        foreach (var tab in TabDic.Values)
            tab.OrNull()?.GetComponent<AwStoneTabController>().OrNull()?.resetPoint();
        SettingPoints();
    }

    public void notifyToAllAwsSlot(bool enabled)
    {
        foreach (var slot in Slots)
            slot.PlusBtn.OrNull()?.SetActive(enabled);
    }

    /// <summary>Whether the player has put enough points into the stat that `stone` requires. Unsaved points count
    /// too.</summary>
    internal static bool IsOpened(rk.AwStone stone) => stone.REQUIRE_LV < 1 || PointsOf(stone.REQUIRE) >= stone.REQUIRE_LV;

    internal static int PointsOf(int stat) => Heroes.getAwStoneOriginUsedPoint(stat) + Heroes.getAwStoneTempUsedPoint(stat);

    /// <summary>While the stats of the current tab are locked, covers them with `BG_SpecialStat`, which tells the
    /// player how to unlock them.</summary>
    public void CheckCategory(string now_tabKey)
    {
        var awake = SettingProvider.GlobalSetting.UNIT_MAX_LEVEL;
        // Below this level, the hero can't spend awakening points, so the stats on all tabs are locked.
        if (Heroes.MAIN_UNIT?.LEVEL < awake)
        {
            BG_SpecialStat.OrNull()?.SetActive(true);
            Label_SpecialStat.OrNull()?.text = rk.Texts.Fill("영웅 레벨 {0}", awake);
            return;
        }
        var table = MainDataProvider.getAwStoneProvider()!;
        var isClosed = table.getListByCategory(CurrentTab) is [var first, ..] && !IsOpened(first);
        BG_SpecialStat.OrNull()?.SetActive(isClosed);
        if (!isClosed || table.getInfo(table.getListByCategory(CurrentTab)[0].REQUIRE) is not { } needed)
            return;
        var category = needed.CATEGORY switch { "DEFENSE" => "방어", "ATTACK" => "공격", _ => L.T("기본") };
        Label_SpecialStat.OrNull()?.text
            = $"{needed.NAME} {table.getListByCategory(CurrentTab)[0].REQUIRE_LV}포인트\n({category})";
    }

    // --- Saving the points that the player has put into stats, and taking back all points for a price

    public void SaveSelectedStats(Action? cb)
    {
        Heroes.SaveUnitAwStoneStat([.. selectedStats]);
        selectedStats = [];
        checkReset(cb);
    }

    public void ResetAllStats()
    {
        if (total_point == FreePoints)
        {
            PopupManager.showAlertPopup2(L.T("초기화 불가"), L.T("사용한 포인트가 없습니다."));
            return;
        }
        if (PopupManager.showPopup("AwStoneResetPopup", isFirst: true, duplication: true).OrNull() is not { } popup)
            return;
        popup.Bind(UnitDataManager.EMPTY_STONE);
        popup.GetComponent<PopupConfirmHandler>().OrNull()?.setOK(() =>
        {
            var rules = SettingProvider.GlobalSetting;
            if (CostUtil.checkCostAndGo(rules.AW_STONE_RESET_COST_TYPE, rules.AW_STONE_RESET_COST_VALUE))
                Heroes.ResetUnitAwStoneStat();
        });
    }
}

/// <summary>The tab of a stat category, with the number of points added to it since the popup was opened.</summary>
public class AwStoneTabController : Component
{
    public Label? PlusPointLabel;
    [State] public int TotalPlusPoint;
    [State] public AwStonePopupController? AwStoneManager;

    protected override void OnCreated() => AwStoneManager = GetComponentAbove<AwStonePopupController>();
    protected override void OnEnabled() => resetPoint();

    public void SetPlusPoint(bool isPlus) => Show(TotalPlusPoint + (isPlus ? 1 : -1));
    public void resetPoint() => Show(0);

    void Show(int points)
    {
        TotalPlusPoint = points;
        PlusPointLabel.OrNull()?.text = points == 0 ? "" : $"+ {points}";
    }
}
