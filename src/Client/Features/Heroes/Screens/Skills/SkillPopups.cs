namespace Larkfield;

/// <summary>The popup in which the player chooses a skill's variant.</summary>
public class HeroSkillTalentPopupController : Component
{
    public Label? DescLabel;
    [State] public HeroSkillController? ctrl;
    [State] public rk.HeroSkill? talentedSkill;

    public void SetData(rk.HeroSkill skill)
    {
        Object.Bind(skill);
        if (skill.TALENT_IDX > 0)
            SetDesc(skill);
    }

    public void SetDesc(rk.HeroSkill? skill)
    {
        if (skill == null || !DescLabel.Alive())
            return;
        talentedSkill = skill;
        DescLabel.text = skill.TALENT.DESC2;
    }

    public void ApplyTalent()
    {
        if (this.Bound<rk.HeroSkill>() is { IS_MAX_LEVEL: false })
        {
            PopupManager.ToastAlert(L.T("스킬 레벨 MAX 달성 시 스킬에 추가효과를 부여할 수 있습니다."));
            return;
        }
        var needed = SettingProvider.GlobalSetting.SKILL_TALENT_AVAIL_LEVEL;
        if (MainDataManager.unitMgr?.MAIN_UNIT?.LEVEL < needed)
        {
            PopupManager.ToastAlert(rk.Texts.Fill("영웅 레벨 {0}부터 추가 효과를 고를 수 있습니다.", needed));
            return;
        }
        if (talentedSkill is { } picked && ctrl.Alive())
        {
            ctrl.SetSkillTalent(picked.SKILL_GROUP, picked.MAX_LEVEL, picked.TALENT_IDX);
            var talent = MainDataManager.unitMgr!.GetSkillTalented(picked.SKILL_GROUP);
            if (picked.TALENTED_SKILL_LIST.Find(variant => variant.TALENT_IDX == talent) is { } chosen)
                ctrl.setSkillInfo2(chosen);
            else
                ctrl.restoreSkillInfo();
        }
        PopupManager.close(isAll: true);
    }
}

/// <summary>A skill variant in a list, on the skill screen or in the popup for choosing one.</summary>
public class HeroTalentedSkillController : Component, ISelectableSlot
{
    public SceneObject? selectedLayer, activatedLayer;
    [State] public HeroSkillController? ctrl;
    [State] public HeroSkillTalentPopupController? popupCtrl;
    [State] public DataMapper? dm;
    [State] public GridMapper? gm;

    protected override void OnEnabled()
    {
        dm = dm.OrNull() ?? GetComponent<DataMapper>();
        ctrl = ctrl.OrNull() ?? GetComponentAbove<HeroSkillController>();
        popupCtrl = popupCtrl.OrNull() ?? GetComponentAbove<HeroSkillTalentPopupController>();
        gm = gm.OrNull() ?? GetComponentAbove<GridMapper>();
        if (Skill is { } skill && skill.TALENT_IDX == MainDataManager.unitMgr?.GetSkillTalented(skill.SKILL_GROUP))
            Select();
    }

    rk.HeroSkill? Skill => dm.OrNull()?.getData<rk.HeroSkill>();

    void Select()
    {
        if (gm.Alive())
            gm.SelectedSlot = this;
    }

    public void talentClicked()
    {
        if (Skill is not { } skill)
            return;
        Select();
        if (!ctrl.Alive())
            viewTalent(skill);
    }

    public void viewTalent(rk.HeroSkill skill) => popupCtrl.OrNull()?.SetDesc(skill);
    public void setTalent(rk.HeroSkill skill) { }

    public void OnSelected(bool flag)
    {
        selectedLayer.OrNull()?.SetActive(flag);
        activatedLayer.OrNull()?.SetActive(flag);
    }

    public void SetEnd() { }
}

/// <summary>Asks the player how many skill points to buy.</summary>
public class AddSkillPointController : Component
{
    public Label? label;
    [State] public int addCnt, MAX_CNT = 9999;
    [State] public CostController? costCtrl;

    static string Currency => SettingProvider.GlobalSetting.SKILL_ADD_POINT_COST_TYPE ?? "";
    static int Price => SettingProvider.GlobalSetting.SKILL_ADD_POINT_COST;

    protected override void OnEnabled()
    {
        costCtrl = GetComponent<CostController>();
        setData();
    }

    public void setData()
    {
        (addCnt, MAX_CNT) = (1, MainDataManager.unitMgr!.GetBuyableSkillPoint());
        setValue();
    }

    void setValue()
    {
        addCnt = addCnt > MAX_CNT ? MAX_CNT : Math.Max(1, addCnt);
        label.OrNull()?.text = $"{addCnt}";
        costCtrl.OrNull()?.SetCost(Currency, Price * addCnt);
    }

    public void AddCount()
    {
        if (addCnt >= MAX_CNT)
        {
            PopupManager.showAlertPopup2(L.T("최대 개수"), L.T("최대 개수입니다"));
            return;
        }
        addCnt++;
        setValue();
    }

    public void SubCount()
    {
        if (addCnt <= 1)
        {
            PopupManager.showAlertPopup2(L.T("최소 개수"), rk.Texts.Fill("최소 {0}개 이상이어야 합니다", 1));
            return;
        }
        addCnt--;
        setValue();
    }

    public void MaxCount()
    {
        addCnt = MAX_CNT;
        if (!CostUtil.checkCost(Currency, Price * MAX_CNT))
            addCnt = (int)((MainDataManager.userInfoMgr?.getUserResource(Currency).ALL_AMT ?? 0) / Math.Max(1, Price));
        setValue();
    }

    public void RequestAddSkillPoint()
    {
        if (CostUtil.checkCostAndGo(Currency, Price * addCnt, closePopup: true))
            MainDataManager.unitMgr!.AddSkillPoint(addCnt);
    }
}
