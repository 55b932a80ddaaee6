using Larkfield.LocalWorld;

namespace Larkfield.Tests.Startup;

/// <summary>Tests which world opens in a data folder that both the game and `--world-only` may have used.</summary>
public sealed class WorldFolderTests : IDisposable
{
    readonly string data = Directory.CreateTempSubdirectory("larkfield-data-").FullName;

    public void Dispose() => Directory.Delete(data, recursive: true);

    [Theory]
    [InlineData("", "world", "")]   // each begins its own
    [InlineData("world/progress.db", "world", "world")]
    [InlineData("progress.db", "", "")]
    // Whoever has deleted his progress, but not the key, means to begin anew with the same friends.
    [InlineData("proxy.key world/progress.db", "world", "")]
    public void The_game_and_its_server_open_the_same_world_unless_each_has_one(string files, string ofGame, string ofServer)
    {
        Directory.CreateDirectory(Path.Combine(data, "world"));
        foreach (var file in files.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            File.WriteAllText(Path.Combine(data, file), "");
        Assert.Equal((In(ofGame), In(ofServer)), (WorldFolder.OfGame(data), WorldFolder.OfServer(data)));

        string In(string folder) => Path.Combine(data, folder);
    }
}
