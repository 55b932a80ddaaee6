using System.Text.Json;
using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Collections;

/// <summary>Runs two clients on one server, and checks that one player sees the honorary title that the other has put
/// on.</summary>
[Takes(seconds: 50)]
public sealed class TitleWindowTests : IDisposable
{
    const string Guest = "새벽별", Title = "한 소절의 아침";

    readonly string folder = Directory.CreateTempSubdirectory("larkfield-titles-").FullName;
    readonly VirtualScreen left = new(""), right = new(Guest);

    public void Dispose()
    {
        left.Dispose();
        right.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void A_second_player_reads_the_title_that_the_first_has_put_on()
    {
        var home = Path.Combine(folder, "starts", "town");
        using (var alone = new Player(left, "--data", folder, "--start", "town", "--alone"))
        {
            alone.SitDown();
            alone.Read("PlayerName/Told/Name", "종달새");
            Assert.Equal(0, alone.Game.End());
        }

        // Start this player's local world again, this time as a server that others can join.
        using var world = new RunningProgram(null, "--world-only", "--no-prologue", "--alone", "--http-port", "0",
            "--proxy-port", "0", "--data", Path.Combine(home, "world"));
        var at = JsonSerializer.Deserialize<Dictionary<string, string>>(world.NextLine(Patience.Limit)
            ?? throw new IOException(world.Log))!;
        string[] there = ["--server", at["info"], "--certificate", at["certificate"]];
        using var host = new Player(left, ["--data", home, "--open", "UI_Hero", .. there]);
        host.SitDown();
        host.Click("Page/Card/Titles");
        host.Click("Take/Wear");
        host.See("Leave/Off");
        host.Picture("titles-worn");
        host.Press("Escape");
        host.Press("Escape");

        using var guest = new Player(right, ["--data", Path.Combine(folder, "guest"), "--scene", "Patch", .. there]);
        guest.SitDown();
        guest.Click("TermsPage/Window/Agree");
        guest.Click("Patch/Confirm2/Body/Window/Ok");
        guest.Read("Login/World/Hero", "생성된 영웅이 없습니다");
        guest.Click("Login/World/Enter");
        guest.Type(Guest);
        guest.Read("UserNameInputPopup/Window/Input/Text", Guest);
        guest.Click("UserNameInputPopup/Window/Ok");
        guest.Click("ServerScript/Confirm/Body/Window/Ok");
        guest.Click("Choice/Info/Begin");
        guest.Click("NormalConfirmPopup/Body/Window/Ok");
        guest.Read("", Title);
        guest.Picture("titles-seen", after: 1);
    }
}
