using Larkfield.Tests.Items;

namespace Larkfield.Tests.Heroes;

public sealed class HeroScreenLifeTests : BagPlayTest
{
    static int Objects => World.FindComponents<Transform>(includeInactive: true).Count;

    [Theory]
    [InlineData("UI_Hero", "UI Root (Hero)/Page/Stats/HP_MAX/Value")]
    [InlineData("UI_Hero_Change", "UI Root (HeroChange)/Info/Name")]
    [InlineData("UI_Hero_Skill", "UI Root (HeroSkill)/Skill/Name")]
    [InlineData("UI_Hero_Talent", "UI Root (HeroTalent)/Talent/Name")]
    [InlineData("UI_Hero_Seal", "UI Root (HeroSeal)/Selected/Name")]
    public void Fifty_visits_leave_as_many_objects_as_before(string screen, string text)
    {
        Enter("town");
        Visit();
        var before = Objects;
        for (var i = 0; i < 50; i++)
            Visit();
        Assert.Equal(before, Objects);

        void Visit()
        {
            MainSceneItem.LoadScenes(screen, true, null, true);
            PlayUntil(() => Shown(text) != null && Read(text) != "", "screen");
            Play(0.15);
            MainSceneItem.UnloadUI();
            PlayUntil(() => Shown(text) == null && MainSceneItem.peek_scene() != screen, "end");
            Play(0.15);
        }
    }
}
