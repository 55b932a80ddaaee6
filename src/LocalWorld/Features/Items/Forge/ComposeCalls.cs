using RC;
using static Larkfield.LocalWorld.Smithy;

namespace Larkfield.LocalWorld;

/// <summary>Reported when the player has combined runes or crystals, whether or not it succeeded.</summary>
public sealed record Brewed(int ItemIdx) : Deed;

/// <summary>The forge's calls that try to raise runes, crystals and skins by one grade. A failure uses up the price and
/// the materials, but the item itself is kept.</summary>
static class ComposeCalls
{
    const int MostAlchemyMaterials = 5;

    // Tries to raise a rune or crystal by one grade. `mode` is "RUNE" or "CRYSTAL", and `counts` contains the materials
    // and the main item. Each further material increases the chance of success.
    [Handler]
    static item.alchemy_res Alchemy(Call call, int mainIdx, Dictionary<long, int> counts, string mode)
    {
        var (bag, row) = (call.Player.Get<Bag>(), call.Tables.Get<rk.Item>(mainIdx));
        Require(mode is "RUNE" or "CRYSTAL" && row.ITEM_CATEGORY2 == mode, ERR_CODE_CANNOT_BE_COMPOSED);
        call.Player.MustHaveOpened($"COMPOSE{mode}");
        var picked = bag.Picked(new() { [row.STACK_TYPE ?? ""] = counts });
        var main = picked.Find(entry => entry.Item.ItemIdx == mainIdx).Item ?? throw new CallError(ERR_CODE_ITEM_NO_ITEMS);
        var smithy = new Smithy(call, main);
        var next = smithy.NextGrade(ERR_CODE_CANNOT_BE_COMPOSED);
        var materialCount = picked.Sum(entry => (long)entry.Count) - 1;
        var rows = picked.ConvertAll(entry => bag.RowOf(entry.Item));
        Require(materialCount is >= 1 and <= MostAlchemyMaterials && rows.TrueForAll(other => other.ITEM_CATEGORY2 == mode),
            ERR_CODE_ITEM_MATERIAL_NOT_MATCH);
        Require(rows.TrueForAll(other => other.GRADE == row.GRADE), ERR_CODE_ITEM_GRADE_NOT_SAME);

        smithy.Pay("COST_TYPE_ALCHEMY", (int)smithy.Listed("ALCHEMY_COST", row.GRADE));
        var succeeded = call.Chance.Percent(smithy.Listed($"ALC_RATE_{next.ITEM_GRADE}", (int)materialCount));
        foreach (var (material, count) in picked)
            if ((material == main && !succeeded ? count - 1 : count) is > 0 and var used)
                bag.Remove(material, used);
        var result = succeeded ? bag.Create(next) : main;
        call.Player.Did(new Forged(mode, result.ItemIdx, succeeded));
        call.Player.Did(new Brewed(result.ItemIdx));
        return new() { _0 = true, _1 = succeeded, _2 = result.Seq };
    }

    [Handler]
    static item.compose_collection_res ComposeSkins(Call call, long seq, long firstSeq, long secondSeq)
    {
        call.Player.MustHaveOpened("COMPOSECOLLECTION");
        var smithy = new Smithy(call, seq);
        var (bag, row) = (smithy.Bag, smithy.Row);
        Require(row.IS_SKIN && !smithy.Target.IsLocked, ERR_CODE_CANNOT_BE_COMPOSED);
        var next = smithy.NextGrade(ERR_CODE_CANNOT_BE_COMPOSED);
        var materials = smithy.Spares(firstSeq, secondSeq);
        Require(materials.TrueForAll(material => bag.RowOf(material).IS_SKIN), ERR_CODE_ITEM_MATERIAL_NOT_MATCH);
        Require(materials.TrueForAll(material => bag.RowOf(material).GRADE == row.GRADE), ERR_CODE_ITEM_GRADE_NOT_SAME);

        smithy.MustSpare(materials.ConvertAll(material => (material, 1)));
        smithy.Pay("COST_TYPE_COMPOSE", call.Tables.Number($"CPS_SKIN_COST_{next.ITEM_GRADE}"));
        materials.ForEach(material => bag.Remove(material, 1));
        var succeeded = call.Chance.Percent(call.Tables.Number($"CPS_SKIN_RATE_{next.ITEM_GRADE}"));
        if (succeeded)
            bag.Promote(smithy.Target, next);
        return new() { _0 = succeeded, _1 = seq, _2 = true, _3 = smithy.Finish("COLLECTION", succeeded) };
    }
}
