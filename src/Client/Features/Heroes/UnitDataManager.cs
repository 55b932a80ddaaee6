using RC;

namespace Larkfield;

/// The player's heroes. One of them, the main hero, is played.
public partial class UnitDataManager : DataManager
{
    readonly Dictionary<long, rk.UnitInfo> dicUnit = [];
    List<rk.UnitInfo>? unitList;
    long mainUnitSeq, ts_last_load;
    bool is_first_user = true;

    public event EventManager.VoidDelegate? onUnitListUpdate;

    public rk.UnitEquipSet[] EquipSets { get; private set; } = [];
    public rk.UnitTalent[] Talents { get; private set; } = [];
    public Dictionary<int, rk.UnitSkill> SkillLevels { get; private set; } = [];

    /// None before the list is there, and for a new account.
    public rk.UnitInfo? MAIN_UNIT
    {
        get => dicUnit.GetValueOrDefault(mainUnitSeq);
        set
        {
            if (value == null)
                return;
            mainUnitSeq = value.UNIT_SEQ;
            dicUnit[mainUnitSeq] = value;
        }
    }

    /// An empty record when there is none.
    public rk.UnitInfo getMainUnit()
    {
        if (MAIN_UNIT is { } main)
            return main;
        Log.Error("MAIN_UNIT is null");
        return new();
    }

    public List<rk.UnitInfo>? getUnitList() => unitList;

    public override int getDataCount() => unitList?.Count ?? 0;
    public override Type getDataType() => typeof(rk.UnitInfo);

    public override void InitUser()
    {
        if (!is_first_user)
        {
            base.InitUser();
            return;
        }
        is_first_user = false;
        loadUnitList(() => LoadEquipSets(() => LoadTalents(() => LoadSkillLevels(base.InitUser))));
    }

    /// Heroes that the player doesn't have stand in the list, too, without a UNIT_SEQ.
    public void loadUnitList(Action? cb) => unit.get_unit_list(Server, OnReply<unit.get_unit_list_res>(reply =>
    {
        dicUnit.Clear();
        unitList = [.. reply.list ?? []];
        foreach (var hero in unitList)
        {
            dicUnit[hero.UNIT_SEQ] = hero;
            if (hero.LEADER == "Y")
                MAIN_UNIT = hero;
        }
        var owned = unitList.Select(hero => hero.HERO_IDX).ToHashSet();
        unitList.AddRange((MainDataProvider.getHeroProvider()?.list ?? []).Where(row => !owned.Contains(row.HERO_IDX)).Select(row => new rk.UnitInfo { HERO_IDX = row.HERO_IDX }));
        if (MAIN_UNIT != null)
            ts_last_load = reply.now;
        onUnitListUpdate.Raise();
        cb?.Invoke();
    }));

    void LoadEquipSets(Action then) => unit.get_unit_equip_set_list(Server, OnReply<unit.get_unit_equip_set_list_res>(reply =>
    {
        EquipSets = reply.list ?? [];
        then();
    }));

    void LoadTalents(Action then) => unit.get_unit_talent_list(Server, OnReply<unit.get_unit_talent_list_res>(reply =>
    {
        Talents = reply.list ?? [];
        then();
    }));

    void LoadSkillLevels(Action then) => unit.get_skill_level(Server, OnReply<unit.get_skill_level_res>(reply =>
    {
        SkillLevels = reply.skillMap ?? [];
        then();
    }));
}
