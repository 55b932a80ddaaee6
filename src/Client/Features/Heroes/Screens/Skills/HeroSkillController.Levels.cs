namespace Larkfield;

// Changes skill levels and variants, and saves both.
public partial class HeroSkillController
{
    static void TellNoPoints() => PopupManager.ToastAlert(L.T(RkErrors.ErrString[RkErrors.ERR_CODE_UNIT_SKILL_NOT_ENOUGH_POINT]));

    public void SkillLevelUp() => Change(1);
    public void SkillLevelDown() => Change(-1);

    // These two ask for at least one level, so that the player is told if he has no points, and only then.
    public void SkillLevelMax()
        => Change(Math.Max(1, Math.Min(RemainingPoints, (_skill?.MAX_LEVEL - _skill?.SKILL_LEVEL) ?? 0)));
    public void SkillLevelMin() => Change(Math.Min(-1, -_skill?.SKILL_LEVEL ?? 0));

    void Change(int v)
    {
        if (_skill == null)
            return;
        if (!_skill.AVAILABLE)
        {
            PopupManager.ToastAlert(L.T("영웅의 레벨이 스킬의 요구 레벨보다 낮습니다."));
            return;
        }
        var (group, level) = (_skill.SKILL_GROUP, dicSkillLevel.GetValueOrDefault(_skill.SKILL_GROUP));
        if (v > 0 && level < _skill.MAX_LEVEL && UsedPoints >= Heroes.GetMaxAvailSkillPoint())
        {
            TellNoPoints();
            return;
        }
        if (v < 0 ? level < 1 : level >= _skill.MAX_LEVEL)
            return;
        if (v < 0 && _skill.IS_MAX_LEVEL)
            GiveUpVariant(group);
        dicSkillLevel[group] = level + v;
        if (dicSkill.TryGetValue(group, out var skill))
            skill.SKILL_LEVEL = level + v;
        MarkChanged();
        onSkillLevelChanged();
    }

    // Removes the skill's variant when the skill's level is lowered, because only a skill at its highest level may have
    // one.
    void GiveUpVariant(int group)
    {
        Heroes.SetSkillTalent(group, 0);
        if (_skill!.TALENT_IDX == 0 || PlainSkill(group) is not { } plain)
            return;
        plain.SKILL_LEVEL = _skill.SKILL_LEVEL;
        dicSkill[group] = _skill = plain;
    }

    rk.HeroSkill? PlainSkill(int group)
        => Heroes.getSkillListByHero(unit_info)?.Find(skill => skill.SKILL_GROUP == group && skill.TALENT_IDX == 0);

    void MarkChanged()
    {
        MenuChangeChecker.AddChecker(L.T("스킬"), L.T("스킬 정보가 변경되었습니다. 저장하시겠습니까?"), SaveSkillLevel, BackToOrigin);
        SetSaveButton(true);
    }

    void SetSaveButton(bool canSave)
    {
        SaveButton.OrNull()?.SetActive(canSave);
        SaveButtonDisabled.OrNull()?.SetActive(!canSave);
    }

    // --- Choosing a variant of the skill, called a skill talent

    public void ShowSkillTalentList()
    {
        if (_skill == null || PopupManager.showPopup("SkillTalentPopup").OrNull() is not { } popup
            || popup.GetComponent<HeroSkillTalentPopupController>() is not { } chooser)
            return;
        chooser.ctrl = this;
        chooser.SetData(_skill);
    }

    public void SetSkillTalent(int skillGroup, int maxLv, int talentIdx)
    {
        if (unit_info?.LEVEL < SettingProvider.GlobalSetting.SKILL_TALENT_AVAIL_LEVEL
            || dicSkillLevel.GetValueOrDefault(skillGroup) < maxLv)
            return;
        Heroes.SetSkillTalent(skillGroup, talentIdx);
        if (talentIdx > 0 && _skill?.TALENTED_SKILL_LIST.Find(skill => skill.TALENT_IDX == talentIdx) is { } variant)
        {
            variant.SKILL_LEVEL = _skill.SKILL_LEVEL;
            dicSkill[skillGroup] = _skill = variant;
            onSkillLevelChanged();
        }
        MarkChanged();
    }

    // Whether there is a skill that could have a variant but has none.
    bool CanChooseVariant => GuideSlot.IsOpen("SKILL_VARIANT") && unit_info?.LEVEL >= SettingProvider.GlobalSetting.SKILL_TALENT_AVAIL_LEVEL
        && dicSkill.Values.Any(skill => dicSkillLevel.GetValueOrDefault(skill.SKILL_GROUP) == skill.MAX_LEVEL
            && skill.TALENTED_SKILL_LIST.Count > 0 && Heroes.GetSkillTalented(skill.SKILL_GROUP) == 0);

    // --- Saving

    /// <summary>Saves the changes, and first asks the player to confirm if points are left. `cb` then continues to the
    /// screen that the player wants to open, if any.</summary>
    public void SaveSkillLevel(Action? cb)
    {
        var doubt = RemainingPoints >= 1 ? L.T("사용하지 않은 스킬 포인트가 있습니다.\n계속 진행하시겠습니까?")
            : CanChooseVariant ? L.T("추가 효과를 부여 할 수 있는 스킬이 남아 있습니다.\n계속 진행하시겠습니까?")
            : null;
        if (doubt == null)
            Save(cb);
        else
            PopupManager.showConfirmPopup(L.T("스킬"), doubt, () => Save(cb));
    }

    void Save(Action? cb) => Heroes.SkillLevelUp(dicSkillLevel, isSent =>
    {
        PopupManager.ToastAlert(L.T("스킬 레벨이 적용되었습니다."));
        MenuChangeChecker.ClearChecker();
        if (isSent)
            Heroes.ApplySkillLevel();
        hasSaved = true;
        if (this.Alive())
            SetSaveButton(false);
        _skill?.SKILL_LEVEL = dicSkillLevel.GetValueOrDefault(_skill.SKILL_GROUP);
        cb?.Invoke();
    }, ShowSaved);

    // Shows the saved skill levels again after the server refused the new ones.
    void ShowSaved()
    {
        Heroes.RestoreSkillTalented();
        if (this.Alive() && IsActiveAndEnabled)
            InitSkillInfo();
        else
            MenuChangeChecker.ClearChecker();
    }

    public void BackToOrigin(Action? cb)
    {
        MenuChangeChecker.ClearChecker();
        Heroes.RestoreSkillTalented();
        cb?.Invoke();
        if (this.Alive() && IsActiveAndEnabled)
            InitSkillInfo();   // The screen is still open, so show the saved levels again.
    }

    public void ResetSkillPoint()
    {
        if (UsedPoints == 0)
        {
            PopupManager.ToastAlert(L.T(RkErrors.ErrString[RkErrors.ERR_CODE_UNIT_SKILL_DID_NOT_USE_POINT]));
            return;
        }
        PopupManager.showConfirmPopup(L.T("스킬 레벨 초기화"), L.T("모든 스킬의 레벨을 초기화 하시겠습니까?"), () =>
        {
            if (Heroes.GetUseSkillPoint() != 0)
                Heroes.ResetSkillPoint(() =>
                {
                    ShowReset();
                    MenuChangeChecker.ClearChecker();
                });
            else
            {
                Heroes.ResetSkillTalented();
                ShowReset();
            }
        });
    }

    void ShowReset()
    {
        if (!this.Alive())
            return;
        hasSaved = false;
        dicSkillLevel.Clear();
        SetSkillList();
        if (_skill != null)
            // The reset has removed the skill's variant, so select the plain skill.
            _skill = dicSkill.GetValueOrDefault(_skill.SKILL_GROUP) ?? _skill;
        onSkillLevelChanged();
        SetSaveButton(false);
    }
}
