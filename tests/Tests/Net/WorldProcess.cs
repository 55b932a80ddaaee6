using System.Diagnostics;
using System.Diagnostics.CodeAnalysis;
using System.Text;
using System.Text.Json;

namespace Larkfield.Tests.Net;

/// A local world in a process of its own, as players have one elsewhere.
public sealed class WorldProcess : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("larkfield-world-").FullName;
    readonly HttpClient http = new() { Timeout = Patience.Limit };
    readonly string content;
    Process process;
    JsonElement addresses;
    int players;

    /// Without content unless its folder is given.
    public WorldProcess() : this(null) { }

    internal WorldProcess(string? content)
    {
        this.content = content ?? folder;
        TestWorld.CopyKey(folder);
        Start();
    }

    /// Ends it as a crash would.
    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
    }

    /// On the same folder, after `Kill`.
    [MemberNotNull(nameof(process))]
    public void Start()
    {
        process?.Dispose();
        // From the tests' output folder to that of the program, in the same configuration.
        var program = AppContext.BaseDirectory.Replace(Path.Combine("tests", "Tests", "bin"),
            Path.Combine("src", "Desktop", "bin"));
        process = Process.Start(new ProcessStartInfo("dotnet",
            [Path.Combine(program, "Larkfield.Desktop.dll"), "--world-only", "--data", folder, "--content", content,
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

    /// What only the world knows; lets a test stand in for it.
    public string PrivateKey => File.ReadAllText(Path.Combine(folder, "proxy.key"));

    string[] Proxy => addresses.GetProperty("proxy").GetString()!.Split(':');
    string Control => addresses.GetProperty("control").GetString()!;

    /// A new player of the first world, made as the login screen does.
    public (long UserSeq, string Pid) CreatePlayer()
    {
        var pid = $"net{++players}";
        var form = new FormUrlEncodedContent([new("userId", pid), new("worldId", "1"), new("name", pid)]);
        var reply = http.PostAsync($"http://{addresses.GetProperty("info")}/info/getuserseq", form).Result;
        using var json = JsonDocument.Parse(reply.Content.ReadAsStream());
        return (json.RootElement.GetProperty("USER_SEQ").GetInt64(), pid);
    }

    /// Sets one of the world's test switches.
    public void Switch(string name, object? argument = null)
    {
        var json = new StringContent(JsonSerializer.Serialize(argument), Encoding.UTF8, "application/json");
        http.PostAsync($"{Control}/{name}", json).Result.EnsureSuccessStatusCode();
    }

    /// The texts of the replies that it has shuffled, as it sent them.
    public string[] Shuffled => JsonSerializer.Deserialize<string[]>(http.GetStringAsync($"{Control}/shuffled").Result)!;

    public void Dispose()
    {
        process.StandardInput.Close();   // it ends with its input
        if (!process.WaitForExit(5000))
            process.Kill();
        process.Dispose();
        http.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
