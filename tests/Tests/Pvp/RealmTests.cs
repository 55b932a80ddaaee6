using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Pvp;

/// <summary>Tests the server's rules for the wood in which two realms fight each other.</summary>
public sealed class RealmTests : WorldTest
{
    const int Wood = 1301, Duties = 26001;

    T Of<T>(Func<Player, T> read) => Server.Store.Use(tx => read(tx.GetPlayer(UserSeq)));

    [Fact]
    public void It_is_open_from_its_level_on_and_each_player_has_a_realm()
    {
        Assert.Throws<CallError>(() => Server.Call<user.enter_field_res>(UserSeq, Wood, 0));
        Server.Store.Use(tx =>
        {
            QuestStates.OpenAll(tx.GetPlayer(UserSeq));
            tx.GetPlayer(UserSeq).MainHero!.Level = 20;
        });
        Assert.True(Server.Call<user.enter_field_res>(UserSeq, Wood, 0)._0);

        var realms = Enumerable.Range(0, 40).GroupBy(i => Server.Store.Use(tx
            => Realms.CampIn(NewPlayers.Create(tx, $"other{i}", 1, $"솔방울{i}"), tx.World.Places.Find(Wood)!))).ToList();
        Assert.Equal([1001u, 1002u], realms.Select(realm => realm.Key).Order());
        Assert.All(realms, realm => Assert.InRange(realm.Count(), 12, 28));
    }

    [Fact]
    public void A_party_fights_on_one_side_also_when_it_forms_in_the_wood()
    {
        uint Camp(long user)
        {
            Server.Battles.Step();
            return Server.Battles.Inspect(() => Server.Battles.TicketOf(user)!.Camp);
        }

        var others = Enumerable.Range(0, 8).Select(i => Local.CreatePlayer($"other{i}", $"솔방울{i}")).ToList();
        foreach (var user in others.Append(UserSeq))
        {
            Server.Store.Use(tx =>
            {
                QuestStates.OpenAll(tx.GetPlayer(user));
                tx.GetPlayer(user).MainHero!.Level = 20;
            });
            Server.Call<user.enter_field_res>(user, Wood, 0);
        }
        var rival = others.Find(user => Camp(user) != Camp(UserSeq));
        Assert.NotEqual(0, rival);
        Server.Store.Use(tx => Parties.Join(Parties.Open(tx.GetPlayer(UserSeq)), tx.GetPlayer(rival)));
        Assert.Equal(Camp(UserSeq), Camp(rival));
        Server.Call<user.enter_field_res>(rival, Wood, 0);
        Assert.Equal(Camp(UserSeq), Camp(rival));
    }

    [Fact]
    public void A_daily_quest_pays_once_a_day()
    {
        Of(player => player.MainHero!.Level = 20);
        Server.Call<quest.recieve_quest_res>(UserSeq, Duties, 1);
        Assert.Throws<CallError>(() => Server.Call<quest.quest_done_res>(UserSeq, Duties, 1));
        for (var i = 0; i < 2; i++)
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new BeatHero(Wood)));
        Server.Call<quest.quest_done_res>(UserSeq, Duties, 1);
        var before = Of(player => player.Balance("PVP_POINT"));
        Server.Call<quest.quest_receive_reward_res>(UserSeq, Duties, 1);
        Assert.Equal(before + 30, Of(player => player.Balance("PVP_POINT")));

        Assert.Throws<CallError>(() => Server.Call<quest.recieve_quest_res>(UserSeq, Duties, 1));
        Assert.True(IsListed());
        Time.Advance(TimeSpan.FromDays(1));
        // The client can't accept a finished quest as long as the server lists it.
        Assert.False(IsListed());
        Server.Call<quest.recieve_quest_res>(UserSeq, Duties, 1);

        bool IsListed() => Server.Call<quest.get_user_quest_res>(UserSeq, false)._0!.Any(held => held.QUEST_IDX == Duties);
    }
}
