using System.Diagnostics;
using System.Text.Json;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Screens;
using Player = Larkfield.Tests.Startup.Player;

namespace Larkfield.Tests.Dungeons;

/// <summary>Two players in two windows wait for the same dungeon. One declines the match; the other plays with dolls
/// and then returns to the same page. Saves screenshots to build/pictures, named window-dungeon-….</summary>
[Takes(seconds: 50)]
public sealed class DungeonWindowTests : IDisposable
{
    const string Page = "DungeonNormal/Ask/";

    readonly string folder = Directory.CreateTempSubdirectory("larkfield-dungeon-").FullName;
    readonly TestWorld world = new(options => options with { ContentFolder = BuiltContent.Folder, HasTownsfolk = true });
    readonly List<IDisposable> started = [];

    public void Dispose()
    {
        started.ForEach(one => one.Dispose());
        world.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    (Player Player, long UserSeq) Sit(string name)
    {
        var userSeq = StartingStates.Make(world.Server, "quest:1006", name, name);
        var data = Path.Combine(folder, name);
        Directory.CreateDirectory(Path.Combine(data, "publisher"));
        File.WriteAllText(Path.Combine(data, "publisher", "publisher.json"), JsonSerializer.Serialize(new { playerId = name }));
        var screen = new VirtualScreen("");
        var player = new Player(screen, "--data", data, "--enter", "--server", world.Server.InfoAddress, "--certificate",
            world.Server.CertificateFile);
        started.AddRange([player, screen]);
        player.SitDown();
        return (player, userSeq);
    }

    static void OpenDungeons(Player player)
    {
        player.Click("TopRight/Menu");
        player.Click("MainMenu/All");
        player.Click("Journey/Entries/Raid");
        player.See(Page + "Idle/Match");
    }

    long Gold(long userSeq) => world.Server.Store.Use(tx => tx.GetPlayer(userSeq).Balance("GLD"));

    [Fact]
    public void One_declines_and_the_other_goes_with_dolls_and_comes_home_richer()
    {
        var ((sol, solSeq), (dal, _)) = (Sit("솔바람"), Sit("달무리"));
        OpenDungeons(sol);
        OpenDungeons(dal);
        // Click at the same time, because after five seconds a doll would take the place of the second player.
        Parallel.ForEach([sol, dal], player => player.Click(Page + "Idle/Match"));
        sol.Read("Waiting/Time", "00:0");
        dal.Read("MatchPortrait/Name", "솔바람");
        dal.Click("MatchingResultPopup/Window/Decline");
        sol.Read("ToastAlertPopup/Body/Text", "대기열로 돌아갑니다");
        dal.See(Page + "Idle/Match");   // The match was cancelled, so the player can apply again.

        var before = Gold(solSeq);
        sol.Read("MatchPortrait/Name", "인형");
        sol.Picture("dungeon-dolls", after: 0);
        sol.Read("TopCenter/Timer/Plate/Time");
        sol.Picture("dungeon-begin");
        sol.Hold("space", 5);
        sol.Picture("dungeon-fight");
        for (var since = Stopwatch.GetTimestamp(); !sol.Sees("ModeResultPopup");)
        {
            Assert.True(Stopwatch.GetElapsedTime(since) < Patience.Limit, "The dungeon doesn't end. " + sol.Game.Log);
            // Kills the monsters directly, because the whole battle would take minutes.
            world.Server.Battles.Order(solSeq, Sweep);
            Thread.Sleep(1000);
        }
        sol.Picture("dungeon-result", after: 1);
        sol.Click("ModeResultPopup/Buttons/Home/Button");
        sol.See(Page + "Idle/Match");
        sol.Picture("dungeon-home");
        sol.Read(Page + "Entries", "2 / 3");
        Assert.True(Gold(solSeq) > before);
        Assert.Equal((0, 0), (sol.Game.End(), dal.Game.End()));
    }

    static void Sweep(HeroUnit hero)
    {
        foreach (var foe in hero.Field.Units.OfType<MonsterUnit>().Where(foe => foe.IsAlive).ToList())
            foe.Lose(foe.Hp, hero);
    }
}
