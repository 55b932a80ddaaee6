using RC;

namespace Larkfield;

// The main hero's skills. A group holds a skill and its variants; the group has the level, and a talent chooses the
// variant.
public partial class UnitDataManager
{
    Dictionary<int, rk.UnitSkill> skillLevelDic = [];

    // The variant of each group: its talent, or 0 for the plain skill. Null until a list of the main hero's skills is
    // made.
    Dictionary<int, int>? skillTalented;

    // The variants as they were before the first choice that isn't saved yet; null when all are saved.
    Dictionary<int, int>? bakSkillTalented;

    public void loadSkillLevel(Action? cb) => unit.get_skill_level(Server, OnReply<unit.get_skill_level_res>(reply =>
    {
        if (!reply.result)
        {
            PopupManager.ToastAlert(L.T(RkErrors.ErrString[RkErrors.ERR_CODE_COMMON_SERVER_ERROR]));
            return;
        }
        skillLevelDic = reply.skillMap ?? [];
        cb?.Invoke();
    }));

    public int GetSkillLevel(int skill_group) => skillLevelDic.GetValueOrDefault(skill_group)?.LEVEL ?? 0;

    // --- Variants

    public int GetSkillTalented(int skill_group) => skillTalented?.GetValueOrDefault(skill_group) ?? 0;

    public void SetSkillTalent(int skill_group, int talent_idx)
    {
        skillTalented ??= [];
        bakSkillTalented ??= new(skillTalented);
        skillTalented[skill_group] = talent_idx;
    }

    /// <summary>Restores the saved choices.</summary>
    public void RestoreSkillTalented()
    {
        if (bakSkillTalented != null)
            (skillTalented, bakSkillTalented) = (bakSkillTalented, null);
    }

    public void ResetSkillTalented() => skillTalented?.Clear();

    // Forgets the chosen variants, because another hero has choices of its own.
    void ForgetSkillChoices() => (skillTalented, bakSkillTalented) = (null, null);

    // Writes the saved variants into the talents' records, which are not loaded again after each change of a skill.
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

    /// <summary>Saves levels and variants together. `cb` gets whether there was anything to save; after a refusal
    /// `failed` runs instead.</summary>
    public void SkillLevelUp(Dictionary<int, int> dicSkillLevel, Action<bool>? cb, Action? failed = null)
    {
        if (bakSkillTalented == null && dicSkillLevel.All(level => level.Value == GetSkillLevel(level.Key)))
        {
            cb?.Invoke(false);
            return;
        }
        var (hero, variants) = (mainUnitSeq, skillTalented);
        unit.skill_level_up(Server, dicSkillLevel, variants, OnReply<unit.skill_level_up_res>(reply =>
        {
            if (!reply.result)
            {
                failed?.Invoke();
                return;
            }
            SetBattlePower(reply.newBattlePower, 0, false, 0);
            if (mainUnitSeq == hero)
            {
                skillTalented = variants;   // the player may have left the screen meanwhile, which took them back
                KeepSavedVariants();
            }
            loadSkillLevel(() =>
            {
                cb?.Invoke(true);
                onSkillLvChanged.Raise();
            });
        }, failed));
    }

    /// <summary>Has the field take over what was saved.</summary>
    public void ApplySkillLevel() => unit.apply_skill_lv(Server, OnReply<unit.apply_skill_lv_res>(_ => { }));

    public void ResetSkillPoint(Action? cb) => unit.reset_skill_level(Server, OnReply<unit.reset_skill_level_res>(reply =>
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

    // --- Points: one for each level of the hero, and those that were bought for it

    static string PointsOf(rk.UnitInfo hero) => $"SKP_{hero.HERO_IDX}";

    public void AddSkillPoint(int cnt)
    {
        MainDataManager.StartLoading(true, false);
        unit.add_skill_point(Server, cnt, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            if (MainDataManager.instance.OrNull()?.IsError(error) != false || !reply.result)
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
