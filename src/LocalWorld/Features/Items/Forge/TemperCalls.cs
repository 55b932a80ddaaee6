using RC;
using static Larkfield.LocalWorld.Smithy;

namespace Larkfield.LocalWorld;

/// <summary>The forge's calls that raise an item's tier, move a tier to another item, draw new random options, and
/// create masterpieces and fusions.</summary>
static class TemperCalls
{
    // Tries to raise an item's tier. A failure uses up the price and the materials, but leaves the item unchanged.
    [Handler]
    static item.upgrade_tier_res TierUp(Call call, long seq)
    {
        call.Player.MustHaveOpened("ITEMTIERUP");
        var smithy = new Smithy(call, seq);
        var (player, target, row) = (call.Player, smithy.Target, smithy.Row);
        Require(row.AVAIL_TIERUP != "N", ERR_CODE_ITEM_CANNOT_TIERUP);
        Require(smithy.HasTierRoom, ERR_CODE_ITEM_TIERUP_MAX);
        Require(target.Tier < smithy.Listed("TIER_UPGRADE_LIMIT", row.GRADE), ERR_CODE_ITEM_MAX_TIERUP_BY_GRADE);
        var recipe = smithy.Recipe("TIER", row.ITEM_TIER_GROUP_IDX, target.Tier)
            ?? throw new CallError(ERR_CODE_ITEM_CANNOT_TIERUP);

        player.Pay(recipe.COST_TYPE ?? "", player.VipReduced("V_UPGRADE_TIER_COST_REDUCE", recipe.COST_VALUE));
        smithy.Take(recipe.Materials()
            .Select(material => (material.ItemIdx, player.VipReduced("V_TIER_MATERIAL_REDUCE", material.Count))));
        var succeeded = call.Chance.Percent(recipe.RATE);
        if (succeeded)
            target.Tier++;
        return new() { _0 = succeeded, _1 = true, _2 = smithy.Finish("TIER", succeeded) };
    }

    // Moves the tier of the item `fromSeq` to the item `toSeq`. The player keeps both, but `fromSeq` falls back to the
    // base tier.
    [Handler]
    static item.tier_transmission_res Transmit(Call call, long toSeq, long fromSeq)
    {
        call.Player.MustHaveOpened("TRANSMISSION");
        var smithy = new Smithy(call, toSeq);
        var (target, giver) = (smithy.Target, smithy.Bag.Own(fromSeq));
        Require(smithy.Row.AVAIL_TIER_TRANSMISSION != "N" && !giver.IsLocked, ERR_CODE_ITEM_NO_ITEM_INFO);
        Require(giver.ItemIdx == target.ItemIdx, ERR_CODE_NOT_SAME_ITEM_IDX);
        Require(giver.Tier > target.Tier, ERR_CODE_SMALLER_THAN_TO_TIER);
        Require(giver.Tier <= target.MaxTier, ERR_CODE_SMALLER_THAN_FROM_MAX_TIER);

        smithy.Pay("COST_TYPE_TRANSMISSION", call.Tables.Number("COST_TRANSMISSION"));
        smithy.Take([(call.Tables.Number("TRANSMISSION_MATERIAL_IDX"), call.Tables.Number("TRANSMISSION_MATERIAL_CNT"))]);
        (target.Tier, giver.Tier) = (giver.Tier, call.Tables.Number("BASE_TIER_VALUE"));
        smithy.Bag.Changed(giver);
        return new() { _0 = true, _1 = smithy.Finish("TRANSMISSION") };
    }

    [Handler]
    static item.change_random_option_res ChangeOptions(Call call, long seq)
    {
        call.Player.MustHaveOpened("CHANGE_OPTION");
        var smithy = new Smithy(call, seq);
        var (target, row) = (smithy.Target, smithy.Row);
        Require(row.AVAIL_CHANGE_OPTION != "N" && !target.IsLocked && target.Slots.Exists(slot => slot.Index < 0),
            ERR_CODE_ITEM_NO_ITEM_INFO);
        smithy.Pay($"{row.INVEN_TYPE}_OPT_CHANGE_COST_TYPE",
            (int)smithy.Listed($"{row.INVEN_TYPE}_OPT_CHANGE_COST_VALUE", row.GRADE));
        smithy.Bag.RollOptions(target);
        return new() { _0 = true, _1 = smithy.Finish("CHANGE") };
    }

    [Handler]
    static item.item_masterpiece_res MakeMasterpiece(Call call, long seq)
    {
        call.Player.MustHaveOpened("MASTERPIECE");
        var smithy = new Smithy(call, seq);
        var (target, row) = (smithy.Target, smithy.Row);
        Require(row.IS_MASTERPIECE != "Y", ERR_CODE_ALREADY_MASTERPIECE);
        Require(row.GRADE >= smithy.TopGrade, ERR_CODE_NOT_MAX_GRADE);
        var recipe = smithy.RecipeFromTarget("MASTERPIECE") ?? throw new CallError(ERR_CODE_MASTERPIECE_NO_RECIPE);
        Require(target.Level >= smithy.TopLevel, ERR_CODE_ITEM_NOT_MAX_LEVEL);
        Require(target.Tier >= call.Tables.Number("ITEM_MASTERPIECE_TIER"), ERR_CODE_NOT_ENOUGH_TIER);

        call.Player.Pay(recipe.COST_TYPE ?? "", recipe.COST_VALUE);
        smithy.Take(recipe.Materials().Skip(1));   // Skip the first material, which is the improved item itself.
        smithy.Bag.Transform(target, call.Tables.Get<rk.Item>(recipe.ITEM_IDX));
        return new() { _0 = true, _1 = seq, _2 = smithy.Finish("MASTERPIECE") };
    }

    // Raises an item's fusion level by one. `materialSeqs` are the ancient and sealed pieces required by the recipe.
    // The other materials are taken from the bag automatically.
    [Handler]
    static item.item_fusion_res Fuse(Call call, long seq, long[] materialSeqs)
    {
        call.Player.MustHaveOpened("FUSION");
        var smithy = new Smithy(call, seq);
        var (bag, target, row) = (smithy.Bag, smithy.Target, smithy.Row);
        Require(row.GRADE >= smithy.TopGrade && row.AVAIL_FUSION != "N", ERR_CODE_FUSION_NO_RECIPE);
        Require(target.Fusion < call.Tables.Number("ITEMFUSION_MAX_LV"), ERR_CODE_ITEM_FUSION_MAX_OVER);
        var recipe = smithy.Recipe("FUSION", target.ItemIdx, target.Fusion) ?? throw new CallError(ERR_CODE_FUSION_NO_RECIPE);
        Require(target.Level >= smithy.TopLevel, ERR_CODE_ITEM_NOT_MAX_LEVEL);
        Require(Math.Min(target.Tier, target.MaxTier) >= call.Tables.Number("ITEMFUSION_TIERUP_TERMS"), ERR_CODE_NOT_ENOUGH_TIER);
        var pieces = smithy.Spares(materialSeqs);
        var offered = pieces.ConvertAll(bag.RowOf);
        var wanted = recipe.Materials().ToLookup(material => call.Tables.Get<rk.Item>(material.ItemIdx).FusionKind);
        Require(offered.TrueForAll(piece => piece.FUSION_MAT != "N" && piece.ITEM_TYPE == row.ITEM_TYPE && piece.FusionKind != "")
            && rk.Item.FusionKinds.All(kind => offered.Count(piece => piece.FusionKind == kind) == wanted[kind].Count()),
            ERR_CODE_ITEM_MATERIAL_NOT_MATCH);

        call.Player.Pay(recipe.COST_TYPE ?? "", recipe.COST_VALUE);
        pieces.ForEach(piece => bag.Remove(piece, 1));
        smithy.Take(wanted[""]);
        target.Fusion++;
        return new() { _0 = seq, _1 = true, _2 = smithy.Finish("FUSION") };
    }
}
