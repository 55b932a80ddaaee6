using Larkfield.LocalWorld;
using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Pvp;

/// <summary>Tests the ranking screens by simulated clicks, on the day after a league. Images of each step are saved in
/// build/pictures.</summary>
public class RankingPlayTests() : StartTest(draws: true)
{
    const string Root = "UI Root (Ranking)/", Ranking = "TotalRankingPopup/Window/", Reward = "RankingRewardPopup/Window/";

    static void UntilSays(string path, string text) => Until(() => Shown(path) != null && Read(path).Contains(text), $"{text} in {path}");

    [Fact]
    public void A_player_sees_where_he_stands_and_takes_the_reward_of_the_last_league()
    {
        var userSeq = StartAs("league", "UI_Ranking");
        UntilSays(Root + "Own/Grid/RankLineSlot/Name", StartingStates.PlayerName);
        UntilSays(Root + "Podium/Desc", "전투력");
        Step(20, 0.04);
        Save("ranking-heroes");

        // Switch from the ranking by level to the one for a single hero.
        Click(Root + "Boards/102");
        UntilSays(Root + "Podium/Desc", "레벨");
        Click(Root + "Branches/26101");
        UntilSays(Root + "Podium/Desc", "하람으로 달성한 가장 높은 레벨");

        Click(Root + "DuelTab");
        UntilSays(Root + "Podium/Desc", "결투장");
        Step(20, 0.04);
        Save("ranking-duels");
        MainSceneItem.OpenOnTop("UI_Post");
        UntilShown("UI_Post");
        Step(20, 0.04);
        MainSceneItem.UnloadUI();
        UntilShown(Root + "Leagues/Arena/Ranking");
        Step(20, 0.04);
        Assert.Contains("결투장", Read(Root + "Podium/Desc"));   // The screen still shows the same tab.
        Click(Root + "Leagues/Arena/Ranking");
        UntilShown(Ranking + "All/List/View/Grid/RANK_000");
        UntilSays(Ranking + "Own/Place", "[내 순위]");
        Step(20, 0.04);
        Save("ranking-league");
        Click(Ranking + "Tabs/FriendTab");
        UntilSays(Ranking + "Friends/List/View/Grid/RANK_000/Name", StartingStates.PlayerName);
        Click(Ranking + "Close");

        Click(Root + "Leagues/Arena/Reward");
        UntilShown(Reward + "Own/Waits/Take");
        Step(20, 0.04);
        Save("ranking-reward");
        var mails = Server.Store.Use(tx => tx.GetPlayer(userSeq).Mailbox().Mails.Count);
        Click(Reward + "Own/Waits/Take");
        UntilShown(Reward + "Own/None");
        Assert.Null(Shown(Reward + "Own/Waits"));
        Assert.Equal(2, Server.Store.Use(tx => tx.GetPlayer(userSeq).Mailbox().Mails.Count) - mails);
    }
}
