using RC;

namespace Larkfield;

// Saves and resets talents. Each hero has several talent pages, which are separate choices of talents. Only the active
// page affects the hero's stats.
public partial class UnitDataManager
{
    rk.UnitTalent? selectedTalent, beforeSelectedTalent;

    /// <summary>Saves a page of talents. `failed` runs if the server refuses, after the player has seen the error
    /// message.</summary>
    public void SaveTalent(long unitSeq, int page, Action? cb, Action? failed = null)
    {
        if (getUnitTalentGroupByPage(unitSeq, page) is not { } tiers)
            return;
        var talents = tiers.DIC!.Values.SelectMany(tier => tier.UNIT_TALENT_LIST!).Where(t => t.TALENT_IDX != 0).ToList();
        if (talents.TrueForAll(talent => talent.LEVEL == talent.ORG_LEVEL))
        {
            cb?.Invoke();
            return;
        }
        var uncover = Cover();
        unit.set_unit_talent_list(Server, unitSeq, page, [.. talents.Select(talent => talent.TALENT_IDX)],
            [.. talents.Select(talent => talent.LEVEL)], OnReply<unit.set_unit_talent_list_res>(
                reply => TakeTalents(reply.newBattlePower, uncover + cb, uncover), uncover + failed));
    }

    void TakeTalents(int newBattlePower, Action? cb, Action? failed)
    {
        SetBattlePower(newBattlePower, 0, false, 0);
        ClearEquipSetStat();
        loadUnitTalent(cb, failed);
    }

    /// <summary>Asks the player for confirmation, then clears a page of talents on the server.</summary>
    public void unitTalentReset(long unitSeq, int pageNum, Action? cb)
        => PopupManager.showConfirmPopup(L.T("특성 초기화"), L.T("특성을 초기화 하시겠습니까?"), () =>
        {
            var uncover = Cover();
            unit.set_unit_talent_reset(Server, unitSeq, pageNum, OnReply<unit.set_unit_talent_reset_res>(reply =>
            {
                PopupManager.ToastAlert(L.T("특성을 초기화 했습니다."));
                TakeTalents(reply.newBattlePower, uncover + (() =>
                {
                    Fire("onTalentPageChanged");
                    cb?.Invoke();
                }), uncover);
            }, uncover));
        });

    /// <summary>Makes a talent page the active one.</summary>
    public void setUnitTalentPage(long unitSeq, int pageNum, Action? cb, Action? failed = null)
        => unit.set_unit_talent_page(Server, unitSeq, pageNum, OnReply<unit.set_unit_talent_page_res>(reply =>
        {
            if (!reply.ret)
            {
                Log.Error("set_unit_talent_page failed");
                failed?.Invoke();
                return;
            }
            getUnitInfo(unitSeq)?.TALENT_PAGE = reply.retPageNum;
            SetBattlePower(reply.newBattlePower, 0, false, 0);
            ForgetStats();
            onTalentPageChanged.Raise();
            cb?.Invoke();
        }, failed));

    void ForgetStats()
    {
        dicEquipSetStat.Clear();
        mainUnitStat = null;
    }

    // --- Talent points

    /// <summary>Returns the number of points spent on the hero's active talent page.</summary>
    public int GetUsedTalentPoint(long unitSeq)
        => getUnitInfo(unitSeq) is { } hero && getUnitTalentGroupByPage(unitSeq, hero.TALENT_PAGE) is { } page
            ? page.DIC!.Values.Sum(tier => tier.UNIT_TALENT_LIST!.Sum(talent => talent.LEVEL)) : 0;

    public int GetMaxTalentPoint(int level) => LevelFormula(SettingProvider.GlobalSetting.HERO_TALENT_POINT, level);

    static int LevelFormula(string? formula, int level)
        => new VLExpression(formula, 0).EvalToInt(name => name == "LV" ? VLExpression.BindConstant(level) : null);

    // --- Selection on the talent screen

    public rk.UnitTalent? BEFORE_SELECTED_TALENT => beforeSelectedTalent;

    public rk.UnitTalent? SELECTED_TALENT
    {
        get => selectedTalent;
        set
        {
            if (value?.TALENT_IDX == selectedTalent?.TALENT_IDX)
                return;
            (beforeSelectedTalent, selectedTalent) = (selectedTalent, value);
            onSelectTalentChanged.Raise();
        }
    }

    /// <summary>Returns the name of the button of the main hero's first talent, so that tutorials can point at
    /// it.</summary>
    public string getFocusingTutoUnitTalentName()
        => MainDataProvider.getTalentConditionProvider()?.getInfoByHeroIdx_Level(getMainUnit().HERO_IDX, 1) is { } tier
            ? $"Talent_{tier.TALENT1_IDX}" : "";
}
