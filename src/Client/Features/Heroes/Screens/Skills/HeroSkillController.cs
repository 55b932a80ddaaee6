using System.Numerics;

namespace Larkfield;

/// <summary>The skill screen: the hero's skills, their levels and variants. Level changes stay in this screen until the
/// player saves. Variant changes apply to the shared hero data at once, and are undone if the player doesn't save
/// them.</summary>
public partial class HeroSkillController : Component, ISpendsPoints
{
    /// <summary>The object whose DataMapper holds the hero to show. If null, the main hero is shown.</summary>
    public SceneObject? UnitInfoMapperLayer;

    /// <summary>The object that shows the selected skill and makes the hero's model perform it.</summary>
    public SceneObject? SkillInfoLayer;
    public Label? SkillPointLabel, SkillPointInfoLabel;

    /// <summary>Find the slot (`shortCutObj`) and the record (`shortCut`) of a skill group by the group's
    /// number.</summary>
    public ShortCutListPreset? shortCutObj, shortCut;
    public string defaultDisplaySkill = "PASSIVE";

    /// <summary>The hero's 3D model, and the camera that shows it.</summary>
    public Transform? HeroUnit, UnitCamera;
    public Vector3 UnitCameraPos, UnitCameraRot;

    /// <summary>Whether this is a preview of a class, without the skill levels of the player's own hero.</summary>
    public bool isGallery;

    /// <summary>The save button, and the disabled version that is shown while there is nothing to save.</summary>
    public SceneObject? SaveButton, SaveButtonDisabled;

    [State] public rk.HeroSkill? _skill;
    [State] public Vector3 _UnitCameraPos;
    [State] public Quaternion _UnitCameraRot;
    [State] public rk.UnitInfo? unit_info;
    [State] public SkillSlotController? selectedSlot;
    [State] public bool first_check;
    readonly Dictionary<string, ShortCutAtItem> dicShortCut = [];
    readonly Dictionary<int, rk.HeroSkill> dicSkill = [];
    readonly Dictionary<int, int> dicSkillLevel = [];

    static UnitDataManager Heroes => MainDataManager.unitMgr!;

    // Whether the player has saved. He then wants to keep the points that are left.
    bool hasSaved;

    bool ISpendsPoints.IsUnfinished => SaveButton.OrNull() is { ActiveSelf: true } || !hasSaved && CanSpend;

    bool CanSpend => RemainingPoints > 0
        && dicSkill.Values.Any(skill => skill.AVAILABLE && dicSkillLevel.GetValueOrDefault(skill.SKILL_GROUP) < skill.MAX_LEVEL);

    protected override void OnCreated()
    {
        shortCut = shortCut.OrNull() ?? GetComponent<ShortCutListPreset>();
        foreach (var slot in shortCutObj.OrNull()?.GetItems() ?? [])
            dicShortCut[slot.atName] = slot;
    }

    protected override void OnEnabled() => InitSkillInfo();

    protected override void OnDisabled()
    {
        if (UnitCamera.Alive() && first_check)
            (UnitCamera.LocalPosition, UnitCamera.LocalRotation) = (_UnitCameraPos, _UnitCameraRot);
        MenuChangeChecker.ClearChecker();
        // Undo changes to the selected skill variants that the player hasn't saved.
        MainDataManager.unitMgr?.RestoreSkillTalented();
    }

    public void InitSkillInfo()
    {
        MenuChangeChecker.ClearChecker();
        hasSaved = false;
        dicSkill.Clear();
        dicSkillLevel.Clear();
        unit_info = UnitInfoMapperLayer.OrNull()?.GetComponent<DataMapper>().OrNull()?.getData<rk.UnitInfo>() ?? Heroes.getMainUnit();
        PlaceModel();
        SetSkillList();
        SelectDefault();
        SetRemainSkillPoint();
        SetSaveButton(false);
    }

    void PlaceModel()
    {
        HeroUnit.OrNull()?.Object.SetParent(Object, false);
        if (!UnitCamera.Alive())
            return;
        if (!first_check)
            (first_check, _UnitCameraPos, _UnitCameraRot) = (true, UnitCamera.LocalPosition, UnitCamera.LocalRotation);
        (UnitCamera.LocalPosition, UnitCamera.LocalRotation) = (UnitCameraPos, Angles.ToRotation(UnitCameraRot));
    }

    public void SetSkillList()
    {
        var skills = isGallery ? MainDataProvider.getHeroSkillProvider()!.getNonTalentedSkillList(unit_info!.HERO_IDX)
            : Heroes.getSkillListByUnit(unit_info) ?? [];
        foreach (var skill in skills)
        {
            dicSkill[skill.SKILL_GROUP] = skill;
            dicSkillLevel[skill.SKILL_GROUP] = skill.SKILL_LEVEL;
        }
        foreach (var slot in shortCut.OrNull()?.GetItems() ?? [])
            if (int.TryParse(slot.atName, out var group) && dicSkill.TryGetValue(group, out var skill))
                slot.tr.OrNull()?.Object.Bind(skill);
    }

    void SelectDefault()
    {
        var ofType = (Heroes.getSkillListByHero(unit_info) ?? [])
            .FindAll(skill => string.Equals(skill.SKILL_TYPE, defaultDisplaySkill, StringComparison.OrdinalIgnoreCase));
        if (ofType.Count == 0)
            return;
        var group = ofType[0].SKILL_GROUP;
        var talent = isGallery ? 0 : Heroes.GetSkillTalented(group);
        if (ofType.Find(skill => skill.TALENT_IDX == talent) is { } chosen)
            setSkillInfo(chosen, false, SlotOf(group).OrNull()?.Object.GetComponent<SkillSlotController>());
    }

    Transform? SlotOf(int group) => dicShortCut.GetValueOrDefault($"{group}")?.tr;

    // --- The selected skill

    public void setSkillInfo(rk.HeroSkill skill, bool do_skill, SkillSlotController? slot)
    {
        skill.SKILL_LEVEL = dicSkillLevel.GetValueOrDefault(skill.SKILL_GROUP);
        _skill = skill;
        Heroes.UpdateSkillValue(skill);
        selectedSlot.OrNull()?.selectedLayer.OrNull()?.SetActive(false);
        selectedSlot = slot;
        slot.OrNull()?.selectedLayer.OrNull()?.SetActive(true);
        SkillInfoLayer.Bind(skill);
        if (do_skill)
            SkillInfoLayer.OrNull()?.GetComponent<SkillInfoController>().OrNull()?.actionSkill();
    }

    /// <summary>Shows a skill's details without selecting the skill.</summary>
    public void setSkillInfo2(rk.HeroSkill skill)
    {
        if (SkillInfoLayer.Alive())
        {
            skill.SKILL_LEVEL = dicSkillLevel.GetValueOrDefault(skill.SKILL_GROUP);
            Heroes.UpdateSkillValue(skill);
            SkillInfoLayer.Bind(skill);
        }
        SlotOf(skill.SKILL_GROUP).OrNull()?.Object.GetComponent<DataMapper>().OrNull()?.reloadData();
    }

    public void restoreSkillInfo()
    {
        if (_skill != null)
            SkillInfoLayer.Bind(_skill);
    }

    void onSkillLevelChanged()
    {
        if (_skill != null)
        {
            setSkillInfo(_skill, false, selectedSlot);
            SlotOf(_skill.SKILL_GROUP).OrNull()?.Object.Bind(_skill);
        }
        SetRemainSkillPoint();
    }

    // --- Skill points

    int UsedPoints => dicSkillLevel.Values.Sum();
    int RemainingPoints => Math.Max(0, Heroes.GetMaxAvailSkillPoint() - UsedPoints);

    public void SetRemainSkillPoint()
    {
        if (!SkillPointLabel.Alive())
            return;
        SkillPointLabel.text = rk.Texts.Fill("잔여 스킬 포인트 : {0}", RemainingPoints);
        SkillPointInfoLabel.OrNull()?.text = rk.Texts.Fill("일반 : {0} / 구매 : {1}", unit_info?.LEVEL ?? 0, Heroes.GetBuySkillPoint());
    }

    public void AddSkillPoint()
    {
        if (Heroes.GetBuyableSkillPoint() < 1)
            PopupManager.ToastAlert(L.T("더 이상 구매할 수 없습니다."));
        else
            PopupManager.showConfirmPopup(L.T("스킬 포인트 구매"), L.T("스킬 포인트를 구매합니다."), popupName: "AddSkillPointPopup");
    }
}
