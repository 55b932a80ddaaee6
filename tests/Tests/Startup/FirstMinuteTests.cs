using System.Net.Http.Json;
using System.Text.Json;

namespace Larkfield.Tests.Startup;

/// <summary>Plays the first minute with the whole program in its window on a virtual screen. Screenshots of each step
/// are saved to build/pictures as window-…. Look at them after changing a start scene.</summary>
[Takes(seconds: 55)]
public sealed class FirstMinuteTests : IDisposable
{
    const string Name = "새벽별", Download = "Patch/Confirm2/Body/", Enter = "Login/World/Enter";

    readonly string folder = Directory.CreateTempSubdirectory("larkfield-window-").FullName;
    readonly VirtualScreen screen;

    public FirstMinuteTests() => screen = new(Name);

    string Data => Path.Combine(folder, "player");

    public void Dispose()
    {
        screen.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void From_an_empty_folder_into_the_town_and_with_one_click_again()
    {
        using (var player = new Player(screen, "--data", Data, "--no-prologue"))
        {
            player.SitDown();
            player.Read("Splash/Film/Line2", "등불 하나가");
            player.Picture("01-splash", after: 0.7);

            player.See("TermsPage/Window/Agree");
            player.Read("TermsPage/Window/Terms/View/Text", "함께 노는 곳");
            player.Picture("02-terms");
            player.Click("TermsPage/Window/Agree");

            player.Read(Download + "Message", "다운로드하시겠습니까? (총 ");
            player.Picture("03-download");
            player.Click(Download + "Window/Ok");
            player.Read("Each/Number", "1 / ");
            player.Picture("04-downloading", after: 0);
            player.Read("Total/Percent", "100.00%");

            player.Read("Login/World/Hero", "생성된 영웅이 없습니다");
            player.Picture("05-world");
            player.Click("Login/World/Recommended");
            player.Read("WorldSelectSlot/Name", "황금 갈대숲");
            player.Picture("06-worlds");
            player.Click("Login/Worlds/Window/Ok");

            GiveName(player);
            player.Picture("07-name");
            player.Press("Return");
            player.Read("ServerScript/Confirm/Body/Window/Sub", Name);
            player.Picture("08-confirm");
            player.AnswerByEnter("ServerScript/Confirm/Body/Window/Sub");

            player.Read("Choice/Info/Name", "하람");
            player.Picture("08-choice", after: 2);
            ChooseHero(player);
            StandInTown(player, "09-town");
            player.Press("Escape");
            player.See("ExitPage/Window/Ok");
            player.Picture("10-exit");
            player.Click("ExitPage/Window/Ok");
            Assert.Equal(0, player.Game.WaitForEnd());
        }
        AssertNothingWentWrong();

        using (var player = new Player(screen, "--data", Data, "--no-prologue"))
        {
            player.SitDown();
            Assert.Equal(Name, player.Read("Login/World/Hero"));
            player.Picture("11-again");
            player.Click(Enter);
            StandInTown(player, "12-town-again");
            Assert.Equal(0, player.Game.End());
        }
        Assert.DoesNotContain("[Download] ", AssertNothingWentWrong());
    }

    [Fact]
    public void In_another_world_that_is_switched_off_in_mid_download_and_on_again()
    {
        var worldData = Directory.CreateDirectory(Path.Combine(folder, "world")).FullName;
        TestWorld.CopyKey(worldData);
        RunningProgram StartWorld(string port)
            => new(null, "--world-only", "--no-prologue", "--data", worldData, "--http-port", port, "--proxy-port", "0",
                "--control-port", "0");
        static Dictionary<string, string> Addresses(RunningProgram world)
            => JsonSerializer.Deserialize<Dictionary<string, string>>(world.NextLine(Patience.Limit)
                ?? throw new IOException(world.Log))!;

        using var world = StartWorld($"{TestPorts.Next()}");
        var at = Addresses(world);
        // Chat programs make such a link of the address that a friend sends.
        using var player = new Player(screen, "--data", Data, "--scene", "Patch", "--server", $"http://{at["info"]}/",
            "--certificate", at["certificate"]);
        player.SitDown();
        player.Click("TermsPage/Window/Agree");
        var all = player.Read(Download + "Message", "다운로드하시겠습니까?");

        using var control = new HttpClient();
        control.PostAsJsonAsync(at["control"] + "/next", new { times = 6 }).Result.EnsureSuccessStatusCode();
        control.PostAsJsonAsync(at["control"] + "/next", new { never = true }).Result.EnsureSuccessStatusCode();
        player.Click(Download + "Window/Ok");
        // Wait for the fourth file or a later one: several files may arrive in one frame, so a number can be skipped.
        player.Read("Each/Number", "the fourth file or a later one", says => int.TryParse(says.Split(' ')[0], out var n) && n >= 4);
        player.Picture("20-downloading", after: 2.5);
        world.Kill();
        var left = player.Read(Download + "Message", "다운로드 중 오류가 발생했습니다");
        Assert.NotEqual(Size(all), Size(left));
        player.Picture("21-server-gone");

        using var again = StartWorld(at["info"].Split(':')[1]);
        Addresses(again);
        player.Click(Download + "Window/Ok");
        GiveName(player);
        player.Click("UserNameInputPopup/Window/Ok");
        player.Click("ServerScript/Confirm/Body/Window/Ok");
        ChooseHero(player);
        StandInTown(player, "22-town-elsewhere");

        Assert.Equal((0, 0), (player.Game.End(), again.End()));
        var progress = File.ReadAllBytes(Path.Combine(worldData, LocalWorld.StoreFile.Name));
        Assert.Contains(Name, System.Text.Encoding.UTF8.GetString(progress));
        Assert.False(Directory.Exists(Path.Combine(Data, "world")));
        var fetched = AssertNothingWentWrong().Split('\n').Where(line => line.Contains("[Download] "))
            .Select(line => line[line.IndexOf('[')..]).ToArray();
        Assert.Equal(fetched.Length - 1, fetched.Distinct().Count());   // only the interrupted file was requested twice

        static string Size(string question) => question[question.IndexOf('총')..].TrimEnd(' ', ')');
    }

    static void GiveName(Player player)
    {
        player.Read("Login/World/Hero", "생성된 영웅이 없습니다");
        player.Click(Enter);
        player.Type(Name);
        player.Read("UserNameInputPopup/Window/Input/Text", Name);
    }

    static void ChooseHero(Player player)
    {
        player.Click("Choice/Info/Begin");
        player.Click("NormalConfirmPopup/Body/Window/Ok");
    }

    static void StandInTown(Player player, string picture)
    {
        player.See("BottomRight/Buttons/Auto");
        Assert.Equal((Name, "종달마을 Ch.1"), (player.Read("Status/Player/Name"), player.Read("MiniMap/Place/Name")));
        player.Picture(picture, after: 1.5);
        Assert.True(player.Colours > 10_000, $"The town has {player.Colours} colours");
    }

    // Checks the log of the last run for errors and returns it.
    string AssertNothingWentWrong()
    {
        var log = File.ReadAllText(Path.Combine(Data, "logs", "game.log"));
        Assert.DoesNotContain("Exception: ", log);
        Assert.DoesNotContain("There is no", log);
        return log;
    }
}
