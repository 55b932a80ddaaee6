using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Heroes;

public sealed class StatArithmeticTests : EngineTest
{
    static readonly string[] Names = ["", "A", "B", "C", "HP_MAX"];

    static int IdOf(string name) => Math.Max(0, Array.IndexOf(Names, name));

    // `expected` contains the stats A, B and C at level 20.
    [Theory]
    [InlineData("A:LV*2 A:10 A:5", "", "55 0 0")]
    [InlineData("A:12 A:-5", "", "7 0 0")]
    [InlineData("A:B*2 B:LV/3", "", "12 6 0")]
    [InlineData("A:B+7 C:X+7", "", "0 0 0")]
    [InlineData("A:B+1 B:A+1 C:3", "", "0 0 3")]
    [InlineData("A:A+A+A", "", "0 0 0")]
    [InlineData("A:B+B+B B:A+A+A C:3", "", "0 0 3")]
    [InlineData("A:2*( B:4", "", "0 4 0")]
    [InlineData("A:10", "2:C=B+1 1:B=A*LV 3:A=A+C", "211 200 201")]
    [InlineData("A:10", "1:X=5 1:B=X+1 1:nothing 2:C=HP_MAX+2", "10 0 2")]
    public void Sums_and_derived_formulas_give_the_stats(string sources, string derived, string expected)
    {
        var sums = new StatSums();
        foreach (var source in sources.Split(' ').Select(source => source.Split(':')))
            sums.Add(IdOf(source[0]), source[1]);
        var formulas = derived.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(row => row.Split(':'))
            .Select(row => new rk.FormulaDef { PRIORITY = int.Parse(row[0]), STAT = row[1] });

        var stats = StatArithmetic.Compute(sums, 20, IdOf, formulas,
            [new() { STAT_IDX = 1 }, new() { STAT_IDX = 2 }, new() { STAT_IDX = 3 }]);

        Assert.Equal(expected, $"{stats[1]} {stats[2]} {stats[3]}");
    }

    [Fact]
    public void An_item_grows_by_level_tier_and_fusion()
    {
        var settings = new Dictionary<string, string>
        {
            ["LEVELUP_STAT_ARMOR"] = "LEVEL", ["TIERUP_STAT"] = "TIER*10",
            ["FUSION_STAT_WEAPON"] = "FUSION_LV*100", ["FUSION2_STAT_ARMOR"] = "FUSION_LV*ori",
        };
        var sums = new StatSums();
        sums.AddItem(new()
        {
            ITEM_TYPE = "BODY", ORI_OPT1_TYPE_IDX = 1, ORI_OPT1_VALUE = 1000, ORI_OPT3_TYPE_IDX = 2, ORI_OPT3_VALUE = 7,
            ITEM_OPTION_LIST = [new() { ITEM_OPT_TYPE_IDX = 1, OPT_VALUE = 5 }],
        }, "ARMOR", level: 1, tier: 2, fusion: 3, new(settings.GetValueOrDefault));
        Assert.Equal(("1321+25", "28"), (sums.TextOf(1), sums.TextOf(2)));
    }
}
