using System.Diagnostics;
using Larkfield.LocalWorld;

namespace Larkfield.Tests.Pvp;

/// <summary>Tests a match between two players who each use their own window on the same server.</summary>
[Takes(seconds: 90)]
public sealed class DuelWindowTests : IDisposable
{
    const string Arena = "UI Root (PVP2)/Arena/";

    readonly TestWorld world = new(options => options with { ContentFolder = Screens.BuiltContent.Folder });
    readonly VirtualScreen left = new("콩떡"), right = new("느루");

    public void Dispose()
    {
        left.Dispose();
        right.Dispose();
        world.Dispose();
    }

    Startup.Player SitDown(VirtualScreen screen, string pid, string name, bool isArmed = true)
    {
        var userSeq = StartingStates.Make(world.Server, "veteran", pid, name);
        if (!isArmed)
            world.Server.Store.Use(tx => tx.GetPlayer(userSeq).Get<Bag>().Activate(tx.GetPlayer(userSeq).MainHero!, set: 2));
        var folder = Directory.CreateDirectory(Path.Combine(world.Folder, pid)).FullName;
        Directory.CreateDirectory(Path.Combine(folder, "publisher"));
        File.WriteAllText(Path.Combine(folder, "publisher", "publisher.json"),
            $$"""{ "playerId": "{{pid}}", "termsAccepted": true }""");
        var player = new Startup.Player(screen, "--data", folder, "--server", world.Server.InfoAddress, "--certificate",
            world.Server.CertificateFile, "--open", "UI_PVP2");
        player.SitDown();
        return player;
    }

    [Fact]
    public void Two_people_find_each_other_fight_and_go_home()
    {
        using var winner = SitDown(left, "first", "콩떡");
        using var loser = SitDown(right, "second", "느루", isArmed: false);
        winner.Click(Arena + "Ask/Idle/Match");
        winner.Read(Arena + "Ask/Waiting/Time", "00:0");
        loser.Click(Arena + "Ask/Idle/Match");
        winner.Read("MatchingResultRvRPopup/Window/Title", "상대");
        winner.Picture("duel-1-matched");
        winner.Read("TopCenter/Match/Own/Shown/Text", "0");
        loser.Picture("duel-2-begins", after: 3);

        // One player attacks until the match is over, at the latest after three minutes. The other one only watches.
        var (since, match) = (Stopwatch.GetTimestamp(), TimeSpan.FromMinutes(3));
        for (var blows = 0; !winner.Sees("PvpResultPopup"); blows++)
        {
            Assert.True(Stopwatch.GetElapsedTime(since) < match + Patience.Limit, "The match doesn't end. " + winner.Game.Log);
            if (!winner.Sees("Target/Name"))
                winner.Hold("w", 0.8);   // Go closer to the opponent, because a skill only finds a target nearby.
            winner.Press($"{1 + blows % 3}");   // Use one of the three skills.
            winner.Hold("space", 1);
            if (blows == 5)
                winner.Picture("duel-3-fight", after: 0);
        }
        winner.Read("PvpResultPopup/Result/Won/Shown/Word", "승리");
        loser.Read("PvpResultPopup/Result/Lost/Shown/Word", "패배");
        winner.Picture("duel-4-won", after: 0.8);
        loser.Read("FieldResultRewardPopup/Window/Points/After", "985");
        winner.Read("FieldResultRewardPopup/Window/Points/After", "1020");
        winner.Picture("duel-5-points");
        winner.Click("FieldResultRewardPopup/Window/Home");
        winner.Read(Arena + "Ask/League/Own/Score", "1020");
        winner.Picture("duel-6-home", after: 2);
    }
}
