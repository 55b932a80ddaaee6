namespace Larkfield;

/// Built by those who write the skill screen.
public partial class HeroSkillController : Component;
