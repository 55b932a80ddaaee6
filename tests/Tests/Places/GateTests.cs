using Larkfield.LocalWorld;
using RC;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Places;

public sealed class GateTests : WorldTest
{
    const int Lobby = 1, Town = 1001, OldWood = 1003, ThatMorning = 1005, Escort = 1006, Ring = 1009, EscortQuest = 1008;

    /// <summary>Makes the stage accessible only from hero level 8, by changing a row of the server's table
    /// DISPLAY_CONDITION.</summary>
    internal static rk.DisplayCondition Close(LocalWorldServer server, int stageIdx) => server.Store.Use(tx =>
    {
        var row = tx.Tables.All<rk.DisplayCondition>()[^1];
        (row.SYSTEM_TYPE, row.SYSTEM_KEY, row.CHECK_TYPE, row.CHECK_VALUE) = ("MAP", stageIdx, "UNITLV", 8);
        return row;
    });

    [Answers]
    static void LeadToEscort(Player player, EntryWanted request)
        => request.IsGranted |= request is { Stage.STAGE_IDX: Escort, QuestIdx: EscortQuest };

    void Enter(int stageIdx, int questIdx = 0) => Server.Call<user.enter_field_res>(UserSeq, stageIdx, questIdx);
    static int CodeOf(Action call) => Assert.Throws<CallError>(call).Code;

    void AssertShut(int stageIdx)
    {
        var (gold, leader) = (Balance(), Local.CreatePlayer($"leader-{stageIdx}", $"앞장{stageIdx}"));
        Server.Store.Use(tx =>
        {
            tx.GetPlayer(leader).GoOnline();
            tx.GetPlayer(leader).Admit(stageIdx);
        });
        Assert.Equal(ERR_CODE_COMMON_ENTER_LEVEL_ERROR, CodeOf(() => Enter(stageIdx)));
        Assert.Equal(ERR_CODE_CANNOT_TELEPORT_CURRENT_AREA,
            CodeOf(() => Server.Call<user.warp_to_res>(UserSeq, stageIdx, 0, 0, 0)));
        Assert.Equal(ERR_CODE_PARTY_FOLLOW_UNFOLLOWABLE_STAGE, CodeOf(() => Server.Call<user.follow_enter_res>(UserSeq, leader)));
        Assert.Equal((Town, gold), (Read(player => player.Stage), Balance()));
    }

    [Fact]
    public void A_stage_off_the_map_is_entered_only_when_a_feature_leads_there()
    {
        Enter(Town);
        Assert.All([Lobby, ThatMorning, Escort, Ring], AssertShut);
        Assert.Equal(ERR_CODE_COMMON_ENTER_LEVEL_ERROR, CodeOf(() => Enter(Ring, EscortQuest)));
        Enter(Escort, EscortQuest);
        Assert.Equal(Escort, Read(player => player.Stage));
    }

    [Fact]
    public void A_stage_of_the_map_is_shut_until_its_condition_is_met()
    {
        var condition = Close(Server, OldWood);
        Enter(Town);
        AssertShut(OldWood);
        Change(player => player.MainHero!.Level = 8);
        condition.CHECK_TYPE = "QUEST";
        Assert.Equal(ERR_CODE_COMMON_ENTER_LEVEL_ERROR, CodeOf(() => Enter(OldWood)));
        condition.CHECK_TYPE = "UNITLV";
        Enter(OldWood);
        Assert.Equal(OldWood, Read(player => player.Stage));
    }

    // Otherwise, a player could travel anywhere for free by following others, or appear beside an enemy.
    [Fact]
    public void Only_companions_can_be_followed()
    {
        Enter(Town);
        var stranger = Local.CreatePlayer("stranger", "까치", worldId: 2);
        Server.Store.Use(tx =>
        {
            tx.GetPlayer(stranger).GoOnline();
            tx.GetPlayer(stranger).Admit(Town);
        });
        Assert.Equal(ERR_CODE_PARTY_NO_MEMBER, CodeOf(() => Server.Call<user.follow_enter_res>(UserSeq, stranger)));
        Assert.Equal(ERR_CODE_PARTY_NO_MEMBER, CodeOf(() => Server.Call<user.warp_to_res>(UserSeq, Town, 0, 0, stranger)));
        Server.Store.Use(tx => Parties.Join(Parties.Open(tx.GetPlayer(stranger)), tx.GetPlayer(UserSeq)));
        Change(player => player.Grant(new("GLD", 10_000), new("TEST")));
        Assert.True(Server.Call<user.warp_to_res>(UserSeq, Town, 0, 0, stranger)._0);
        Assert.True(Server.Call<user.follow_enter_res>(UserSeq, stranger)._0);
        foreach (var (from, channel) in ((int, int)[])[(Town, 2), (Lobby, 3)])
        {
            Change(player => player.Admit(from));
            Server.Store.Use(tx => tx.GetPlayer(stranger).Admit(Town, channel));
            var reply = Server.Call<user.warp_to_res>(UserSeq, Town, 0, 0, stranger);
            Assert.Equal((false, channel), (reply.sameStage, reply.chNum));
        }
    }
}
