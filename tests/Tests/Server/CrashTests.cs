using System.Text.Json;
using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Server;

/// <summary>Tests that no data is lost when the server process is killed while it works.</summary>
[Takes(seconds: 50)]
public sealed class CrashTests
{
    const int Kills = 20, Players = 4, Levels = 3000, Price = 7;

    // A player who buys achievement levels. Each costs points and gold.
    sealed class Customer(long userSeq, string pid)
    {
        public int Confirmed;

        public void Work(BareClient client, Action atEachReply)
        {
            try
            {
                for (; ; atEachReply())
                {
                    Assert.True(client.Ask("user.user_achieve_level_up").GetProperty("Value").GetProperty("_0").GetBoolean());
                    Confirmed++;
                }
            }
            catch (IOException)
            {
                client.Dispose();   // The test has killed the server, so close the broken connection.
            }
        }

        // Signs in again and checks that all levels whose purchase the server had confirmed were saved, and that the
        // player has paid for each level.
        public BareClient Return(WorldProcess world)
        {
            var client = new BareClient($"{world.Host}:{world.Port}", world.Certificate).Open().SignIn(userSeq, pid);
            JsonElement Ask(string method) => client.Ask(method).GetProperty("Value").GetProperty("_0");
            var profile = Ask("user.get_user_info");
            var level = profile.GetProperty("ACHIEVE_LV").GetInt32();
            var gold = Ask("user.user_resource_list").EnumerateArray()
                .Single(r => r.GetProperty("RESOURCE_TYPE").GetString() == "GLD");
            Assert.InRange(level, Confirmed, Confirmed + 1);
            Assert.Equal(Levels - level, profile.GetProperty("ACHIEVE_EXP").GetInt32());
            Assert.Equal(10_000 + (Levels - level) * Price, gold.GetProperty("ALL_AMT").GetInt64());
            Confirmed = level;
            return client;
        }
    }

    [Fact]
    public void What_was_confirmed_outlives_twenty_kills_and_nothing_is_there_in_half()
    {
        var content = Directory.CreateTempSubdirectory("larkfield-content-").FullName;
        try
        {
            WriteTables(content);
            using var world = new WorldProcess(content);
            world.Kill();
            var customers = Enrol(world.DataFolder, content);
            for (var kill = 0; kill < Kills; kill++)
            {
                world.Start();
                var replies = 0;
                var clients = customers.ConvertAll(customer => customer.Return(world));
                var threads = customers.Zip(clients, (customer, client) => Task.Factory.StartNew(
                    () => customer.Work(client, () => Interlocked.Increment(ref replies)),
                    TaskCreationOptions.LongRunning)).ToList();
                Assert.True(SpinWait.SpinUntil(() => Volatile.Read(ref replies) > 10 + 3 * kill, Patience.Limit));
                world.Kill();
                threads.ForEach(thread => thread.GetAwaiter().GetResult());
            }
            world.Start();
            customers.ForEach(customer => customer.Return(world).Dispose());
            Assert.All(customers, customer => Assert.True(customer.Confirmed > 0));
        }
        finally
        {
            Directory.Delete(content, recursive: true);
        }
    }

    // Copies the game's tables, and adds thousands of achievement levels that cost gold.
    static void WriteTables(string content)
    {
        var built = new ContentFolder(BuiltContent.Folder);
        var file = Path.Combine(Directory.CreateDirectory(Path.Combine(content, "resource")).FullName, built.Database!);
        File.Copy(built.FindDatabase(built.Database!)!, file);
        using var database = new Database(file);
        database.Execute("DELETE FROM LEVEL_EXP");
        database.Execute($"""
            WITH RECURSIVE levels (n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM levels WHERE n < {Levels})
            INSERT INTO LEVEL_EXP (LVEXP_IDX, LVEXP_KEY, LEVEL, EXP, COST_TYPE, COST_VALUE)
            SELECT n + 1, 'ACHIEVEMENT', n, 1, 'GLD', {Price} FROM levels
            """);
    }

    static List<Customer> Enrol(string data, string content)
    {
        using var server = new LocalWorldServer(new() { DataFolder = data, ContentFolder = content });
        return server.Store.Use(tx => Enumerable.Range(1, Players).Select(n =>
        {
            var player = NewPlayers.Create(tx, $"customer{n}", 1, $"손님{n}");
            player.AchievementExp = Levels;
            player.Grant(new("GLD", Levels * Price), new("TEST"));
            return new Customer(player.UserSeq, player.Pid);
        }).ToList());
    }
}
