using System.Diagnostics;
using System.Diagnostics.CodeAnalysis;
using System.Text;
using System.Text.Json;

namespace Larkfield.Tests.Net;

/// <summary>A local server that runs in its own process, like a remote server of real players.</summary>
public sealed class WorldProcess : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("larkfield-world-").FullName;
    readonly HttpClient http = new() { Timeout = Patience.Limit };
    readonly string content;
    Process process;
    JsonElement addresses;
    int players;

    /// <summary>Starts the server without game content. The other constructor accepts a content folder.</summary>
    public WorldProcess() : this(null) { }

    internal WorldProcess(string? content)
    {
        this.content = content ?? folder;
        TestWorld.CopyKey(folder);
        Start();
    }

    /// <summary>Kills the process, to simulate a crash.</summary>
    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
    }

    /// <summary>Starts the server. After `Kill`, it continues with the same data folder.</summary>
    [MemberNotNull(nameof(process))]
    public void Start()
    {
        process?.Dispose();
        process = Process.Start(new ProcessStartInfo("dotnet",
            [Startup.RunningProgram.File, "--world-only", "--data", folder, "--content", content,
                "--http-port", "0", "--proxy-port", "0", "--control-port", "0", "--until-input-ends"])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        })!;
        addresses = JsonDocument.Parse(process.StandardOutput.ReadLine()
            ?? throw new InvalidOperationException("The world didn't start.")).RootElement;
    }

    public string DataFolder => folder;
    public string Host => Proxy[0];
    public int Port => int.Parse(Proxy[1]);
    public byte[] Certificate => File.ReadAllBytes(addresses.GetProperty("certificate").GetString()!);

    /// <summary>The server's private key. With it, a test can take the server's place and decrypt what the client
    /// sends.</summary>
    public string PrivateKey => File.ReadAllText(Path.Combine(folder, "proxy.key"));

    string[] Proxy => addresses.GetProperty("proxy").GetString()!.Split(':');
    string Control => addresses.GetProperty("control").GetString()!;

    /// <summary>Creates a player in the first world, with the same request as the login screen.</summary>
    public (long UserSeq, string Pid) CreatePlayer()
    {
        var pid = $"net{++players}";
        var form = new FormUrlEncodedContent([new("userId", pid), new("worldId", "1"), new("name", pid)]);
        var reply = http.PostAsync($"http://{addresses.GetProperty("info")}/info/getuserseq", form).Result;
        using var json = JsonDocument.Parse(reply.Content.ReadAsStream());
        return (json.RootElement.GetProperty("USER_SEQ").GetInt64(), pid);
    }

    /// <summary>Makes the server simulate a fault, such as "cut" for a broken connection. `ControlServer` defines the
    /// names.</summary>
    public void Switch(string name, object? argument = null)
    {
        var json = new StringContent(JsonSerializer.Serialize(argument), Encoding.UTF8, "application/json");
        http.PostAsync($"{Control}/{name}", json).Result.EnsureSuccessStatusCode();
    }

    /// <summary>The replies that `TestSwitches.ShuffleReplies` has held back, in the order in which they were then
    /// sent.</summary>
    public string[] Shuffled => JsonSerializer.Deserialize<string[]>(http.GetStringAsync($"{Control}/shuffled").Result)!;

    public void Dispose()
    {
        process.StandardInput.Close();   // The server exits when its standard input is closed.
        if (!process.WaitForExit(Patience.Limit))
            process.Kill();
        process.WaitForExit();   // Until then, it may still write to its folder.
        process.Dispose();
        http.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
