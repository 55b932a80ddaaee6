using System.Text;
using System.Text.Json;
using Larkfield.LocalWorld;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Server;

public sealed class StoreTests : WorldTest
{
    enum Grade { Common, Rare }

    [Saved("test_offers")]
    [Index(nameof(ItemIdx), nameof(Price))]
    [Index(nameof(Grade))]
    [Index(nameof(Price))]
    sealed class Offer : Entity
    {
        public int ItemIdx;
        public long Price { get; set; }
        public Grade Grade { get; init; }
        public string Title { get; init; } = "";
        public bool IsSold { get; set; }
    }

    [Saved("test_diaries")]
    sealed class Diary : PlayerState
    {
        public List<string> Lines { get; } = ["first"];
        public readonly Dictionary<int, Grade> Grades = [];
        public int Pages { get; private set; }
        public int Computed => throw new InvalidOperationException();

        public void Turn() => Pages++;
    }

    [Saved("test_parties", UntilRestart = true)]
    sealed class Party : Entity;

    // Takes a payment and passes it on to the seller. Then throws if `fails` is set.
    [Handler(Script = "test.trade__lua__")]
    static string Trade(Call call, long sellerSeq, bool fails)
    {
        call.Player.Pay("GLD", 700);
        call.GetPlayer(sellerSeq).Grant(new("GLD", 700), new("TEST"));
        call.Player.Grant(Goods.Item(10001), new("TEST"));
        call.Add(new Offer { ItemIdx = 1 });
        call.MoveClock(TimeSpan.FromHours(1));
        // The query writes all previous changes to the database. They must still be undone if this handler throws
        // afterwards.
        _ = call.All<Offer>().Count();
        return fails ? throw new InvalidOperationException("broken on purpose") : "{}";
    }

    [Handler(Script = "test.write__lua__")]
    static string Write(Call call)
    {
        call.Player.Get<Diary>().Lines.Add(new('x', 1 << 20));
        return "{}";
    }

    [Fact]
    public void A_handler_that_throws_after_taking_the_price_leaves_the_price_and_sends_no_push()
    {
        var seller = Local.CreatePlayer("seller", "갈대");
        using var client = SignedInClient();
        var teaBefore = Read(player => player.Get<Bag>().CountOf(10001));
        (long, long, long, int, double) State() => Server.Store.Use(tx => (
            tx.GetPlayer(UserSeq).Balance("GLD"), tx.GetPlayer(seller).Balance("GLD"),
            tx.GetPlayer(UserSeq).Get<Bag>().CountOf(10001) - teaBefore,
            tx.All<Offer>().Count(), (tx.Time - Time.GetUtcNow()).TotalHours));

        Assert.Equal(ERR_CODE_COMMON_SERVER_ERROR, client.Try("test.trade__lua__", $"[{seller},true]"));
        // Any push messages caused by the failed call would arrive before the reply to this call. There must be none.
        Assert.Equal(0, client.Try("user.get_field"));
        Assert.Empty(client.Pushes);
        Assert.Equal((10_000, 10_000, 0, 0, 0), State());

        Assert.Equal(0, client.Try("test.trade__lua__", $"[{seller},false]"));
        Assert.Equal(["USER_RESOURCE_CHANGE", "INVEN_UPDATE"],
            client.Pushes.Select(push => push.GetProperty("Type").GetString())
                .Where(type => type is "USER_RESOURCE_CHANGE" or "INVEN_UPDATE"));
        Local.Restart();
        Assert.Equal((9_300, 10_700, 1, 1, 1), State());
    }

    [Fact]
    public void What_cant_be_saved_has_not_happened()
    {
        using var client = SignedInClient();
        Local.RefuseChanges();
        Assert.Equal(ERR_CODE_COMMON_DB_ERROR, client.Try("post.receive_all_post"));
        Assert.Equal(4, client.Ask("post.post_list", "[1]").GetProperty("Value").GetProperty("_0").GetArrayLength());
        Assert.Empty(client.Pushes);
        Assert.Equal(10_000, Balance());

        Local.RefuseChanges(false);
        Assert.Equal(0, client.Try("post.receive_all_post"));
        Assert.Equal(13_000, Balance());

        // From now on the file can't grow, as on a full disk.
        Server.Store.Use(_ => Server.Store.Database.Execute("PRAGMA max_page_count = 1"));
        Assert.Equal("저장 장치의 공간이 부족합니다.", client.Ask("test.write__lua__").GetProperty("Err").GetProperty("ErrorMsg").GetString());
    }

    [Fact]
    public void State_comes_back_as_it_was_left_but_a_party_ends_with_the_world()
    {
        Change(player =>
        {
            var diary = player.Get<Diary>();
            diary.Lines.Add("둘째");
            diary.Grades[3] = Grade.Rare;
            diary.Turn();
            player.Tx.Add(new Party());
        });
        Local.Restart();
        var diary = Read(player => player.Get<Diary>());
        Assert.Equal(["first", "둘째"], diary.Lines);
        Assert.Equal((Grade.Rare, 1), (diary.Grades[3], diary.Pages));
        Assert.False(Server.Store.Use(tx => tx.All<Party>().Any()));
    }

    [Fact]
    public void What_is_only_read_is_as_it_was_saved_last_or_as_the_transaction_has_changed_it()
    {
        int Pages() => Read(player => player.Read<Diary>().Pages);
        Assert.Equal(0, Pages());
        Change(player =>
        {
            player.Get<Diary>().Turn();
            Assert.Equal(1, player.Read<Diary>().Pages);
        });
        Assert.Equal(1, Pages());
        Assert.Throws<InvalidOperationException>(() => Change(player =>
        {
            player.Get<Diary>().Turn();
            player.Tx.Documents.Flush();
            Assert.Equal(2, player.Read<Diary>().Pages);
            throw new InvalidOperationException("broken on purpose");
        }));
        Assert.Equal(1, Pages());
    }

    [Fact]
    public void Misuse_throws()
    {
        var kept = Read(player => player);
        Assert.Throws<InvalidOperationException>(() => kept.Pay("GLD", 1));
        Assert.Throws<InvalidOperationException>(() => Change(_ => Change(_ => { })));
        Assert.Throws<InvalidOperationException>(() => Change(player => player.Read<Diary>().Turn()));
        Assert.Throws<InvalidOperationException>(() => Server.Store.Use(tx => tx.All<Offer>().Where(o => o.IsSold).Count()));
        Assert.Throws<InvalidOperationException>(() => Server.Store.Use(tx => tx.All<Offer>().OrderBy(o => o.Title).ToList()));
        Assert.Throws<InvalidOperationException>(() => Change(player => player.Grant(new("GOLD", 1), new("TEST"))));
    }

    [Fact]
    public void Queries_filter_sort_and_page_and_see_the_changes_of_their_transaction() => Server.Store.Use(tx =>
    {
        var offers = Enumerable.Range(1, 9).Select(n => tx.Add(new Offer
        {
            ItemIdx = n % 3, Price = 10 * n, Grade = n > 7 ? Grade.Rare : Grade.Common, Title = $"칼 '{n}'",
        })).ToList();
        var (all, most, items) = (tx.All<Offer>(), 60, new[] { 0, 2 });
        static string Prices(IEnumerable<Offer> found) => string.Join(' ', found.Select(offer => offer.Price));

        Assert.Equal("60 30", Prices(all.Where(o => o.ItemIdx == 0 && o.Price <= most).OrderByDescending(o => o.Price).ToList()));
        Assert.Equal("50 60", Prices(all.Where(o => items.Contains(o.ItemIdx)).OrderBy(o => o.Price).Page(2, 2)));
        Assert.Equal("80 90", Prices(all.Where(o => o.Grade == Grade.Rare).ToList()));
        Assert.Equal("40", Prices(all.Where(o => o.ItemIdx == 1).Where(o => o.Title.Contains("'4")).ToList()));

        offers[0].IsSold = true;
        offers[6].Price = 5;
        tx.Remove(offers[3]);
        Assert.Same(offers[6], Assert.Single(all.Where(o => o.ItemIdx == 1 && !o.IsSold).ToList()));
        Assert.Equal(2, all.Where(o => o.Price < most / 3).Count());
        Assert.Null(tx.Find<Offer>(offers[3].Seq));
    });

    [Fact]
    public void An_older_store_goes_on_and_a_newer_one_is_refused_untouched()
    {
        Server.Store.Use(tx => tx.Add(new Offer { Price = 50 }));
        Features = [typeof(Later)];
        Local.Restart();
        Local.Restart();   // A second restart must not run the upgrade again.
        Assert.Equal(100, Server.Store.Use(tx => tx.All<Later.Offer>().Where(o => o.Days == 7).ToList().Single().Price));

        Server.Dispose();
        var file = Path.Combine(Local.Data, StoreFile.Name);
        var before = File.ReadAllBytes(file);
        Features = [];
        Assert.Contains("newer version", Assert.Throws<IOException>(Local.Restart).Message);
        Assert.Equal(before, File.ReadAllBytes(file));

        File.Move($"{file}.before-update", file, overwrite: true);
        Features = [GetType()];
        Local.Restart();
        Assert.Equal(50, Server.Store.Use(tx => tx.All<Offer>().ToList().Single().Price));
    }

    // New content may have removed rows to which saved documents refer.
    [Fact]
    public void Who_has_what_is_gone_from_the_tables_still_gets_into_the_world()
    {
        const int gone = 999_999;
        var slots = 0;
        Change(player =>
        {
            player.Get<Growth>(player.MainHero!).Talents.Add(new(1, gone, 1));
            player.Get<PaidEntry>().TryCntIdx = gone;
            var bag = player.Get<Bag>();
            slots = bag.FreeSlots(bag.Items[0].Place);
            bag.Create(new() { ITEM_IDX = gone, INVEN_TYPE = "INV" });
            Assert.Equal(slots, bag.FreeSlots(bag.Items[0].Place));
            LeagueCalls.Send(player, gone, "ARENA");
            player.GoOnline();
        });
        Server.Call<RC.user.enter_lobby_res>(UserSeq);
    }

    // The first version stored some data in another form. The upgrade must not lose any of it.
    [Fact]
    public void A_world_of_the_first_version_opens_with_its_mails_and_with_what_was_paid()
    {
        Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(UserSeq);
            player.Mailbox().Mails.ForEach(tx.Remove);
            LocalWorld.Guilds.Found(player, "등불", LocalWorld.Guild.OpenToAll);
        });
        Server.Store.Database.Execute("UPDATE guilds SET data = json_set(data, '$.Members[0].War.PaidLeague', 77)");
        Server.Store.Database.Execute("CREATE TABLE mailboxes (seq INTEGER PRIMARY KEY, data TEXT)");
        Server.Store.Database.Execute("INSERT INTO mailboxes VALUES (?, ?)", UserSeq, """
            {"Mails":[{"Seq":9001,"Text":"a","From":"b","Goods":{"Type":"GLD","Amount":5,"Idx":0}},{"Seq":9002,"Text":"c","From":"d"}]}
            """);
        Server.Store.Database.Execute("CREATE TABLE plain (seq INTEGER PRIMARY KEY, data TEXT NOT NULL)");
        Server.Store.Database.Execute("INSERT INTO plain SELECT seq, data FROM players");
        Server.Store.Database.Execute("DROP TABLE players");
        Server.Store.Database.Execute("ALTER TABLE plain RENAME TO players");
        Server.Store.Database.Execute("PRAGMA user_version = 1");
        Local.Restart();
        var (mails, paid) = Read(player => (player.Mailbox().Mails, player.Get<LocalWorld.GuildMembership>().PaidLeague));
        Assert.Equal([(9001, "a", new Goods("GLD", 5)), (9002, "c", null)], mails.Select(mail => (mail.Seq, mail.Text, mail.Goods)));
        Assert.Equal(77, paid);
        Assert.Equal(UserSeq, Server.Store.Use(tx => Player.OfAccount(tx, "tester").Single().UserSeq));
    }

    [Theory]
    [InlineData(0, 1.0)]
    [InlineData(8192, 1.0)]
    [InlineData(null, 0.5)]
    [InlineData(null, 0.0)]
    public void A_damaged_store_is_kept_aside_and_an_old_file_of_progress_is_left_alone(int? overwritten, double kept)
    {
        Server.Dispose();
        var (file, old) = (Path.Combine(Local.Data, StoreFile.Name), Path.Combine(Local.Data, "progress.json"));
        var damaged = File.ReadAllBytes(file);
        if (overwritten is { } from)
            damaged.AsSpan(from, 6000).Fill(0x5A);
        damaged = damaged[..(int)(damaged.Length * kept)];
        File.WriteAllBytes(file, damaged);
        File.Delete($"{file}.copy");
        File.WriteAllText(old, "old");
        Local.Restart();
        Assert.Equal(damaged, File.ReadAllBytes(Server.Store.DamagedFile!));
        Assert.Equal("old", File.ReadAllText(old));
        Local.CreatePlayer("other", "갈대");
    }

    // Each case overwrites the page where a table or index begins; null stands for the first page, without which
    // nothing can be read. The copy is older by one payment.
    [Theory]
    [InlineData("players by Pid", false, 9_998, 1)]
    [InlineData("players", true, 9_998, 1)]
    [InlineData("players", false, 9_998, 0)]
    [InlineData("world", true, 9_998, 1)]
    [InlineData("wallets", true, 9_999, 1)]
    [InlineData(null, true, 9_999, 1)]
    public void A_damaged_store_goes_on_with_all_that_is_left(string? overwritten, bool hasCopy, int balance, int accounts)
    {
        var file = Path.Combine(Local.Data, StoreFile.Name);
        Change(player => player.Pay("GLD", 1));
        Local.Restart();
        var copy = File.ReadAllBytes($"{file}.copy");
        Change(player => player.Pay("GLD", 1));
        var lastKey = Server.Store.Use(tx => tx.NextSeq());
        var size = (int)Server.Store.Database.Number("PRAGMA page_size");
        var page = overwritten == null ? 1
            : (int)Server.Store.Database.Number("SELECT rootpage FROM sqlite_schema WHERE name = ?", overwritten);
        Server.Dispose();
        File.WriteAllBytes($"{file}.copy", hasCopy ? copy : []);
        var damaged = File.ReadAllBytes(file);
        damaged.AsSpan((page - 1) * size, size).Fill(0x5A);
        File.WriteAllBytes(file, damaged);

        Local.Restart();
        Assert.Equal(damaged, File.ReadAllBytes(Server.Store.DamagedFile!));
        Assert.Equal((true, balance), (Server.Store.IsRestored, Balance()));
        Assert.Equal(accounts, Server.Store.Use(tx => Player.OfAccount(tx, "tester").Count));
        Assert.True(overwritten == null || Server.Store.Use(tx => tx.NextSeq()) > lastKey);
        Local.Restart();
        Assert.Null(Server.Store.DamagedFile);
    }

    // OldDocuments.txt holds documents as players have saved them since December 2026. If a member is renamed, they lose
    // what it held. Change the file only together with an `[Upgrade]`.
    [Fact]
    public void Older_documents_are_read_with_all_their_members()
    {
        var kinds = Server.Features.Documents.ToDictionary(kind => kind.Table);
        foreach (var line in File.ReadLines(Path.Combine(Screens.BuiltContent.Root, "tests/Tests/Server/OldDocuments.txt")))
        {
            var (table, json) = (line[..line.IndexOf(' ')], Encoding.UTF8.GetBytes(line[(line.IndexOf(' ') + 1)..]));
            Assert.True(kinds.ContainsKey(table), $"Nothing is saved as {table} any more.");
            DemandAll(table, JsonElement.Parse(json), JsonElement.Parse(kinds[table].Write(kinds[table].Read(json))));
        }

        static void DemandAll(string path, JsonElement old, JsonElement now)
        {
            Assert.True(old.ValueKind == now.ValueKind, $"{path} was {old}, but is {now}.");
            if (old.ValueKind == JsonValueKind.Object)
                foreach (var member in old.EnumerateObject())
                    DemandAll($"{path}.{member.Name}", member.Value, now.TryGetProperty(member.Name, out var value) ? value : default);
            else if (old.ValueKind == JsonValueKind.Array)
                foreach (var (i, value) in old.EnumerateArray().Index())
                    DemandAll($"{path}[{i}]", value, now[i]);
            else
                Assert.Equal($"{path} {old}", $"{path} {now}");
        }
    }

    // The program can be killed at each step with which a repaired file takes the place of a damaged one.
    [Theory]
    [InlineData("progress.db", "progress.db-wal")]
    [InlineData("progress.db")]
    [InlineData]
    public void A_repair_that_was_interrupted_goes_on(params string[] damaged)
    {
        Change(player => player.Pay("GLD", 1));
        Server.Dispose();
        File.Move(Path.Combine(Local.Data, StoreFile.Name), Path.Combine(Local.Data, "progress.db.1.repaired"));
        foreach (var file in damaged)
            File.WriteAllText(Path.Combine(Local.Data, file), "damaged");
        Local.Restart();
        Assert.Equal(9_999, Balance());
        Assert.Equal(damaged.Length > 0, Server.Store.IsRestored);
        Assert.All(damaged, file => Assert.Equal("damaged",
            File.ReadAllText(Path.Combine(Local.Data, file.Replace(".db", ".db.1.damaged")))));
    }

    [Theory]
    [InlineData("missing")]
    [InlineData("empty")]   // A new world lies only in the write-ahead log until it ends for the first time.
    public void A_lost_store_comes_back_from_its_copy(string loss)
    {
        Change(player => player.Pay("GLD", 1));
        Server.Dispose();
        var file = Path.Combine(Local.Data, StoreFile.Name);
        File.Delete(file);
        if (loss == "empty")
            using (var database = new Database(file))
                database.Execute("PRAGMA journal_mode = WAL");
        Local.Restart();
        Assert.Equal(9_999, Balance());
    }

    [Fact]
    public void A_document_that_is_damaged_while_the_world_runs_doesnt_spoil_its_copy()
    {
        Local.Restart();
        Server.Store.Use(_ => Server.Store.Database.Execute("UPDATE wallets SET data = 'damaged' WHERE seq = ?", UserSeq));
        Local.Restart();
        Assert.Equal(10_000, Balance());
    }

    // A mail whose gift was taken after the copy was made must not bring it a second time. Neither may the copy of
    // another world bring its mails.
    [Fact]
    public void A_damaged_table_gets_no_documents_that_were_deleted_or_belong_to_another_world()
    {
        var file = Path.Combine(Local.Data, StoreFile.Name);
        List<long> Mails() => Read(player => player.Mailbox().Mails.Select(mail => mail.Seq).Order().ToList());
        Local.Restart();
        Change(player => player.Tx.Remove(player.Mailbox().Mails[2]));
        var kept = Mails();
        Damage("mails");
        Assert.Equal(kept, Mails());

        Damage("mails", () =>
        {
            using var copy = new Database($"{file}.copy");
            copy.Execute("PRAGMA application_id = 7");
        });
        Assert.Empty(Mails());

        void Damage(string table, Action? then = null)
        {
            var copy = File.ReadAllBytes($"{file}.copy");
            var size = (int)Server.Store.Database.Number("PRAGMA page_size");
            var page = (int)Server.Store.Database.Number("SELECT rootpage FROM sqlite_schema WHERE name = ?", table);
            Server.Dispose();
            File.WriteAllBytes($"{file}.copy", copy);
            then?.Invoke();
            var bytes = File.ReadAllBytes(file);
            bytes.AsSpan((page - 1) * size, size).Fill(0x5A);
            File.WriteAllBytes(file, bytes);
            Local.Restart();
        }
    }

    [Fact]
    public void A_killed_world_has_a_copy_after_its_next_start_and_only_its_owner_can_read_it()
    {
        var (file, killed) = (Path.Combine(Local.Data, StoreFile.Name), new Dictionary<string, byte[]>());
        Change(player => player.Pay("GLD", 1));
        foreach (var part in Directory.GetFiles(Local.Data, $"{StoreFile.Name}*"))
            killed[part] = File.ReadAllBytes(part);
        Server.Dispose();
        File.Delete($"{file}.copy");
        foreach (var (part, content) in killed)
            File.WriteAllBytes(part, content);
        Local.Restart();
        using (var copy = new Database($"{file}.copy", isReadOnly: true))
            Assert.Equal(1, copy.Number("SELECT count(*) FROM players WHERE seq = ?", UserSeq));
        foreach (var part in Directory.GetFiles(Local.Data, $"{StoreFile.Name}*"))
            Assert.True(OperatingSystem.IsWindows()
                || File.GetUnixFileMode(part) == (UnixFileMode.UserRead | UnixFileMode.UserWrite), part);

        Server.Dispose();
        File.Delete($"{file}.copy");   // as in a world of an earlier version
        Local.Restart();
        Assert.True(File.Exists($"{file}.copy"));
    }

    // For example because the disk is full. The empty file that SQLite has made must not count as lost progress.
    [Fact]
    public void A_first_start_that_fails_leaves_no_damaged_store()
    {
        Server.Dispose();
        foreach (var file in Directory.GetFiles(Local.Data, $"{StoreFile.Name}*"))
            File.Delete(file);
        var obstacle = Directory.CreateDirectory(Path.Combine(Local.Data, $"{StoreFile.Name}-journal"));
        Assert.Throws<IOException>(Local.Restart);
        obstacle.Delete();
        Local.Restart();
        Assert.Null(Server.Store.DamagedFile);
    }

    // Each case damages one saved document. All others must survive.
    [Theory]
    [InlineData("\"LastSeq\"", false)]   // Damages only the document that contains the world's counters.
    [InlineData("\"Pid\":\"tester\"", false)]
    [InlineData("\"Pid\":\"other\"", false)]
    [InlineData("\"Pid\":\"other\"", true)]
    [InlineData("\"Pid\":\"other\"", true, 10)]   // SQLite still takes this for valid JSON.
    public void A_damaged_document_takes_no_others_with_it(string member, bool hasCopy, int position = 0)
    {
        var other = Local.CreatePlayer("other", "갈대");
        Server.Store.Use(tx => tx.GetPlayer(other).Pay("GLD", 1));
        var lastKey = Server.Store.Use(tx => tx.NextSeq());
        Server.Dispose();
        var file = Path.Combine(Local.Data, StoreFile.Name);
        var (damaged, sought) = (File.ReadAllBytes(file), Encoding.UTF8.GetBytes(member));
        for (int at; (at = damaged.AsSpan().IndexOf(sought)) >= 0;)
            damaged[at + position] = 0xFF;
        File.WriteAllBytes(file, damaged);
        if (!hasCopy)
            File.Delete($"{file}.copy");
        Local.Restart();
        Assert.Contains(member[1..9], File.ReadAllText(Server.Store.DamagedFile!));
        Assert.Equal([hasCopy || !member.Contains("tester"), hasCopy || !member.Contains("other")], Server.Store.Use(
            tx => new[] { "tester", "other" }.Select(pid => Player.OfAccount(tx, pid).Count == 1)));
        Server.Store.Use(tx =>
        {
            Assert.Equal(9_999, tx.GetPlayer(other).Balance("GLD"));
            Assert.True(tx.NextSeq() > lastKey);
        });
        Local.Restart();
        Assert.Null(Server.Store.DamagedFile);
    }

    [Fact]
    public void A_second_world_on_the_folder_is_refused()
        => Assert.StartsWith("Another world is running", Assert.Throws<IOException>(
            () => new LocalWorldServer(new() { DataFolder = Local.Data, ContentFolder = Local.Content })).Message);

    [Fact]
    public void Chance_follows_its_seed_across_a_restart_and_a_refused_call_rolls_nothing_anew()
    {
        static int[] Roll(Transaction tx, int count) => [.. Enumerable.Range(0, count).Select(_ => tx.Chance.Between(1, 6))];
        using var twin = new TestWorld(options => options with { ContentFolder = Screens.BuiltContent.Folder, Time = Time });
        // Creating a player uses random numbers. The other world has created one, so create one here too.
        twin.CreatePlayer();
        var expected = twin.Server.Store.Use(tx => Roll(tx, 600));
        Assert.All(expected.CountBy(eyes => eyes), eyes => Assert.InRange(eyes.Value, 70, 130));

        var first = Server.Store.Use(tx => Roll(tx, 300));
        Refusal(player => player.Pay("GEM", 1000 * Roll(player.Tx, 1)[0]));
        Local.Restart();
        Assert.Equal(expected, first.Concat(Server.Store.Use(tx => Roll(tx, 300))));
    }

    // Otherwise, a player could work out the next numbers from what he has seen, and choose what a summon gives.
    [Fact]
    public void The_next_random_numbers_depend_on_a_secret_of_the_world()
    {
        using TestWorld one = new(Unseeded), other = new(Unseeded);
        Assert.NotEqual(Draw(one), Draw(other));

        static WorldOptions Unseeded(WorldOptions options) => options with { Seed = null };
        static int[] Draw(TestWorld world) => world.Server.Store.Use(tx =>
        {
            tx.Get<Transaction.Core>().Chance = 1;
            return Enumerable.Range(0, 10).Select(_ => tx.Chance.Below(1000)).ToArray();
        });
    }

    [Fact]
    public void Rows_are_found_by_their_keys_with_their_arrays()
    {
        var tables = Server.Tables;
        Assert.Equal("꿀차", tables.Find<rk.Item>(10001)!.ITEM_NAME);
        Assert.Equal(2001, tables.Find<rk.Monster>(2001)!.MOB_IDX);
        Assert.Null(tables.Find<rk.Stage>((1L << 32) + 1));
        Assert.Equal([5, 5], tables.Find<rk.Item>(10311)!.OPT_VALUE_LIST!);
        Assert.NotEmpty(tables.Where((rk.Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE), ("QUEST", "1001")));

        // Read each table that the client uses into its record type, to find columns that don't fit.
        var all = typeof(Tables).GetMethod(nameof(Tables.All))!;
        foreach (var provider in typeof(DataProvider).Assembly.GetTypes().Where(t => t.IsSubclassOf(typeof(DataProvider))))
            if (!provider.IsAbstract && provider.BaseType!.IsGenericType)
                all.MakeGenericMethod(provider.BaseType.GetGenericArguments()[0]).Invoke(tables, null);
    }
}

/// <summary>Simulates a later version of the game, in which the saved documents have changed.</summary>
file static class Later
{
    [Saved("test_offers")]
    [Index(nameof(Days))]
    public sealed class Offer : Entity
    {
        public long Price;
        public int Days = 7;
    }

    [Upgrade(1000)]
    static void DoublePrices(Transaction tx) => tx.All<Offer>().ToList().ForEach(offer => offer.Price *= 2);
}
