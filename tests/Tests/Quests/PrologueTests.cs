using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Cameras;

namespace Larkfield.Tests.Quests;

/// <summary>Tests the story of the prologue and takes screenshots of it.</summary>
public class PrologueTests : PicturedPlayTest
{
    const int Prologue = 1000, Capling = 21001, Owl = 21009;

    QuestProgress Progress => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().Held[Prologue]);

    // Hunts monsters as if the player had tapped on the quest.
    void Hunt(int mobIdx, int count)
    {
        // Remember the current quest step. When enough monsters are killed, the next step may begin at once and reset
        // the number of kills.
        var step = Progress.Order;
        PlayUntil(() =>
        {
            // Repeat the order, because the idle hero's client keeps replacing it by its own: to attack only whoever
            // attacks the hero.
            if ((ServerHero.Target is { IsAlive: true } present ? present : Nearest(mobIdx)) is { } foe)
                ServerHero.Obey(new vq.CMsgSetTrackTarget { TargetId = foe.Id, MobIdx = [mobIdx] });
            return Progress is var now && (now.Order > step || now.Counts.Values.Sum() >= count);
        }, $"{count} of {mobIdx}", seconds: 100);
        Assert.True(ServerHero.Deaths == 0);
    }

    [Fact]
    public void The_first_fight_is_easy_and_gives_no_experience()
    {
        Enter("night:2");
        Hunt(Capling, 3);
        Assert.Equal(0, MainDataManager.getUnitDataManager()!.getMainUnit().EXP);
    }

    [Fact]
    public void The_other_heroes_help_against_the_owl()
    {
        Enter("night:6");
        PlayUntil(() =>
        {
            // Tell the server that the opening scene is over. Until then, the allies wait.
            ServerHero.Obey(new vq.CMsgCutScene());
            return ServerHero.Field.Heroes.Count == 3;
        }, "allies", 20);
        Play(3);
        Picture("owl-0");
        Hunt(Owl, 1);
        Picture("owl-1");
        Assert.All(ServerHero.Field.Heroes, hero => Assert.True(hero.DamageDealt > 0));
    }
}
