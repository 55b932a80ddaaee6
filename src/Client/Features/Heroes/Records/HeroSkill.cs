using Larkfield;

namespace rk;

public partial class HeroSkill
{
    /// The talent that makes this variant; none for a base skill.
    public Talent? TALENT => TALENT_IDX < 1 ? null : talent ??= MainDataProvider.getTalentProvider()?.getInfo(TALENT_IDX);
}
