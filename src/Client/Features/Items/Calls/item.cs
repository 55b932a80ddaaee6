using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for items. Where `idx_cnt_map` is a dictionary of dictionaries, it contains how many items to
/// use or sell, first by `UserItem.STACK_TYPE`, then by `UserItem.SAVE_KEY`.</summary>
public static class item
{
    // Calls for the inventory

    public static void get_item_list(Session session, Action<get_item_list_res, APIError?> cb)
        => session.CallAsList("item.get_item_list", NORMAL, cb);
    public struct get_item_list_res { public rk.UserItem[]? _0; public readonly rk.UserItem[]? list => _0; }

    public static void get_changed_item_list(Session session, long last, Action<get_changed_item_list_res, APIError?> cb)
        => session.CallAsList("item.get_changed_item_list", NORMAL, cb, last);
    public struct get_changed_item_list_res { public rk.UserItem[]? _0; public readonly rk.UserItem[]? list => _0; }

    public static void get_item_opt_list(Session session, Action<get_item_opt_list_res, APIError?> cb)
        => session.CallAsList("item.get_item_opt_list", NORMAL, cb);
    public struct get_item_opt_list_res { public rk.UserItemOpt[]? _0; public readonly rk.UserItemOpt[]? list => _0; }

    public static void get_changed_item_opt_list(Session session, long last, Action<get_changed_item_opt_list_res, APIError?> cb)
        => session.CallAsList("item.get_changed_item_opt_list", NORMAL, cb, last);
    public struct get_changed_item_opt_list_res { public rk.UserItemOpt[]? _0; public readonly rk.UserItemOpt[]? list => _0; }

    /// <summary>Loads one item. If it no longer exists, the reply contains an item with sequence 0.</summary>
    public static void get_user_item_by_item_seq(Session session, long item_seq,
        Action<get_user_item_by_item_seq_res, APIError?> cb)
        => session.CallAsList("item.get_user_item_by_item_seq", NORMAL, cb, item_seq);
    public struct get_user_item_by_item_seq_res
    {
        public rk.UserItem? _0; public readonly rk.UserItem? userItem => _0;
        public rk.UserItemOpt[]? _1; public readonly rk.UserItemOpt[]? userItemOpt => _1;
    }

    public static void get_equip_items_by_hero(Session session, long hero_idx, Action<get_equip_items_by_hero_res, APIError?> cb)
        => session.CallAsList("item.get_equip_items_by_hero", NORMAL, cb, hero_idx);
    public struct get_equip_items_by_hero_res { public rk.UserItem[]? _0; public readonly rk.UserItem[]? list => _0; }

    // Items worn by a hero. `setting_idx` is the equipment set, or -1 for skins, pets and mounts.

    public static void attach_item_to_unit(Session session, long unit_seq, long item_seq, int setting_idx,
        Action<attach_item_to_unit_res, APIError?> cb)
        => session.CallAsList("item.attach_item_to_unit", NORMAL, cb, unit_seq, item_seq, setting_idx);
    public struct attach_item_to_unit_res
    {
        public rk.UserItem? _0; public readonly rk.UserItem? itemInfo => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void attach_item_list_to_unit(Session session, long unit_seq, long[]? item_seq_list, int setting_idx,
        Action<attach_item_list_to_unit_res, APIError?> cb)
        => session.CallAsList("item.attach_item_list_to_unit", NORMAL, cb, unit_seq, item_seq_list, setting_idx);
    public struct attach_item_list_to_unit_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    /// <summary>Takes an item off a hero. Mind the order of parameters: `setting_idx` comes before `item_seq`, unlike
    /// in the related calls.</summary>
    public static void detach_item_from_unit(Session session, long unit_seq, int setting_idx, long item_seq,
        Action<detach_item_from_unit_res, APIError?> cb)
        => session.CallAsList("item.detach_item_from_unit", NORMAL, cb, unit_seq, setting_idx, item_seq);
    public struct detach_item_from_unit_res
    {
        public rk.UserItem? _0; public readonly rk.UserItem? itemInfo => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void detach_item_from_unit_without_setting_idx(Session session, long unit_seq, long item_seq,
        Action<detach_item_from_unit_without_setting_idx_res, APIError?> cb)
        => session.CallAsList("item.detach_item_from_unit_without_setting_idx", NORMAL, cb, unit_seq, item_seq);
    public struct detach_item_from_unit_without_setting_idx_res
    {
        public rk.UserItem? _0; public readonly rk.UserItem? useritem => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void change_skin_hide_to_unit(Session session, long unit_seq, long item_seq, int setting_idx,
        Action<change_skin_hide_to_unit_res, APIError?> cb)
        => session.CallAsList("item.change_skin_hide_to_unit", NORMAL, cb, unit_seq, item_seq, setting_idx);
    public struct change_skin_hide_to_unit_res { public rk.UserItem? _0; public readonly rk.UserItem? itemInfo => _0; }

    // Requests to the server to use, sell, lock and move items

    public static void use_item(Session session, long item_seq, Action<use_item_res, APIError?> cb)
        => session.CallAsList("item.use_item", NORMAL, cb, item_seq);
    public struct use_item_res
    {
        public bool _0; public readonly bool ret => _0;
        public rk.Reward? _1; public readonly rk.Reward? reward => _1;
    }

    /// <summary>Uses several items of a stack. `picked_item_idx` is the item chosen from a choice box, or 0.</summary>
    public static void use_items(Session session, long item_seq, int picked_item_idx, int item_cnt,
        Action<use_items_res, APIError?> cb)
        => session.CallAsList("item.use_items", NORMAL, cb, item_seq, picked_item_idx, item_cnt);
    public struct use_items_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.Reward[]? _1; public readonly rk.Reward[]? rewardList => _1;
    }

    public static void sell_item(Session session, long item_seq, int cnt, Action<sell_item_res, APIError?> cb)
        => session.CallAsList("item.sell_item", NORMAL, cb, item_seq, cnt);
    public struct sell_item_res { public bool _0; public readonly bool ret => _0; }

    public static void auto_sell_item2(Session session, Dictionary<string, Dictionary<long, int>>? idx_cnt_map,
        Action<auto_sell_item2_res, APIError?> cb)
        => session.CallAsList("item.auto_sell_item2", NORMAL, cb, idx_cnt_map);
    public struct auto_sell_item2_res
    {
        public bool _0; public readonly bool result => _0;
        public int _1; public readonly int sell_cost => _1;
        public int _2; public readonly int item_cnt => _2;
    }

    public static void item_Lock(Session session, long item_seq, Action<item_Lock_res, APIError?> cb)
        => session.CallAsList("item.item_Lock", NORMAL, cb, item_seq);
    public struct item_Lock_res { public bool _0; public readonly bool result => _0; }

    /// <summary>Moves an item to another bag. If that fails, `RESULT_CODE` gives the reason, such as "NO_INVEN_SLOT"
    /// for a full bag.</summary>
    public static void move_inven(Session session, long item_seq, string? inven_type, Action<move_inven_res, APIError?> cb)
        => session.CallAsList("item.move_inven", NORMAL, cb, item_seq, inven_type);
    public struct move_inven_res
    {
        public bool _0; public readonly bool ret => _0;
        public string? _1; public readonly string? RESULT_CODE => _1;
    }

    public static void extend_inven_size(Session session, string? inven_type, Action<extend_inven_size_res, APIError?> cb)
        => session.CallAsList("item.extend_inven_size", NORMAL, cb, inven_type);
    public struct extend_inven_size_res { public bool _0; public readonly bool ret => _0; }

    // Server calls for forging items

    public static void item_levelup(Session session, long item_seq, Dictionary<string, Dictionary<long, int>>? idx_cnt_map,
        Action<item_levelup_res, APIError?> cb)
        => session.CallAsList("item.item_levelup", NORMAL, cb, item_seq, idx_cnt_map);
    public struct item_levelup_res
    {
        public bool _0; public readonly bool result => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void item_upgrade(Session session, long item_seq, Dictionary<string, Dictionary<long, int>>? idx_cnt_map,
        Action<item_upgrade_res, APIError?> cb)
        => session.CallAsList("item.item_upgrade", NORMAL, cb, item_seq, idx_cnt_map);
    public struct item_upgrade_res
    {
        public long _0; public readonly long res_item_seq => _0;
        public bool _1; public readonly bool result => _1;
        public int _2; public readonly int newBattlePower => _2;
    }

    public static void upgrade_tier(Session session, long item_seq, Action<upgrade_tier_res, APIError?> cb)
        => session.CallAsList("item.upgrade_tier", NORMAL, cb, item_seq);
    public struct upgrade_tier_res
    {
        public bool _0; public readonly bool TierUpResult => _0;
        public bool _1; public readonly bool result => _1;
        public int _2; public readonly int newBattlePower => _2;
    }

    public static void tier_transmission(Session session, long to_item_seq, long from_item_seq,
        Action<tier_transmission_res, APIError?> cb)
        => session.CallAsList("item.tier_transmission", NORMAL, cb, to_item_seq, from_item_seq);
    public struct tier_transmission_res
    {
        public bool _0; public readonly bool result => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void change_random_option(Session session, long item_seq, Action<change_random_option_res, APIError?> cb)
        => session.CallAsList("item.change_random_option", NORMAL, cb, item_seq);
    public struct change_random_option_res
    {
        public bool _0; public readonly bool result => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void item_masterpiece(Session session, long main_item_seq, Action<item_masterpiece_res, APIError?> cb)
        => session.CallAsList("item.item_masterpiece", NORMAL, cb, main_item_seq);
    public struct item_masterpiece_res
    {
        public bool _0; public readonly bool result => _0;
        public long _1; public readonly long res_item_seq => _1;
        public int _2; public readonly int newBattlePower => _2;
    }

    public static void item_fusion(Session session, long item_seq, long[]? mat_item_seq_list,
        Action<item_fusion_res, APIError?> cb)
        => session.CallAsList("item.item_fusion", NORMAL, cb, item_seq, mat_item_seq_list);
    public struct item_fusion_res
    {
        public long _0; public readonly long res_item_seq => _0;
        public bool _1; public readonly bool result => _1;
        public int _2; public readonly int newBattlePower => _2;
    }

    public static void compose_collection(Session session, long item_seq, long mat1_seq, long mat2_seq,
        Action<compose_collection_res, APIError?> cb)
        => session.CallAsList("item.compose_collection", NORMAL, cb, item_seq, mat1_seq, mat2_seq);
    public struct compose_collection_res
    {
        public bool _0; public readonly bool collectionResult => _0;
        public long _1; public readonly long res_item_seq => _1;
        public bool _2; public readonly bool result => _2;
        public int _3; public readonly int newBattlePower => _3;
    }

    public static void alchemy(Session session, int main_idx, Dictionary<long, int>? idx_cnt_map, string? alchemy_type,
        Action<alchemy_res, APIError?> cb)
        => session.CallAsList("item.alchemy", NORMAL, cb, main_idx, idx_cnt_map, alchemy_type);
    public struct alchemy_res
    {
        public bool _0; public readonly bool result => _0;
        public bool _1; public readonly bool alchemyResult => _1;
        public long _2; public readonly long res_item_seq => _2;
    }

    // Calls for sockets and runes

    public static void attach_crystal_to_item(Session session, long opt_seq, long item_seq,
        Action<attach_crystal_to_item_res, APIError?> cb)
        => session.CallAsList("item.attach_crystal_to_item", NORMAL, cb, opt_seq, item_seq);
    public struct attach_crystal_to_item_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void detach_crystal_from_item(Session session, long opt_seq, Action<detach_crystal_from_item_res, APIError?> cb)
        => session.CallAsList("item.detach_crystal_from_item", NORMAL, cb, opt_seq);
    public struct detach_crystal_from_item_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void attach_rune_to_unit(Session session, long unit_seq, long rune_item_seq,
        Action<attach_rune_to_unit_res, APIError?> cb)
        => session.CallAsList("item.attach_rune_to_unit", NORMAL, cb, unit_seq, rune_item_seq);
    public struct attach_rune_to_unit_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void detach_rune_from_unit(Session session, long rune_item_seq, Action<detach_rune_from_unit_res, APIError?> cb)
        => session.CallAsList("item.detach_rune_from_unit", NORMAL, cb, rune_item_seq);
    public struct detach_rune_from_unit_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void detach_all_rune_from_unit(Session session, Action<detach_all_rune_from_unit_res, APIError?> cb)
        => session.CallAsList("item.detach_all_rune_from_unit", NORMAL, cb);
    public struct detach_all_rune_from_unit_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    // Server calls for crafting slots

    public static void get_recipe_slot_list(Session session, int npc_idx, Action<get_recipe_slot_list_res, APIError?> cb)
        => session.CallAsList("item.get_recipe_slot_list", NORMAL, cb, npc_idx);
    public struct get_recipe_slot_list_res
    {
        public bool _0; public readonly bool ret => _0;
        public rk.RecipeSlot[]? _1; public readonly rk.RecipeSlot[]? list => _1;
    }

    public static void get_all_recipe_slot_list(Session session, Action<get_all_recipe_slot_list_res, APIError?> cb)
        => session.CallAsList("item.get_all_recipe_slot_list", NORMAL, cb);
    public struct get_all_recipe_slot_list_res
    {
        public bool _0; public readonly bool ret => _0;
        public rk.RecipeSlot[]? _1; public readonly rk.RecipeSlot[]? list => _1;
    }

    public static void open_recipe_slot(Session session, int npc_idx, Action<open_recipe_slot_res, APIError?> cb)
        => session.CallAsList("item.open_recipe_slot", NORMAL, cb, npc_idx);
    public struct open_recipe_slot_res { public bool _0; public readonly bool ret => _0; }

    public static void complete_recipe_slot(Session session, int npc_idx, int slot_idx,
        Action<complete_recipe_slot_res, APIError?> cb)
        => session.CallAsList("item.complete_recipe_slot", NORMAL, cb, npc_idx, slot_idx);
    public struct complete_recipe_slot_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int cost => _1;
    }

    public static void cancel_recipe_slot(Session session, int npc_idx, int slot_idx,
        Action<cancel_recipe_slot_res, APIError?> cb)
        => session.CallAsList("item.cancel_recipe_slot", NORMAL, cb, npc_idx, slot_idx);
    public struct cancel_recipe_slot_res { public bool _0; public readonly bool ret => _0; }
}
