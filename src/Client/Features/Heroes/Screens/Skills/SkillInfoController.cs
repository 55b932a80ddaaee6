namespace Larkfield;

/// Has the model of a screen play the skill that this shows.
public class SkillInfoController : Component
{
    public void actionSkill() { }
}
