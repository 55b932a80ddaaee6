using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;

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
    [InlineData("publisher/publisher.json", "")]   // the world of the game
    [InlineData("", "world")]   // a world named world
    [InlineData("world/publisher/publisher.json publisher/publisher.json", "world")]
    public void The_player_of_a_world_uses_the_account_above_it(string files, string ofPlayer)
    {
        Write(files);
        Assert.Equal(In(ofPlayer), WorldFolder.OfPlayer(In("world")));
    }

    [Theory]
    [InlineData("", true)]   // a new world
    [InlineData("own", true)]
    [InlineData("own usual", true)]   // He has also tried it without `--data`.
    [InlineData("usual own", false)]   // He has also tried `./play --data`.
    [InlineData("friend", false)]   // He plays on another computer.
    public void The_owner_of_a_world_is_told_the_data_folder_of_his_first_player_there(string players, bool isToldTheWorlds)
    {
        using var world = new TestWorld(options => options with { ContentFolder = BuiltContent.Folder });
        foreach (var (folder, account) in new[] { (world.Data, "own"), (data, "usual") })
            File.WriteAllText(Path.Combine(Directory.CreateDirectory(Path.Combine(folder, "publisher")).FullName, "publisher.json"),
                $$"""{"playerId":"{{account}}"}""");
        foreach (var (i, account) in players.Split(' ', StringSplitOptions.RemoveEmptyEntries).Index())
            world.CreatePlayer(account, $"종달새{i}");
        Assert.Equal(isToldTheWorlds ? world.Data : null,
            world.Server.Store.Use(tx => WorldFolder.OfOwner(tx, world.Data, usual: data)));
    }

    [Fact]
    public void A_world_on_a_disk_that_isnt_there_now_gets_no_other_in_its_place()
    {
        Directory.CreateSymbolicLink(In("world"), In("missing"));
        Assert.Equal(In("world"), WorldFolder.OfServer(data));
        Write("progress.db");
        Assert.Equal(In("world"), WorldFolder.OfGame(data));
        Assert.Contains("missing", Assert.Throws<IOException>(() => WorldFolder.Make(In("world/starts/veteran"))).Message);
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
