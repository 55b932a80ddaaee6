namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: 03_Scene_Select_Hero, AwStoneLevelupPopup, PvpLevelupPopup

public partial class UnitDataManager
{
    public rk.UnitEquipSet[] EquipSets { get; private set; } = [];
    public rk.UnitTalent[] Talents { get; private set; } = [];
    public Dictionary<int, rk.UnitSkill> SkillLevels { get; private set; } = [];

    public int GetUseSkillPoint() => SkillLevels.Values.Sum(skill => skill.LEVEL);
    public rk.UnitUniqPassive? getEquippedUniqPassive() => null;
    public void GetEquipSetStat(int setIdx) { }
    public void UpdateEquipSetStat(int setIdx, int newBattlePower) { }

    public void loadUnitEquipSetList(Action? cb) => RC.unit.get_unit_equip_set_list(Server, OnReply<RC.unit.get_unit_equip_set_list_res>(reply =>
    {
        EquipSets = reply.list ?? [];
        cb?.Invoke();
    }));

    public void loadUnitTalent(Action? cb) => RC.unit.get_unit_talent_list(Server, OnReply<RC.unit.get_unit_talent_list_res>(reply =>
    {
        Talents = reply.list ?? [];
        cb?.Invoke();
    }));

    public void loadSkillLevel(Action? cb) => RC.unit.get_skill_level(Server, OnReply<RC.unit.get_skill_level_res>(reply =>
    {
        SkillLevels = reply.skillMap ?? [];
        cb?.Invoke();
    }));

    public void loadUnitAwStoneStatList(Action? cb) => RC.unit.get_aw_stone_info(Server, mainUnitSeq, OnReply<RC.unit.get_aw_stone_info_res>(reply =>
    {
        statListLoad(reply.awStoneList ?? []);
        cb?.Invoke();
    }));

    public void loadUnitUniqPassive(Action? cb) => RC.unit.get_all_uniq_passive(Server, OnReply<RC.unit.get_all_uniq_passive_res>(_ => cb?.Invoke()));

    public bool IS_REBIRTH_DEBUFF { get; set => Change(ref field, value); }
    public float REBIRTH_DEBUFF_UNTIL { get; set => Change(ref field, value); }

    void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        onRebirthDebuffChanged.Raise();
    }

    public void ShowRebirthConfirm() => Log.Warning("ShowRebirthConfirm");
}

public partial class InitHeroController : Component
{
    public SceneObject? m_SelectEffect;
    public HeroSelectController? hsc;
}

public partial class HeroSelectController : Component
{
    public bool _HideEffect;
}
