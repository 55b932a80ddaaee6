using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for the player's heroes.</summary>
public static class unit
{
    // Heroes and their equipment sets

    public static void get_unit_list(Session session, Action<get_unit_list_res, APIError?> cb)
        => session.CallAsList("unit.get_unit_list", NORMAL, cb);
    public struct get_unit_list_res
    {
        public rk.UnitInfo[]? _0; public readonly rk.UnitInfo[]? list => _0;
        public long _1; public readonly long now => _1;
    }

    /// <summary>Loads the heroes that have changed. `last` is the `now` of the previous reply.</summary>
    public static void get_changed_unit_list(Session session, long last, Action<get_changed_unit_list_res, APIError?> cb)
        => session.CallAsList("unit.get_changed_unit_list", NORMAL, cb, last);
    public struct get_changed_unit_list_res
    {
        public rk.UnitInfo[]? _0; public readonly rk.UnitInfo[]? list => _0;
        public long _1; public readonly long now => _1;
    }

    public static void get_unit_info(Session session, long unit_seq, Action<get_unit_info_res, APIError?> cb)
        => session.CallAsList("unit.get_unit_info", NORMAL, cb, unit_seq);
    public struct get_unit_info_res { public rk.UnitInfo? _0; public readonly rk.UnitInfo? unit_info => _0; }

    public static void buy_unit(Session session, int hero_Idx, Action<buy_unit_res, APIError?> cb)
        => session.CallAsList("unit.buy_unit", NORMAL, cb, hero_Idx);
    public struct buy_unit_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.UnitInfo? _1; public readonly rk.UnitInfo? unitInfo => _1;
    }

    public static void get_unit_equip_set_list(Session session, Action<get_unit_equip_set_list_res, APIError?> cb)
        => session.CallAsList("unit.get_unit_equip_set_list", NORMAL, cb);
    public struct get_unit_equip_set_list_res { public rk.UnitEquipSet[]? _0; public readonly rk.UnitEquipSet[]? list => _0; }

    public static void update_equip_set(Session session, long unit_seq, int setting_idx,
        Action<update_equip_set_res, APIError?> cb)
        => session.CallAsList("unit.update_equip_set", NORMAL, cb, unit_seq, setting_idx);
    public struct update_equip_set_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void set_leader_unit(Session session, long unit_seq, bool isCurrentFieldHeroChange, bool is_first,
        Action<set_leader_unit_res, APIError?> cb)
        => session.CallAsList("unit.set_leader_unit", NORMAL, cb, unit_seq, isCurrentFieldHeroChange, is_first);
    public struct set_leader_unit_res { public bool _0; public readonly bool ret => _0; }

    /// <summary>Loads each hero's last stage, and whether the player can switch to the hero in the current field. The
    /// three arrays are parallel, with one entry for each hero.</summary>
    public static void get_all_hero_recent_stages_and_change_available(Session session,
        Action<get_all_hero_recent_stages_and_change_available_res, APIError?> cb)
        => session.CallAsList("unit.get_all_hero_recent_stages_and_change_available", NORMAL, cb);
    public struct get_all_hero_recent_stages_and_change_available_res
    {
        public int[]? _0; public readonly int[]? hero_idx => _0;
        public int[]? _1; public readonly int[]? recent_stage_idx => _1;
        public bool[]? _2; public readonly bool[]? available => _2;
    }

    public static void get_unit_battle_power_info(Session session, Action<get_unit_battle_power_info_res, APIError?> cb)
        => session.CallAsList("unit.get_unit_battle_power_info", NORMAL, cb);
    public struct get_unit_battle_power_info_res
    {
        public rk.UnitBattlePower? _0;
        public readonly rk.UnitBattlePower? power_info => _0;
    }

    // Choosing a hero's talents, and switching between the hero's talent pages

    public static void get_unit_talent_list(Session session, Action<get_unit_talent_list_res, APIError?> cb)
        => session.CallAsList("unit.get_unit_talent_list", NORMAL, cb);
    public struct get_unit_talent_list_res { public rk.UnitTalent[]? _0; public readonly rk.UnitTalent[]? list => _0; }

    /// <summary>Saves a page of talents. `listIdx` and `listLv` are parallel arrays.</summary>
    public static void set_unit_talent_list(Session session, long unitSeq, int pageNum, int[]? listIdx, int[]? listLv,
        Action<set_unit_talent_list_res, APIError?> cb)
        => session.CallAsList("unit.set_unit_talent_list", NORMAL, cb, unitSeq, pageNum, listIdx, listLv);
    public struct set_unit_talent_list_res
    {
        public bool _0; public readonly bool ret => _0;   // means nothing: a refusal is an error
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void set_unit_talent_page(Session session, long unitSeq, int pageNum,
        Action<set_unit_talent_page_res, APIError?> cb)
        => session.CallAsList("unit.set_unit_talent_page", NORMAL, cb, unitSeq, pageNum);
    public struct set_unit_talent_page_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int retPageNum => _1;
        public int _2; public readonly int newBattlePower => _2;
    }

    public static void set_unit_talent_reset(Session session, long unitSeq, int pageNum,
        Action<set_unit_talent_reset_res, APIError?> cb)
        => session.CallAsList("unit.set_unit_talent_reset", NORMAL, cb, unitSeq, pageNum);
    public struct set_unit_talent_reset_res
    {
        public bool _0; public readonly bool ret => _0;   // means nothing: a refusal is an error
        public int _1; public readonly int newBattlePower => _1;
    }

    // Raising and resetting the levels of the main hero's skills, and buying skill points

    public static void get_skill_level(Session session, Action<get_skill_level_res, APIError?> cb)
        => session.CallAsList("unit.get_skill_level", NORMAL, cb);
    public struct get_skill_level_res
    {
        public bool _0; public readonly bool result => _0;
        public Dictionary<int, rk.UnitSkill>? _1; public readonly Dictionary<int, rk.UnitSkill>? skillMap => _1;
    }

    public static void skill_level_up(Session session, Dictionary<int, int>? lvMap, Dictionary<int, int>? taMap,
        Action<skill_level_up_res, APIError?> cb)
        => session.CallAsList("unit.skill_level_up", NORMAL, cb, lvMap, taMap);
    public struct skill_level_up_res
    {
        public bool _0; public readonly bool result => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void apply_skill_lv(Session session, Action<apply_skill_lv_res, APIError?> cb)
        => session.CallAsList("unit.apply_skill_lv", NORMAL, cb);
    public struct apply_skill_lv_res;

    public static void reset_skill_level(Session session, Action<reset_skill_level_res, APIError?> cb)
        => session.CallAsList("unit.reset_skill_level", NORMAL, cb);
    public struct reset_skill_level_res
    {
        public bool _0; public readonly bool result => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void add_skill_point(Session session, int count, Action<add_skill_point_res, APIError?> cb)
        => session.CallAsList("unit.add_skill_point", NORMAL, cb, count);
    public struct add_skill_point_res
    {
        public bool _0; public readonly bool result => _0;   // means nothing: a refusal is an error
    }

    // Awakening stones

    public static void get_aw_stone_info(Session session, long unit_seq, Action<get_aw_stone_info_res, APIError?> cb)
        => session.CallAsList("unit.get_aw_stone_info", NORMAL, cb, unit_seq);
    public struct get_aw_stone_info_res
    {
        public rk.UnitAwStoneStat[]? _0;
        public readonly rk.UnitAwStoneStat[]? awStoneList => _0;
    }

    /// <summary>Spends points of the awakening stone. `AwIdxList` contains a stat's index once for each level that it
    /// gains.</summary>
    public static void set_aw_stone_stat(Session session, long unit_seq, int[]? AwIdxList,
        Action<set_aw_stone_stat_res, APIError?> cb)
        => session.CallAsList("unit.set_aw_stone_stat", NORMAL, cb, unit_seq, AwIdxList);
    public struct set_aw_stone_stat_res { public int _0; public readonly int newBattlePower => _0; }

    public static void reset_aw_stone_stat(Session session, long unit_seq, Action<reset_aw_stone_stat_res, APIError?> cb)
        => session.CallAsList("unit.reset_aw_stone_stat", NORMAL, cb, unit_seq);
    public struct reset_aw_stone_stat_res { public int _0; public readonly int newBattlePower => _0; }

    // Making, upgrading and wearing seals, each of which gives a hero a unique passive skill

    public static void get_all_uniq_passive(Session session, Action<get_all_uniq_passive_res, APIError?> cb)
        => session.CallAsList("unit.get_all_uniq_passive", NORMAL, cb);
    public struct get_all_uniq_passive_res { public rk.UnitUniqPassive[]? _0; public readonly rk.UnitUniqPassive[]? list => _0; }

    public static void make_uniq_passive(Session session, int uniq_passive_idx, Action<make_uniq_passive_res, APIError?> cb)
        => session.CallAsList("unit.make_uniq_passive", NORMAL, cb, uniq_passive_idx);
    public struct make_uniq_passive_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.UnitUniqPassive? _1; public readonly rk.UnitUniqPassive? unit_uniq_passive => _1;
    }

    public static void set_unit_uniq_passive(Session session, int uniq_passive_idx,
        Action<set_unit_uniq_passive_res, APIError?> cb)
        => session.CallAsList("unit.set_unit_uniq_passive", NORMAL, cb, uniq_passive_idx);
    public struct set_unit_uniq_passive_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.UnitUniqPassive? _1; public readonly rk.UnitUniqPassive? unit_uniq_passive => _1;
    }

    // Titles and revival

    public static void set_unit_title(Session session, int title_idx, Action<set_unit_title_res, APIError?> cb)
        => session.CallAsList("unit.set_unit_title", NORMAL, cb, title_idx);
    public struct set_unit_title_res { public bool _0; public readonly bool ret => _0; }

    public static void relieve_unit_title(Session session, Action<relieve_unit_title_res, APIError?> cb)
        => session.CallAsList("unit.relieve_unit_title", NORMAL, cb);
    public struct relieve_unit_title_res { public bool _0; public readonly bool ret => _0; }

    public static void rebirth(Session session, bool isFree, Action<rebirth_res, APIError?> cb)
        => session.CallAsList("unit.rebirth", NORMAL, cb, isFree);
    public struct rebirth_res
    {
        public bool _0; public readonly bool ret => _0;
        public bool _1; public readonly bool itemUsed => _1;
    }

    public static void delete_rebirth_debuff(Session session, Action<delete_rebirth_debuff_res, APIError?> cb)
        => session.CallAsList("unit.delete_rebirth_debuff", NORMAL, cb);
    public struct delete_rebirth_debuff_res { public bool _0; public readonly bool ret => _0; }
}
