using Larkfield.LocalWorld;

namespace Larkfield.Tests.Server;

/// <summary>A local server with its own data folder, which is deleted after the test. `Restart` starts a new server on
/// the same folder. Unless a test changes that, its clock begins at noon, and its luck is always the same.</summary>
public sealed class TestWorld : IDisposable
{
    // Creating a key pair of this size takes seconds, so all tests share one. It is kept for the next test run.
    static readonly Lazy<string> KeyFolder = new(() =>
    {
        var folder = Path.Combine(Screens.BuiltContent.Root, "build", "test-key");
        if (Directory.Exists(folder))
            return folder;
        var fresh = $"{folder}-{Environment.ProcessId}";
        new LocalWorldServer(new() { DataFolder = fresh, ContentFolder = fresh }).Dispose();
        try
        {
            Directory.Move(fresh, folder);
        }
        catch (IOException) when (Directory.Exists(folder))
        {
            // Another test run has just created the folder with the key pair for all test servers, so delete this
            // second one.
            Directory.Delete(fresh, recursive: true);
        }
        return folder;
    });

    /// <summary>Copies the key pair that all test servers share to a server's data folder, because creating a new one
    /// takes seconds. Call it before the server starts.</summary>
    public static void CopyKey(string dataFolder)
    {
        foreach (var name in (string[])["proxy.key", "proxy.cer"])
            File.Copy(Path.Combine(KeyFolder.Value, name), Path.Combine(dataFolder, name));
    }

    /// <summary>The seed of the server's random numbers, unless a test chooses its own. Set PLAY_SEED to another one to
    /// run the same tests with other luck, and with the features' listeners in another order.</summary>
    public static int Luck { get; } = int.Parse(Environment.GetEnvironmentVariable("PLAY_SEED") ?? "1");

    readonly Func<WorldOptions, WorldOptions> change;
    readonly Startup.NoonTime time = new();
    readonly SortedSet<string> unanswered = [];

    public TestWorld(Func<WorldOptions, WorldOptions>? change = null)
    {
        this.change = change ?? (options => options);
        Directory.CreateDirectory(Data);
        CopyKey(Data);
        Server = Start();
    }

    public LocalWorldServer Server { get; private set; }
    public string Folder { get; } = Directory.CreateTempSubdirectory("larkfield-world-").FullName;
    public string Data => Path.Combine(Folder, "data");
    public string Content => Path.Combine(Folder, "content");
    public HttpClient Http { get; } = new() { Timeout = Patience.Limit };

    /// <summary>Whether calls without a handler are allowed. Set it for tests of the transport, which use invented
    /// calls; all other tests fail on such a call.</summary>
    public bool AllowsUnansweredCalls { get; set; }

    /// <summary>Lets the world's disk refuse all changes, as if it were full, or take them again.</summary>
    public void RefuseChanges(bool isOn = true)
        => Server.Store.Use(_ => Server.Store.Database.Execute($"PRAGMA query_only = {isOn}"));

    public void Restart()
    {
        Stop();
        Server = Start();
    }

    /// <summary>Creates a player with the same request as the login screen, and chooses the first hero.</summary>
    public long CreatePlayer(string pid = "tester", string name = "종달새", int worldId = 1)
    {
        var userSeq = System.Text.Json.JsonDocument.Parse(Info("getuserseq", ("userId", pid), ("worldId", $"{worldId}"), ("name", name)))
            .RootElement.GetProperty("USER_SEQ").GetInt64();
        Server.Store.Use(tx =>
        {
            if (tx.Find<ReservedName>(userSeq)!.CreatePlayer() is { Heroes: [var first, ..] } player)
                player.ChooseFirst(first);
        });
        return userSeq;
    }

    public string Info(string request, params (string Name, string Value)[] fields)
    {
        var form = new FormUrlEncodedContent(fields.Select(f => KeyValuePair.Create(f.Name, f.Value)));
        var reply = Http.PostAsync($"http://{Server.InfoAddress}/info/{request}", form).Result;
        return reply.Content.ReadAsStringAsync().Result;
    }

    public void Dispose()
    {
        Stop();
        Http.Dispose();
        Directory.Delete(Folder, recursive: true);
        if (!AllowsUnansweredCalls && unanswered.Count > 0)
            Assert.Fail($"No [Handler] answers {string.Join(", ", unanswered)}.");
    }

    void Stop()
    {
        Server.Dispose();
        unanswered.UnionWith(Server.UnansweredCalls);
    }

    LocalWorldServer Start()
        => new(change(new() { DataFolder = Data, ContentFolder = Content, Time = time, Seed = Luck }))
        {
            Battles = { KeepsTimetable = false },
        };
}
