namespace Larkfield;

/// <summary>The screen on which the player chooses the main hero's talents. A hero has several talent pages, which are
/// separate choices of talents. The page shown becomes the active one.</summary>
public class HeroTalentController2 : Component, ISpendsPoints
{
    /// <summary>Lists the tiers of the talent tree's current page.</summary>
    public GridMapper? TalentCondiGrid;

    /// <summary>Shows the selected talent.</summary>
    public DataMapper? SelectedTalent;
    public Label? TalentPointLabel;

    /// <summary>The save button, and the disabled version that is shown while there is nothing to save.</summary>
    public SceneObject? SaveButton, SaveButtonDisabled;

    [State] public VLTabManager? tabManager;
    [State] public HeroTalentSlotController? selectedSlot;
    [State] public rk.UnitInfo? unitInfo;
    [State] public int page, lastPage = -1, maxPoint, usedPoint;
    [State] public rk.UnitTalentLevelDic? lvDic;
    [State] public rk.UnitTalent? selected;
    [State] public bool is_set;

    /// <summary>Increases with every change of the talent tree, so that other components can detect a change.</summary>
    internal int Revision { get; private set; }

    // Whether the loading popup covers this screen.
    bool isWaiting;

    static UnitDataManager Heroes => MainDataManager.unitMgr!;

    // The talent page that the hero uses. Not cached, because each load replaces the hero's record.
    int ActivePage => Heroes.getUnitInfo(unitInfo!.UNIT_SEQ)?.TALENT_PAGE ?? 0;

    // Whether the player has saved this page. He then wants to keep the points that are left.
    bool hasSaved;

    bool ISpendsPoints.IsUnfinished => SaveButton.OrNull() is { ActiveSelf: true } || !hasSaved && CanSpend;

    bool CanSpend => usedPoint < maxPoint && lvDic?.DIC!.Values.Any(tier => tier.UNIT_TALENT_LIST!.TrueForAll(talent => talent.LEVEL == 0)
        && tier.UNIT_TALENT_LIST.Exists(talent => talent.IS_SAVABLE)) == true;

    protected override void OnCreated() => tabManager = GetComponent<VLTabManager>();

    protected override void OnEnabled()
    {
        unitInfo = Heroes.MAIN_UNIT;
        if (unitInfo == null)
            return;
        page = unitInfo.TALENT_PAGE;
        maxPoint = Heroes.GetMaxTalentPoint(unitInfo.LEVEL);
        tabManager.OrNull()?.setTab2($"{page}");
        SetSaveButton(false);
    }

    protected override void OnDisabled()
    {
        MenuChangeChecker.ClearChecker();
        RestoreLevels();
        Wait(false);
    }

    void Wait(bool on)
    {
        if (isWaiting == on)
            return;
        isWaiting = on;
        MainDataManager.StartLoading(on, false);
    }

    // --- Pages

    /// <summary>Shows a page of the talent tree, and makes it the hero's active one.</summary>
    public void SetPage(string p)
    {
        MenuChangeChecker.ClearChecker();
        if (unitInfo == null || !int.TryParse(p, out var chosen))
            return;
        RestoreLevels();
        (page, lastPage, hasSaved) = (chosen, chosen, false);
        Wait(true);
        if (page == ActivePage)
            VLUtil.Invoke2(MainDataManager.instance!, SetTalentInfo, 0.1f, "");
        else
            Heroes.setUnitTalentPage(unitInfo.UNIT_SEQ, page, SetTalentInfo, ReturnToActivePage);
    }

    void ReturnToActivePage()
    {
        Wait(false);
        if (this.Alive() && IsActiveAndEnabled)
            tabManager.OrNull()?.setTab2($"{ActivePage}");
    }

    public void SetTalentInfo()
    {
        if (this.Alive() && Object.ActiveInHierarchy)
        {
            DrawTiers();
            SetTalentPoint();
        }
        Wait(false);
    }

    void DrawTiers()
    {
        lvDic = Heroes.getUnitTalentGroupByPage(unitInfo!.UNIT_SEQ, page);
        if (!TalentCondiGrid.Alive() || lvDic == null)
            return;
        var tiers = lvDic.DIC!.Values.ToList();
        var rows = MainDataProvider.getTalentProvider()!.getTalentByHeroIdx(unitInfo.HERO_IDX);
        usedPoint = 0;
        foreach (var talent in tiers.SelectMany(tier => tier.UNIT_TALENT_LIST!))
        {
            usedPoint += talent.LEVEL;
            if (talent.TALENT_IDX <= 0)
                continue;
            talent.TALENT = rows.Find(row => row.TALENT_IDX == talent.TALENT_IDX);
            selected ??= talent;
        }
        var drawn = TalentCondiGrid.getDrawedDataMapperList();
        if (!is_set || drawn.Count != tiers.Count)
            TalentCondiGrid.setData(tiers, false);
        else
            for (var i = 0; i < tiers.Count; i++)
                drawn[i].setData(tiers[i]);
        is_set = true;
        Revision++;
    }

    public void SetTalentPoint()
        => TalentPointLabel.OrNull()?.text = rk.Texts.Fill("잔여 특성 포인트 : {0}", maxPoint - usedPoint);

    public void SetSaveButton(bool flag)
    {
        SaveButton.OrNull()?.SetActive(flag);
        SaveButtonDisabled.OrNull()?.SetActive(!flag);
    }

    // --- Choosing talents

    public rk.UnitTalent? GetSelected() => selected;

    public void SetTalentInfo(rk.UnitTalent? t, HeroTalentSlotController? slot)
    {
        if (t == null || !SelectedTalent.Alive())
            return;
        selected = t;
        SelectedTalent.setData(t);
        selectedSlot.OrNull()?.selectedLayer.OrNull()?.SetActive(false);
        selectedSlot = slot;
        slot.OrNull()?.selectedLayer.OrNull()?.SetActive(true);
    }

    /// <summary>Chooses a talent, and drops the other one of its tier.</summary>
    public void SetTalent(rk.UnitTalent? ut)
    {
        if (ut == null || lvDic == null)
            return;
        if (ut.TALENT_GROUP?.TALENT_COND is { } row && lvDic.DIC!.GetValueOrDefault(row.LEVEL_IDX) is { } tier)
        {
            var talents = tier.UNIT_TALENT_LIST!;
            if (talents.TrueForAll(talent => talent.LEVEL == 0))
                usedPoint++;
            foreach (var talent in talents)
                talent.LEVEL = talent.TALENT_IDX == ut.TALENT_IDX ? 1 : 0;
            SetTalentPoint();
        }
        MenuChangeChecker.AddChecker(L.T("특성"), L.T("특성 정보가 변경되었습니다. 저장하시겠습니까?"), saveTalent, BackToOrigin);
        SetSaveButton(true);
        TalentCondiGrid.OrNull()?.reloadDrawedData();
        Revision++;
    }

    // --- Saving and discarding

    public void SaveTalent()
    {
        if (unitInfo == null)
            return;
        if (usedPoint >= maxPoint)
            saveTalent(null);
        else
            PopupManager.showConfirmPopup(L.T("특성"), L.T("사용하지 않은 특성 포인트가 있습니다.\n계속 진행하시겠습니까?"),
                () => saveTalent(null));
    }

    // If the server refuses, the screen shows the saved talents again.
    public void saveTalent(Action? cb) => OnActivePage(() => Heroes.SaveTalent(unitInfo!.UNIT_SEQ, page, () =>
    {
        PopupManager.ToastAlert(L.T("특성이 저장되었습니다."));
        hasSaved = true;
        ShowSaved();
        cb?.Invoke();
    }, () => BackToOrigin(ShowSaved)));

    public void ResetTalent()
    {
        hasSaved = false;
        if (unitInfo != null)
            OnActivePage(() => Heroes.unitTalentReset(unitInfo.UNIT_SEQ, page, ShowSaved));
    }

    void OnActivePage(Action act)
    {
        if (ActivePage == lastPage)
            act();
        else
            Heroes.setUnitTalentPage(unitInfo!.UNIT_SEQ, page, act);
    }

    void ShowSaved()
    {
        MenuChangeChecker.ClearChecker();
        if (!this.Alive())
            return;
        SetTalentInfo();
        SetSaveButton(false);
    }

    public void BackToOrigin(Action? cb)
    {
        RestoreLevels();
        MenuChangeChecker.ClearChecker();
        cb?.Invoke();
        if (!this.Alive() || !IsActiveAndEnabled)
            return;
        // If the screen is still open, for example below a popup, it must show the saved talents again.
        SetTalentInfo();
        SetSaveButton(false);
    }

    // Restores the saved levels of all talents. Other screens use the same records and must not see unsaved changes.
    void RestoreLevels()
    {
        foreach (var talent in lvDic?.DIC!.Values.SelectMany(tier => tier.UNIT_TALENT_LIST!) ?? [])
            talent.LEVEL = talent.ORG_LEVEL;
    }
}
