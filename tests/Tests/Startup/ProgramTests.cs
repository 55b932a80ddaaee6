using System.Diagnostics;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Startup;

/// <summary>Tests how the program reacts to a faulty start: with invalid options, damaged files, or a data folder that
/// is already in use.</summary>
[Takes(seconds: 25)]
public sealed class ProgramTests : IDisposable
{
    readonly string data = Directory.CreateTempSubdirectory("larkfield-data-").FullName;
    readonly VirtualScreen screen = new("가");

    public ProgramTests() => TestWorld.CopyKey(Directory.CreateDirectory(Path.Combine(data, "world")).FullName);

    public void Dispose()
    {
        screen.Dispose();
        Directory.Delete(data, recursive: true);
    }

    RunningProgram Start(params string[] arguments)
        => new(screen.Display, ["--data", data, "--size", "640x360", "--describe", .. arguments]);

    static void AssertEnds(RunningProgram program, int code, string words)
    {
        Assert.Equal(code, program.WaitForEnd());
        Patience.Until(() => program.Log.Contains(words));
    }

    // Waits until the program shows a text.
    static string Await(RunningProgram program, string text)
    {
        while (program.NextLine(Patience.Limit) is { } line)
            if (Regex.Unescape(line) is var shown && shown.Contains(text))
                return shown;
        throw new TimeoutException($"Still no {text}. {program.Log}");
    }

    [Theory]
    [InlineData("--data", "", "--data needs a value")]
    [InlineData("--scene", "Nope", "There is no scene Nope")]
    [InlineData("--size", "99999x99999", "--size takes a size")]
    [InlineData("--server", "192.168.0.7", "--server takes an address such as")]   // without a port
    public void A_wrong_option_ends_it_with_a_word(string option, string value, string words)
    {
        using var program = Start(option, value);
        AssertEnds(program, 2, words);
    }

    [Fact]
    public void A_data_folder_that_cant_be_made_ends_it_with_advice()
    {
        using var program = Start("--data", "/dev/null/data");
        AssertEnds(program, 1, "--data names another folder");
    }

    // The console may be a file on a full disk, or closed.
    [Theory]
    [InlineData("2>/dev/full")]
    [InlineData("2>&-")]
    public void A_world_that_cant_write_to_its_console_serves_and_ends_as_usual(string console)
    {
        using var process = Process.Start(new ProcessStartInfo("sh", ["-c", $"exec dotnet \"$@\" {console}", "sh",
            RunningProgram.File, "--world-only", "--data", Path.Combine(data, "world"), "--content", data,
            "--http-port", "0", "--proxy-port", "0"])
        { RedirectStandardOutput = true })!;
        Assert.Contains("certificate", process.StandardOutput.ReadLine());
        Assert.Equal(0, RunningProgram.End(process));
    }

    [Fact]
    public void A_second_copy_on_one_folder_ends_and_leaves_the_log_alone()
    {
        using var first = Start("--scene", "Patch");
        Assert.NotNull(first.NextLine(Patience.Limit));
        using var second = Start();
        AssertEnds(second, 1, "running already");
        Assert.False(File.Exists(Path.Combine(data, "logs", "game.log.old")));
    }

    [Fact]
    public void A_starting_state_deletes_nothing_of_a_world_that_is_running()
    {
        var world = Directory.CreateDirectory(Path.Combine(data, "starts", "fresh", "world")).FullName;
        var progress = Path.Combine(world, "progress.db");
        File.WriteAllText(progress, "");
        using var running = FolderClaim.OfWorld(world);
        using var program = Start("--start", "fresh");
        AssertEnds(program, 1, "Another world is running");
        Assert.True(File.Exists(progress));
    }

    [Theory]
    [InlineData("world", "progress.db", "진행 상황")]
    [InlineData("publisher", "publisher.json", "계정 정보")]
    public void The_title_tells_of_a_damaged_file_which_is_kept(string folder, string name, string what)
    {
        const string Damage = "{ this was once a hero, and is long enough to be no empty file";
        folder = Directory.CreateDirectory(Path.Combine(data, folder)).FullName;
        File.WriteAllText(Path.Combine(folder, name), Damage);
        using var program = Start("--scene", "Patch");
        var shown = Await(program, $"{what} 파일이 손상");
        var kept = Assert.Single(Directory.GetFiles(folder, "*.damaged"));
        Assert.Contains(Path.GetFileName(kept), shown);
        Assert.Equal(Damage, File.ReadAllText(kept));
    }

    [Fact]
    public void The_content_of_a_friends_world_is_deleted_a_month_after_the_last_visit()
    {
        var (recent, old) = (Folder("0123456789abcdef", daysAgo: 20), Folder("fedcba9876543210", daysAgo: 40));
        var own = Folder("photos", daysAgo: 40);   // no world's
        using var program = Start("--scene", "Patch");
        Assert.NotNull(program.NextLine(Patience.Limit));
        Assert.Equal((true, false, true), (Directory.Exists(recent), Directory.Exists(old), Directory.Exists(own)));

        string Folder(string name, int daysAgo)
        {
            var folder = Directory.CreateDirectory(Path.Combine(data, "content-cache", name));
            File.WriteAllText(Path.Combine(folder.FullName, "bundle"), "");
            folder.LastWriteTimeUtc = DateTime.UtcNow.AddDays(-daysAgo);
            return folder.FullName;
        }
    }

    // A manifest from another server must not be used, even if it has the same name as the local one.
    [Fact]
    public void A_strangers_manifest_is_not_used_at_home()
    {
        using var stranger = new TestWorld(options => options with { ContentFolder = BuiltContent.Folder });
        var name = stranger.Server.Content.Manifest!;
        var manifest = JsonNode.Parse(File.ReadAllText(Path.Combine(BuiltContent.Folder, "manifest", name)))!;
        manifest["baseurl"] = "http://127.0.0.1:1/content";
        stranger.Server.Switches.Next(new() { Method = $"/content/manifest/{name}", Body = manifest.ToJsonString() });
        File.WriteAllText(Path.Combine(Directory.CreateDirectory(Path.Combine(data, "publisher")).FullName, "publisher.json"),
            """{"playerId":"1","termsAccepted":true}""");
        File.WriteAllText(Path.Combine(data, "settings.json"), """{"PlayerID":"1"}""");
        using (var away = Start("--scene", "Patch", "--server", stranger.Server.InfoAddress,
            "--certificate", stranger.Server.CertificateFile))
            Await(away, "다운로드하시겠습니까");

        using var home = Start("--enter");
        Await(home, "종달새 들판");
    }
}
