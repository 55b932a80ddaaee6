using Larkfield.Tests.Startup;

namespace Larkfield.Tests.StaticData;

/// <summary>Tests that the player can still enter the game after a damaged database was downloaded.</summary>
public sealed class DatabaseRoadTests() : StartTest(draws: true)
{
    static string[] Databases
        => [.. Directory.GetFiles(VLAssetBundleManager.AssetBundleSavePath).Where(file => file.Contains(".db"))];

    [Fact]
    public void Wrong_content_is_told_and_leads_to_the_title_and_the_next_try_into_the_town()
    {
        var hash = Path.GetFileName(TestTables.Built);
        GoToWorlds();
        var before = Databases;
        Switches.Next(new() { Method = $"/content/resource/{hash}", Body = "no database", Times = 3 });
        Name("새벽별");
        Click(ServerQuestion + "/Body/Window/Ok");
        UntilShown(ServerAlert);
        Step(10, 0.04);
        Save("wrong-database");
        Assert.Equal("리소스를 읽어 오는 중 오류가 발생하여 재시작합니다.", Read(ServerAlert + "/Body/Message"));
        Assert.Equal(before, Databases);

        Click(ServerAlert + "/Body/Window/Ok");
        UntilShown("Patch");
        UntilWorldIsChosen();
        Name("새벽별");   // The first login creates the player, so the name must be chosen again.
        Click(ServerQuestion + "/Body/Window/Ok");
        ChooseHero();
        Until(() => IsInTown, "town");
        Assert.Equal(hash + ".db", Path.GetFileName(Assert.Single(Databases.Except(before))));
    }
}
