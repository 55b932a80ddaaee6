namespace Larkfield;

/// The hero classes.
public partial class HeroProvider() : DataProviderDicInt<rk.Hero>(row => row.HERO_IDX)
{
    public override string RESOURCE_NAME => "HERO";
}

/// Stat formulas of heroes and monsters.
public partial class HeroStatProvider() : DataProviderDicIntPK<rk.HeroStat>("HERO_IDX")
{
    public override string RESOURCE_NAME => "HERO_STAT";
}

/// Skills of heroes.
public partial class HeroSkillProvider() : DataProviderDicIntPK<rk.HeroSkill>("SKILL_IDX")
{
    public override string RESOURCE_NAME => "HERO_SKILL";
}

/// Talents.
public partial class TalentProvider() : DataProviderDicIntPK<rk.Talent>("TALENT_IDX")
{
    public override string RESOURCE_NAME => "TALENT";
}

/// Tiers of the heroes' talent trees.
public partial class TalentConditionProvider : DataProvider<rk.TalentCondition>
{
    public override string RESOURCE_NAME => "TALENT_CONDITION";
}

/// Buffs.
public partial class BuffProvider() : DataProviderDicIntPK<rk.Buff>("BUFF_IDX")
{
    public override string RESOURCE_NAME => "BUFF";
}

/// How the battle screen shows buffs.
public partial class BuffDescProvider() : DataProviderDicInt<rk.BuffDesc>(row => row.BUFF_IDX)
{
    public override string RESOURCE_NAME => "BUFF_DESC";
}
