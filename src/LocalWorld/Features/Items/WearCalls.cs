using RC;

namespace Larkfield.LocalWorld;

/// <summary>Reported when a hero has equipped gear, a skin, a pet, a ride or a rune.</summary>
public sealed record Equipped(int ItemIdx) : Deed;

public sealed record CrystalSet(int CrystalIdx) : Deed;

/// <summary>The calls that equip and remove gear, crystals and runes. Most replies contain the main hero's new battle
/// power.</summary>
static class WearCalls
{
    static Bag BagOf(Call call) => call.Player.Get<Bag>();
    static int Power(Call call) => HeroCalls.Power(call.Player, call.Player.MainHero);

    // --- Equipment sets

    [Handler]
    static unit.get_unit_equip_set_list_res ListSets(Call call) => new()
    {
        _0 = [.. BagOf(call).Wearings.Select(worn => new rk.UnitEquipSet
        {
            USER_SEQ = call.UserSeq,
            INVEN_TYPE = $"{(worn.Set == Bag.CollectionSet ? "COL_" : "")}{call.Player.Hero(worn.HeroSeq).HeroIdx}",
            SETTING_IDX = worn.Set,
            PART_IDX = worn.Part,
            ITEM_SEQ = worn.ItemSeq,
            HIDE_YN = worn.IsHidden ? "Y" : "N",
        })],
    };

    [Handler]
    static unit.update_equip_set_res Activate(Call call, long heroSeq, int set)
    {
        var hero = call.Player.Hero(heroSeq);
        MustBeOpen(call, hero, set);
        BagOf(call).Activate(hero, set);
        return new() { _0 = true, _1 = Power(call) };
    }

    [Handler]
    static item.attach_item_to_unit_res WearOne(Call call, long heroSeq, long itemSeq, [Between(-1, int.MaxValue)] int set)
        => new() { _0 = BagCalls.Record(call.Player, Wear(call, heroSeq, itemSeq, set)), _1 = Power(call) };

    // Equips several items at once. A hero has fewer than 20 equipment slots, so the limit never affects valid calls.
    [Handler]
    static item.attach_item_list_to_unit_res WearAll(Call call, long heroSeq, [Longest(20)] long[] itemSeqs, int set)
    {
        foreach (var itemSeq in itemSeqs)
            Wear(call, heroSeq, itemSeq, set);
        return new() { _0 = true, _1 = Power(call) };
    }

    // Refuses the call if the player hasn't unlocked this equipment set and isn't using it already.
    static void MustBeOpen(Call call, Hero hero, int set)
    {
        if (set > Bag.FirstSet && set != BagOf(call).ActiveSet(hero))
            call.Player.MustHaveOpened("EQUIP_SET");
    }

    static Item Wear(Call call, long heroSeq, long itemSeq, int set)
    {
        var (hero, owned) = (call.Player.Hero(heroSeq), BagOf(call).Own(itemSeq));
        MustBeOpen(call, hero, set);
        BagOf(call).Wear(hero, set, owned);
        call.Player.Did(new Equipped(owned.ItemIdx));
        return owned;
    }

    [Handler]
    static item.detach_item_from_unit_res TakeOff(Call call, long heroSeq, [Between(-1, int.MaxValue)] int set, long itemSeq)
    {
        var owned = BagOf(call).Own(itemSeq);
        BagOf(call).TakeOff(call.Player.Hero(heroSeq), set, owned);
        return new() { _0 = BagCalls.Record(call.Player, owned), _1 = Power(call) };
    }

    [Handler]
    static item.detach_item_from_unit_without_setting_idx_res TakeOffEverywhere(Call call, long heroSeq, long itemSeq)
    {
        var owned = BagOf(call).Own(itemSeq);
        BagOf(call).TakeOff(call.Player.Hero(heroSeq), null, owned);
        return new() { _0 = BagCalls.Record(call.Player, owned), _1 = Power(call) };
    }

    // Hides an equipped skin or pet, or shows it again. Its stats count in both cases.
    [Handler]
    static item.change_skin_hide_to_unit_res ToggleHidden(Call call, long heroSeq, long itemSeq)
    {
        var (bag, hero) = (BagOf(call), call.Player.Hero(heroSeq));
        var owned = bag.Own(itemSeq);
        if (bag.RowOf(owned) is not ({ IS_SKIN: true } or { IS_PET: true })
            || bag.Wearings.FirstOrDefault(worn => worn.HeroSeq == hero.Seq && worn.ItemSeq == itemSeq) is not { } wearing)
            throw new CallError(ERR_CODE_ITEM_NOT_IN_INVEN_OR_UNIT);
        wearing.IsHidden = !wearing.IsHidden;
        call.Player.RefreshSheet();
        return new() { _0 = BagCalls.Record(call.Player, owned) };
    }

    // --- Putting crystals into an item's sockets and removing them

    [Handler]
    static item.attach_crystal_to_item_res SetCrystal(Call call, long socketSeq, long crystalSeq)
    {
        var bag = BagOf(call);
        var (socket, crystal) = (bag.Socket(socketSeq), bag.Own(crystalSeq));
        var row = bag.RowOf(crystal);
        if (socket.HeldSeq != 0 || row.ITEM_TYPE != $"CRYSTAL_{bag.RowOf(bag.Own(socket.ItemSeq)).TAB_TYPE}"
            || socket.Condition != "ALL" && socket.Condition != rk.ItemGrades.SocketOf(row.ITEM_GRADE))
            throw new CallError(ERR_CODE_CRYSTAL_INFO_ERR);
        bag.PutCrystal(socket, crystal);
        call.Player.Did(new CrystalSet(crystal.ItemIdx));
        return new() { _0 = true, _1 = Power(call) };
    }

    [Handler]
    static item.detach_crystal_from_item_res TakeOutCrystal(Call call, long socketSeq)
    {
        var bag = BagOf(call);
        var socket = bag.Socket(socketSeq);
        var crystal = bag.Find(socket.HeldSeq) ?? throw new CallError(ERR_CODE_CRYSTAL_INFO_ERR);
        bag.TakeCrystal(socket);
        Charge(call, crystal, "V_DETACH_CRYSTAL_COST_REDUCE");
        return new() { _0 = true, _1 = Power(call) };
    }

    // --- Putting runes on a hero and taking them off

    [Handler]
    static item.attach_rune_to_unit_res WearRune(Call call, long heroSeq, long runeSeq)
    {
        var (bag, hero) = (BagOf(call), call.Player.Hero(heroSeq));
        var rune = bag.Own(runeSeq);
        if (!hero.IsLeader || !bag.RowOf(rune).IsOfFamily("RUNE_"))
            throw new CallError(ERR_CODE_ITEM_CANT_EQUIP);
        if (bag.RunesOf(hero).Count() >= call.Tables.Number("MAX_RUNE_ATTACH_COUNT"))
            throw new CallError(ERR_CODE_ITEM_ATTACH_OVERFLOW);
        bag.MoveRune(rune, hero);
        call.Player.Did(new Equipped(rune.ItemIdx));
        return new() { _0 = true, _1 = Power(call) };
    }

    [Handler]
    static item.detach_rune_from_unit_res TakeOffRune(Call call, long runeSeq)
    {
        TakeOff(call, WornRunes(call).Find(rune => rune.Seq == runeSeq)
            ?? throw new CallError(ERR_CODE_ITEM_NOT_IN_INVEN_OR_UNIT));
        return new() { _0 = true, _1 = Power(call) };
    }

    [Handler]
    static item.detach_all_rune_from_unit_res TakeOffAllRunes(Call call)
    {
        WornRunes(call).ForEach(rune => TakeOff(call, rune));
        return new() { _0 = true, _1 = Power(call) };
    }

    static List<Item> WornRunes(Call call) => call.Player.MainHero is { } hero ? [.. BagOf(call).RunesOf(hero)] : [];

    static void TakeOff(Call call, Item rune)
    {
        BagOf(call).MoveRune(rune, null);
        Charge(call, rune, vipKey: null);
    }

    // Charges the price for removing a crystal or rune, which is already back in the bag. If the bag is overfull or the
    // player can't pay, refuses the call, which also undoes the removal.
    static void Charge(Call call, Item returned, string? vipKey)
    {
        if (BagOf(call).FreeSlots(returned.Place) < 0)
            throw new CallError(ERR_CODE_ITEM_NO_INVEN_SPACE);
        var row = BagOf(call).RowOf(returned);
        call.Player.Pay(row.TAKE_OFF_COST_TYPE ?? "", call.Player.VipReduced(vipKey, row.TAKE_OFF_COST_VALUE));
    }
}
