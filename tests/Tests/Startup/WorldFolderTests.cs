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
        Write(files);
        Assert.Equal((In(ofGame), In(ofServer)), (WorldFolder.OfGame(data), WorldFolder.OfServer(data)));
    }

    [Theory]
    [InlineData("world/progress.db publisher/publisher.json", "", "")]   // the world of the game
    [InlineData("", "world", "world")]   // a new world, named world
    [InlineData("world/progress.db", "world", null)]   // its owner has played with the usual data folder
    [InlineData("world/progress.db world/publisher/publisher.json publisher/publisher.json", "world", "world")]
    public void The_owner_of_a_world_plays_in_it_with_his_account(string files, string ofPlayer, string? ofOwner)
    {
        Write(files);
        Assert.Equal((In(ofPlayer), ofOwner == null ? null : In(ofOwner)),
            (WorldFolder.OfPlayer(In("world")), WorldFolder.OfOwner(In("world"))));
    }

    string In(string folder) => folder == "" ? data : Path.Combine(data, folder);

    void Write(string files)
    {
        foreach (var file in files.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(In))
        {
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, "");
        }
    }
}
