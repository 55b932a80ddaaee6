using RC;

namespace Larkfield;

// The main hero's skills. A skill group contains a skill and its variants. The level belongs to the group, and a talent
// selects the variant.
public partial class UnitDataManager
{
    Dictionary<int, rk.UnitSkill> skillLevelDic = [];

    // The variant that the player has selected for each skill: the id of the talent that unlocks it, or 0 for the basic
    // skill. Null until the main hero's skill list is first requested.
    Dictionary<int, int>? skillTalented;

    // A copy of `skillTalented` from before the player's unsaved changes. Null if he has changed nothing.
    Dictionary<int, int>? bakSkillTalented;

    public void loadSkillLevel(Action? cb, Action? failed = null)
        => unit.get_skill_level(Server, OnReply<unit.get_skill_level_res>(reply =>
    {
        if (!reply.result)
        {
            PopupManager.ToastAlert(L.T(RkErrors.ErrString[RkErrors.ERR_CODE_COMMON_SERVER_ERROR]));
            failed?.Invoke();
            return;
        }
        skillLevelDic = reply.skillMap ?? [];
        cb?.Invoke();
    }, failed));

    public int GetSkillLevel(int skill_group) => skillLevelDic.GetValueOrDefault(skill_group)?.LEVEL ?? 0;

    // --- The variant chosen for each skill

    public int GetSkillTalented(int skill_group) => skillTalented?.GetValueOrDefault(skill_group) ?? 0;

    public void SetSkillTalent(int skill_group, int talent_idx)
    {
        skillTalented ??= [];
        bakSkillTalented ??= new(skillTalented);
        skillTalented[skill_group] = talent_idx;
    }

    /// <summary>Discards the skill variants that the player has selected but not saved.</summary>
    public void RestoreSkillTalented()
    {
        if (bakSkillTalented != null)
            (skillTalented, bakSkillTalented) = (bakSkillTalented, null);
    }

    public void ResetSkillTalented() => skillTalented?.Clear();

    // Clears the selected variants when the player switches heroes, because each hero has its own.
    void ForgetSkillChoices() => (skillTalented, bakSkillTalented) = (null, null);

    // Updates which talents are active after the player has saved his skill variants, because the talents aren't loaded
    // again then.
    void KeepSavedVariants()
    {
        bakSkillTalented = null;
        foreach (var row in getSkillListByHero(MAIN_UNIT) ?? [])
            if (row.TALENT_IDX > 0)
                dicTalent2[row.TALENT_IDX] = new()
                {
                    TALENT_IDX = row.TALENT_IDX, LEVEL = GetSkillTalented(row.SKILL_GROUP) == row.TALENT_IDX ? 1 : 0,
                };
    }

    // --- Levels

    /// <summary>Saves skill levels and skill variants in one call. `cb` receives whether there was anything to save. If
    /// the server refuses, `failed` runs instead.</summary>
    public void SkillLevelUp(Dictionary<int, int> dicSkillLevel, Action<bool>? cb, Action? failed = null)
    {
        if (bakSkillTalented == null && dicSkillLevel.All(level => level.Value == GetSkillLevel(level.Key)))
        {
            cb?.Invoke(false);
            return;
        }
        var (hero, variants, uncover) = (mainUnitSeq, skillTalented, Cover());
        unit.skill_level_up(Server, dicSkillLevel, variants, OnReply<unit.skill_level_up_res>(reply =>
        {
            if (!reply.result)
            {
                uncover();
                failed?.Invoke();
                return;
            }
            SetBattlePower(reply.newBattlePower, 0, false, 0);
            if (mainUnitSeq == hero)
            {
                // The selection was reset if the player has left the skill screen in the meantime. So set it again.
                skillTalented = variants;
                KeepSavedVariants();
            }
            loadSkillLevel(() =>
            {
                uncover();
                cb?.Invoke(true);
                onSkillLvChanged.Raise();
            }, uncover);
        }, uncover + failed));
    }

    /// <summary>Tells the server to apply the saved skill levels in the field.</summary>
    public void ApplySkillLevel() => unit.apply_skill_lv(Server, OnReply<unit.apply_skill_lv_res>(_ => { }));

    public void ResetSkillPoint(Action? cb) => unit.reset_skill_level(Server, OnCoveredReply<unit.reset_skill_level_res>(reply =>
    {
        if (!reply.result)
            return;
        foreach (var skill in skillLevelDic.Values)
            skill.LEVEL = 0;
        ResetSkillTalented();
        KeepSavedVariants();
        SetBattlePower(reply.newBattlePower, 0, false, 0);
        cb?.Invoke();
        onSkillLvChanged.Raise();
    }));

    // --- Skill points: one for each level of the hero, and purchased ones

    static string PointsOf(rk.UnitInfo hero) => $"SKP_{hero.HERO_IDX}";

    public void AddSkillPoint(int cnt)
    {
        MainDataManager.StartLoading(true, false);
        unit.add_skill_point(Server, cnt, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            if (MainDataManager.instance.OrNull()?.IsError(error) != false)
                return;
            PopupManager.ToastAlert(L.T("포인트 구매에 성공 하였습니다."));
            onSkillLvChanged.Raise();
        });
    }

    public int GetUseSkillPoint() => skillLevelDic.Values.Sum(skill => skill.LEVEL);
    public int GetMaxAvailSkillPoint() => MAIN_UNIT is { } main ? main.LEVEL + GetBuySkillPoint() : 0;
    public int GetRemainSkillPoint() => Math.Max(0, GetMaxAvailSkillPoint() - GetUseSkillPoint());

    public int GetBuySkillPoint()
        => MAIN_UNIT is { } main ? (int)(MainDataManager.userInfoMgr?.getUserResource(PointsOf(main))?.ALL_AMT ?? 0) : 0;

    public int GetBuyableSkillPoint()
        => MAIN_UNIT is { } main && MainDataProvider.getUserResourceTypeProvider()?.getInfo(PointsOf(main)) is { } type
            ? Math.Max(0, (int)type.MAX_VALUE - GetBuySkillPoint()) : 0;
}
