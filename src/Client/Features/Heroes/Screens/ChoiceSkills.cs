namespace Larkfield;

/// <summary>The skills of the hero that a new player looks at. A touch describes the skill and has the hero perform
/// it.</summary>
public class ChoiceSkills : Component
{
    public DataMapper[] slots = [];

    /// <summary>The mapper that describes the skill, in the place of the stats.</summary>
    public DataMapper? info;
    public SceneObject? stats;
    public HeroSelectController? screen;

    int heroIdx;

    InitHeroController? Shown => screen.OrNull()?.heroes.FirstOrDefault(hero => hero.Object.ActiveSelf);

    protected override void OnUpdate()
    {
        if (Shown is not { unitInfo.HERO_IDX: var idx } || idx == heroIdx)
            return;
        heroIdx = idx;
        info.OrNull()?.Object.SetActive(false);
        stats.OrNull()?.SetActive(true);
        var skills = MainDataProvider.getHeroSkillProvider()?.getNonTalentedSkillList(idx)
            .FindAll(skill => skill.SKILL_TYPE != "PASSIVE") ?? [];
        for (var i = 0; i < slots.Length; i++)
        {
            slots[i].Object.SetActive(i < skills.Count);
            if (i < skills.Count)
                slots[i].setData(skills[i]);
        }
    }

    public void Play(SceneObject slot)
    {
        if (slot.GetComponent<DataMapper>().OrNull()?.getData<rk.HeroSkill>() is not { } skill || !info.Alive())
            return;
        info.Object.SetActive(true);
        info.setData(skill);
        stats.OrNull()?.SetActive(false);
        Shown.OrNull()?.Perform(skill);
    }
}
