namespace Larkfield;

/// <summary>The skill buttons on the screen where a new player chooses a hero. A click shows the skill's description,
/// and the hero performs it.</summary>
public class ChoiceSkills : Component
{
    public DataMapper[] slots = [];

    /// <summary>Displays the description of the clicked skill, in place of `stats`.</summary>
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
