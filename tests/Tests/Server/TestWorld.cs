using Larkfield.LocalWorld;

namespace Larkfield.Tests.Server;

/// <summary>A local world in a folder of its own, gone after the test. `Restart` starts another on the same folder.</summary>
public sealed class TestWorld : IDisposable
{
    // Making a key pair of this size takes seconds: once for all tests, which keep it for the next time.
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
            Directory.Delete(fresh, recursive: true);   // another run was first
        }
        return folder;
    });

    /// <summary>Gives a world its key before it starts.</summary>
    public static void CopyKey(string dataFolder)
    {
        foreach (var name in (string[])["proxy.key", "proxy.cer"])
            File.Copy(Path.Combine(KeyFolder.Value, name), Path.Combine(dataFolder, name));
    }

    readonly Func<WorldOptions, WorldOptions> change;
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

    /// <summary>For tests of the transport, which make up their calls. Any other test fails by a call without a
    /// handler.</summary>
    public bool AllowsUnansweredCalls { get; set; }

    public void Restart()
    {
        Stop();
        Server = Start();
    }

    /// <summary>A player of the first world, made as the login screen does, who has chosen the first hero.</summary>
    public long CreatePlayer(string pid = "tester", string name = "종달새")
    {
        var userSeq = System.Text.Json.JsonDocument.Parse(Info("getuserseq", ("userId", pid), ("worldId", "1"), ("name", name)))
            .RootElement.GetProperty("USER_SEQ").GetInt64();
        Server.Store.Use(tx =>
        {
            if (tx.GetPlayer(userSeq) is { Heroes: [var first, ..] } player)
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
        => new(change(new() { DataFolder = Data, ContentFolder = Content })) { Battles = { KeepsTimetable = false } };
}
