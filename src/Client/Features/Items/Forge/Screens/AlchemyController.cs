using System.Globalization;

namespace Larkfield;

[UnusedHere]
public enum ALCHEMY_TYPE { RUNE, CRYSTAL }

/// <summary>Combines a rune or crystal with up to five others of its grade into one of the next grade. More materials
/// increase the chance of success.</summary>
public class AlchemyController : MakeComposeParent
{
    public ALCHEMY_TYPE AlchemyType;
    public Label? RateLabel;

    float TOTAL_RATE;

    protected override string Mode => AlchemyType == ALCHEMY_TYPE.RUNE ? "RUNE" : "CRYSTAL";
    protected override int MaterialPlaces => 5;
    protected override bool KeepsMaterialsWhileHidden => true;
    protected override bool IsReady => target.IS_AVAIL && subMaterials is [{ IS_AVAIL: true }, ..];

    string ALCHEMY_LT => L.T(AlchemyType == ALCHEMY_TYPE.RUNE ? "룬" : "크리스탈")!;
    static int Price => Settings.ALCHEMY_COST?.ElementAtOrDefault(target.Row.GRADE) ?? 0;

    /// <summary>Rejects runes and crystals that are worn or in a socket, because they can't be used for
    /// alchemy.</summary>
    protected override bool Accepts(rk.UserItem ui)
        => ui.Row.ITEM_CATEGORY2 == Mode && ui is { OWNER_UNIT_SEQ: 0, PARENT_SEQ: 0 };

    internal override bool Suggests(rk.UserItem ui) => target.IS_AVAIL || Accepts(ui) && Items?.getItemList().Where(other
        => other.Row.ITEM_TYPE == ui.Row.ITEM_TYPE && other.ITEM_GRADE == ui.ITEM_GRADE && Accepts(other))
            .Sum(other => other.ITEM_CNT) > 1;

    internal override bool RisksItems => true;
    internal override bool GainsByMore => subMaterials.Count < MAX_MATERIAL_CNT && TOTAL_RATE < 100;

    protected override rk.UserItem Expected() => target.As(target.Row.NextGradeRow);

    /// <summary>Returns the name and the arguments of the query that fills the material list.</summary>
    protected override (string, string) MaterialQuery(ListController list) => ("getInvenSlotCrystalRuneListSort2",
        $"{list.Object.GetComponentAbove<VLTabLayer>().OrNull()?.TabKey},{target.Row.ITEM_GRADE}");

    protected override rk.Item? WantedIn(DataMapper slot) => target.Row;

    protected override void OnTargetShown()
        => sortInven.OrNull()?.GetComponent<VLTabManager>().OrNull()?.setTab2(target.Row.ITEM_TYPE ?? "");

    protected override void setDataWithSelectedItem()
    {
        base.setDataWithSelectedItem();
        setRate();
        ShowCost(Settings.COST_TYPE_ALCHEMY, Price);
    }

    void setRate()
    {
        var rates = MainDataProvider.getSettingProvider()
            ?.getStringListValue("ALC_RATE_" + Items?.getNextGrade(target.Row.ITEM_GRADE));
        TOTAL_RATE = float.TryParse(rates?.ElementAtOrDefault(subMaterials.Count), CultureInfo.InvariantCulture, out var rate)
            ? rate : 0;
        if (RateLabel.Alive())
            RateLabel.text = rk.Texts.Fill("{0}%", TOTAL_RATE);
    }

    public void DoAlchemy()
    {
        if (!Require(subMaterials.Count > 0, "합성 재료가 부족합니다.") || !RequireTarget()
            || !CostUtil.checkCostAndGo(Settings.COST_TYPE_ALCHEMY, Price))
            return;
        var (mainIdx, counts) = (target.ITEM_IDX, PickedCounts()[target.STACK_TYPE ?? ""]);
        var deed = rk.Texts.Fill("{0}을 합성", ALCHEMY_LT);
        AskAboutRisk(TOTAL_RATE, rk.Texts.Fill("성공률 {0}%\n정말 {1}하시겠습니까?", TOTAL_RATE, deed),
            "재료를 많이 사용할수록 성공할 확률이 증가합니다.", rk.Texts.Fill("{0} 합성", ALCHEMY_LT),
            () => Items?.doAlchemy(mainIdx, counts, Mode, reset, DropMaterials));
    }
}
