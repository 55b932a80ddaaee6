using Larkfield;

namespace rk;

public partial class Talent
{
    /// <summary>The text about this skill variant in the popup where the player chooses one.</summary>
    public string DESC
        => MainDataManager.unitMgr?.MAIN_UNIT?.LEVEL < SettingProvider.GlobalSetting.SKILL_TALENT_AVAIL_LEVEL
            ? Texts.Fill("영웅 레벨 {0}부터 각성할 수 있습니다.", SettingProvider.GlobalSetting.SKILL_TALENT_AVAIL_LEVEL)
            : TALENT_IDX == 0 ? L.T("스킬에 추가 효과를 부여할 수 있습니다.")
            : DESC2;

    public string DESC2 => Fill(INFO, (VALUE ?? "").Split(','));

    /// <summary>Replaces the placeholders in a text, such as {0}, by the values. If there are too few values, returns
    /// the text unchanged.</summary>
    internal static string Fill(string? text, string[] values)
    {
        try
        {
            return string.Format(text ?? "", values);
        }
        catch (FormatException error)
        {
            Log.Error($"\"{text}\" lacks values: {error.Message}");
            return text ?? "";
        }
    }
}

public partial class TalentCondition
{
    internal bool IsReached => MainDataManager.unitMgr?.MAIN_UNIT is { } main && main.LEVEL >= LEVEL;

    public string IS_LOCK => IsReached ? "N" : "Y";
    public string ORD_LEVEL => $"{LEVEL:000}";
}

public partial class UnitTalentGroup
{
    public bool IS_LOCK => TALENT_COND?.IsReached != true;
}

public partial class UnitTalent
{
    Talent? talent;

    public Talent? TALENT
    {
        get => talent ??= TALENT_IDX < 1 ? null : MainDataProvider.getTalentProvider()?.getInfo(TALENT_IDX);
        set => talent = value;
    }

    public int CHECK_LEVEL => LEVEL;

    /// <summary>Whether the main hero's level is high enough for this talent.</summary>
    public bool IS_SAVABLE => MainDataManager.unitMgr?.MAIN_UNIT is { } main
        && MainDataProvider.getTalentConditionProvider()?.getInfoByTalentIdx(main.HERO_IDX, TALENT_IDX)?.IsReached == true;

    /// <summary>The text on a locked talent. It names the hero level that unlocks it.</summary>
    public string OPEN_TEXT => Texts.Fill("영웅 레벨 {0}에 열립니다.", TALENT_GROUP?.TALENT_COND?.LEVEL ?? 0);

    /// <summary>The talent's description, with the values that the next talent point gives.</summary>
    public string TALENT_INFO => TALENT is not { } row ? ""
        : Talent.Fill(row.INFO, [.. (row.VALUE ?? "").Split(',').Select(ValueOf)]);

    string ValueOf(string formula)
    {
        if (formula.Length == 0)
            return "";
        var points = LEVEL < TALENT!.LEVEL_MAX ? LEVEL + 1 : LEVEL;
        var value = new VLExpression(formula, 0).Eval(name => name == "POINT" ? VLExpression.BindConstant(points) : null);
        return value.ToString(value % 1 != 0 ? "F2" : "0");
    }
}
