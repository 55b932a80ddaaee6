/*
 * Measures how the cost of server calls and queries depends on the amount of stored data. A Town
 * is a server with its own temporary folder and a given number of players, and it passes request
 * bytes directly to Server.Api, without a network. CallsAmongPlayers compares a town of one player
 * with a town of 10,000, and the writing calls also with a BareStore that commits one row through
 * SQLite. Queries fills a table of listings and compares two typical queries with a reference
 * task.
 */
using System.Text;
using Larkfield.LocalWorld;

namespace Larkfield.Benchmarks;

/// <summary>Measures server calls from the request's bytes to the reply's, with the game's real tables.</summary>
public static class StoreBenchmarks
{
    const int Crowd = 10_000, Calls = 200;
    /// <summary>
    /// The arguments are encoded in advance, so preparing them isn't part of the measured time.
    /// </summary>
    static readonly byte[] NoArguments = [.. "[]"u8], Option = [.. "[\"REJECT_PARTY\"]"u8];

    [Measure("store calls")]
    public static void CallsAmongPlayers()
    {
        using Town small = new(1), large = new(Crowd);
        // The bare database lies in the folder of the large town. Being declared later, it is
        // disposed first, before that folder is deleted.
        using var bare = new BareStore(large);
        Bench.Against("store reading call, 10,000 players against one", () => Bench.Work(large.Read, Calls),
            () => Bench.Work(small.Read, Calls), 1.5, rounds: 200);
        // Writing also waits for the disk.
        var times = Bench.InTurns(15, () => Bench.Elapsed(small.Write, Calls), () => Bench.Elapsed(large.Write, Calls),
            () => Bench.Elapsed(bare.Write, Calls));
        // The order of times is small town, large town, bare store.
        Bench.Against("store writing call, 10,000 players against one", times[1], times[0], 1.5);
        Bench.Against("store writing call against a bare commit", times[1], times[2], 2);
    }

    /// <summary>
    /// The first index serves the page, which fixes the item and sorts by price. The second serves
    /// the rank, which limits only the price.
    /// </summary>
    [Saved("bench_listings")]
    [Index(nameof(ItemIdx), nameof(Price))]
    [Index(nameof(Price))]
    sealed class Listing : Entity
    {
        public int ItemIdx;
        public long Price;
    }

    /// <summary>Measures how long typical queries of the market and the rankings take.</summary>
    [Measure("store queries")]
    public static void Queries()
    {
        using var town = new Town(1);
        var store = town.Server.Store;
        store.Use(tx =>
        {
            // With 200 items, each has about 500 listings. Prices are spread evenly below
            // 1,000,000, so about a tenth, or 10,000, are above 900,000.
            for (var i = 0; i < 100_000; i++)
                tx.Add(new Listing { ItemIdx = tx.Chance.Below(200), Price = tx.Chance.Below(1_000_000) });
        });
        void Page() => store.Use(tx => tx.All<Listing>().Where(l => l.ItemIdx == 7).OrderBy(l => l.Price).Page(40, 10));
        void Rank() => store.Use(tx => tx.All<Listing>().Where(l => l.Price > 900_000).Count());
        Bench.Beside("store page among 100,000 listings", () => Bench.Work(Page, 10), 0.04, Yardstick.Steps);
        Bench.Beside("store rank behind 10,000 others", () => Bench.Work(Rank, 10), 0.12, Yardstick.Steps);
    }

    // A server with several players, who send their calls in turn.
    sealed class Town : IDisposable
    {
        readonly long[] players;
        int turn;

        public Town(int count)
        {
            Server = new(new()
            {
                DataFolder = Folder,
                ContentFolder = Path.Combine(StartBenchmarks.Root, "build", "content"),
                ExtraFeatures = [typeof(StoreBenchmarks)],
            });
            // Creates up to 500 players per use of the store, so 10,000 players take 20 uses
            // instead of 10,000.
            players = [.. Enumerable.Range(1, count).Chunk(500).SelectMany(numbers => Server.Store.Use(
                tx => Array.ConvertAll(numbers, n => NewPlayers.Create(tx, $"account{n}", 1, $"새{n}").UserSeq)))];
            // Calls then don't follow the order of creation. The fixed seed gives the same order
            // in each run.
            new Random(1).Shuffle(players);
        }

        /// <summary>
        /// Initializers run before the constructor's body, so the folder exists when the server is
        /// created there.
        /// </summary>
        public string Folder { get; } = Directory.CreateTempSubdirectory("larkfield-bench-").FullName;
        public LocalWorldServer Server { get; }

        public void Read() => Ask("user.user_resource_list", NoArguments);
        public void Write() => Ask("user.set_game_option", Option);

        /// <summary>
        /// Each call takes the next player and starts over after the last. A reply with an error
        /// throws, because a refused call could look like a fast one.
        /// </summary>
        void Ask(string method, byte[] arguments)
            => Server.Api.Answer(new(Server, null, players[turn++ % players.Length]), method, arguments, reply =>
            {
                if (!reply.AsSpan().StartsWith("{\"Err\":null"u8))
                    throw new InvalidOperationException(Encoding.UTF8.GetString(reply));
            });

        public void Dispose()
        {
            Server.Dispose();
            Directory.Delete(Folder, recursive: true);
        }
    }

    // Writes a player's data directly with SQLite, to compare the time with that of the game's own store.
    sealed class BareStore : IDisposable
    {
        readonly Database database;
        readonly byte[] player;

        public BareStore(Town beside)
        {
            var store = beside.Server.Store;
            // Copies the data of a real player, so the bare row is as large as one in the store.
            player = Encoding.UTF8.GetBytes(store.Use(_ => store.Database.Texts("SELECT data FROM players LIMIT 1")[0]));
            database = new(Path.Combine(beside.Folder, "bare.db"));
            database.Execute("PRAGMA locking_mode = EXCLUSIVE");
            // With a write-ahead log and full synchronization, SQLite syncs the log at each
            // commit, so the reference also waits for the disk.
            database.Execute("PRAGMA journal_mode = WAL");
            database.Execute("PRAGMA synchronous = FULL");
            database.Execute("CREATE TABLE players (seq INTEGER PRIMARY KEY, data TEXT)");
            database.Execute("INSERT INTO players VALUES (1, ?)", player);
        }

        public void Write()
        {
            player[2] ^= 1;   // changes a byte, because SQLite skips a write without changes
            database.Execute("UPDATE players SET data = ? WHERE seq = 1", player);
        }

        public void Dispose() => database.Dispose();
    }
}
