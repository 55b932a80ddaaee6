using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Quests;

/// <summary>Tests how the server handles the quests in the last two chapters of the story.</summary>
public sealed class DawnQuestTests : WorldTest
{
    const int Town = 1001;

    void Reach(int quest, int order) => Change(player =>
    {
        var log = player.Get<QuestLog>();
        log.SkipTo(quest, withRewards: true);
        log.SkipSteps(quest, order);
        player.Admit(Town);
    });

    bool MayFinish(int quest, int order)
    {
        try
        {
            Server.Call<quest.quest_done_res>(UserSeq, quest, order);
            return true;
        }
        catch (CallError)
        {
            return false;
        }
    }

    // What a player may already have done when he reaches each of these quest steps. It must count, so that he can
    // finish the step.
    static readonly Dictionary<(int Quest, int Order), Action<Player>> deeds = new()
    {
        [(1012, 5)] = player => Wear(player, 10501),
        [(1014, 2)] = player => player.AddPvpScore("ARENA", -15, won: false),
        [(1015, 2)] = player => player.Get<Growth>(player.MainHero!).Seals[17001] = 1,
        [(1016, 2)] = player => LocalWorld.Guilds.Found(player, "새벽손님", "OPEN"),
        [(1018, 2)] = player => player.Get<Growth>(player.MainHero!).Stones[17101] = 1,
    };

    static void Wear(Player player, int itemIdx)
    {
        var bag = player.Get<Bag>();
        bag.Wear(player.MainHero!, Bag.CollectionSet, bag.Items.First(item => item.ItemIdx == itemIdx));
    }

    [Fact]
    public void What_was_done_before_the_story_asked_for_it_counts()
    {
        foreach (var ((quest, order), happens) in deeds)
        {
            Reach(quest, order);
            Assert.False(MayFinish(quest, order), $"{quest}/{order} ends by itself");
            Change(happens);
            Assert.True(MayFinish(quest, order), $"{quest}/{order} doesn't end");
        }
    }

    [Fact]
    public void Heroes_do_their_own_quests()
    {
        const int Haram = 101, Dodam = 102, Crow = 2006, Scarf = 20401, Door = 20402, Wood = 1003;
        Reach(1013, 1);
        Change(player => player.Did(new QuestFinished(1012, "MAIN")));
        Lead(Dodam);
        Hunt();
        Assert.False(MayFinish(Scarf, 1));
        Lead(Haram);
        Hunt();
        Assert.True(MayFinish(Scarf, 1));
        Assert.False(MayFinish(Door, 1));

        void Hunt() => Change(player =>
        {
            for (var i = 0; i < 5; i++)
                player.Did(new Killed(Crow, Wood));
        });
        void Lead(int heroIdx) => Change(player =>
        {
            foreach (var hero in player.Heroes)
                hero.IsLeader = hero.HeroIdx == heroIdx;
        });
    }

    [Fact]
    public void The_first_morning_leaves_weapons_that_can_become_masterpieces()
    {
        Reach(1018, 1);
        Assert.True(MayFinish(1018, 1));
        var weapons = Read(player => player.Get<Bag>().Items.Where(item => item.ItemIdx is >= 16101 and <= 16103)
            .Select(item => (item.Level, item.Tier)).ToList());
        Assert.Equal([(10, 10), (10, 10)], weapons);
    }
}
