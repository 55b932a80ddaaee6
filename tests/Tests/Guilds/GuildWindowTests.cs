using System.Text.Json;
using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;
using Larkfield.Tests.Startup;
using Player = Larkfield.Tests.Startup.Player;

namespace Larkfield.Tests.Guilds;

/// <summary>Runs two clients in one world, each in its own window, and checks that each sees the other's guild
/// actions.</summary>
[Takes(seconds: 70)]
public sealed class GuildWindowTests : IDisposable
{
    const string State = "veteran", Host = "종달새", Guest = "새벽별", Home = "Own/Home/";

    readonly string folder = Directory.CreateTempSubdirectory("larkfield-guilds-").FullName;
    readonly VirtualScreen left = new("종달길드"), right = new(Guest);

    public void Dispose()
    {
        left.Dispose();
        right.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    string DataOf(string name) => Path.Combine(folder, name, "starts", State);

    [Fact]
    public void Two_players_found_a_guild_together_and_both_windows_agree_also_after_a_restart()
    {
        foreach (var (screen, name) in new[] { (left, Host), (right, Guest) })
            using (var alone = new Player(screen, "--data", Path.Combine(folder, name), "--start", State, "--alone"))
            {
                alone.SitDown();
                alone.Read("PlayerName/Told/Name", StartingStates.PlayerName);
                Assert.Equal(0, alone.Game.End());
            }
        var account = Visit(Guest, world => world.Store.Use(tx => tx.All<LocalWorld.Player>().ToList()[0].Pid));
        Visit(Host, world => StartingStates.Make(world, State, account, Guest));

        using (var world = Open())
        {
            using var host = Sit(left, Host, world, "UI_GUILD");
            host.Click("Finder/FoundTab");
            host.Click("Charter/Input");
            host.Type("종달길드");
            host.Read("Charter/Input/Text", "종달길드");
            host.Click("Charter/Make");
            host.Click("NormalConfirmPopup/Body/Window/Ok");
            host.Read(Home + "Info/Banner/Name", "종달길드");
            host.Click("Staff/Tabs/ManageTab");
            host.Click("Rules/JoinType");
            host.Click("NormalAlertPopup/Body/Window/Ok");

            using var guest = Sit(right, Guest, world, "UI_GUILD");
            guest.Click("GuildSlot/Free/Join");
            guest.Click("NormalAlertPopup/Body/Window/Ok");
            host.Click("Staff/Tabs/RequestsTab");
            host.Read("GuildAskingSlot/Name", Guest);
            host.Click("GuildAskingSlot/Accept");
            host.Click("NormalAlertPopup/Body/Window/Ok");
            guest.Read("NormalAlertPopup/Body/Message", "종달길드");
            guest.Click("NormalAlertPopup/Body/Window/Ok");
            guest.Read(Home + "Info/Banner/Name", "종달길드");
            host.Click("Staff/Tabs/ManageTab");
            host.Click("Rules/Appoint");
            host.Click("Grid/GuildVolunteerSlot");
            host.Click("AppointSubGuildLeaderPopup/Window/Appoint");
            host.Click("NormalConfirmPopup/Body/Window/Ok");
            host.Click("NormalAlertPopup/Body/Window/Ok");
            guest.Read("NormalAlertPopup/Body/Message", "부길드장");
            guest.Click("NormalAlertPopup/Body/Window/Ok");
            guest.See("Staff/Tabs/ManageTab");
        }

        Visit(Host, world => world.Store.Use(tx =>
        {
            tx.MoveClock(TimeSpan.FromDays(1));   // Members can't donate on the day they join.
            return true;
        }));
        using (var world = Open())
        {
            using var host = Sit(left, Host, world, "UI_GUILD");
            using var guest = Sit(right, Guest, world, "UI_GUILD");
            host.Read(Home + "Info/People", "2");
            guest.Click("Left/Donate");
            guest.Click("GuildGiftSlot/Give");
            guest.Click("ProductBuyPopup/Window/Ok");
            guest.Click("NormalAlertPopup/Body/Window/Ok");
            guest.Click("GuildDonationPopup/Window/Close");
            guest.Read("Chest/Gold", "1,000");
            guest.Picture("guild-guest");
            host.Read("Chest/Gold", "1,000");
            host.Click("Left/Donors");
            host.Read("GuildDonorSlot/Name", Guest);
            host.Picture("guild-host");
            host.Click("GuildDonorsPopup/Window/Close");
            host.Click("Home/MembersTab");
            host.See("Grid/GuildMemberSlot");
            host.ClickAt(925, 240);   // Click the second member's card.
            host.Read("GuildMemberInfoPopup/Window/Name", Guest);
            host.Click("Master/Kick");
            host.Click("NormalConfirmPopup/Body/Window/Ok");
            host.Click("NormalAlertPopup/Body/Window/Ok");
            guest.Read("NormalAlertPopup/Body/Message", "추방");
            guest.Click("NormalAlertPopup/Body/Window/Ok");
            guest.See("Finder/SearchTab");
        }
    }

    // Opens a player's world data directly while no program is using it.
    T Visit<T>(string name, Func<LocalWorldServer, T> visit)
    {
        using var world = new LocalWorldServer(new()
        {
            DataFolder = Path.Combine(DataOf(name), "world"), ContentFolder = Path.Combine(BuiltContent.Root, "build", "content"),
        });
        return visit(world);
    }

    RunningProgram Open()
        => new(null, "--world-only", "--no-prologue", "--alone", "--http-port", "0",
            "--proxy-port", "0", "--data", Path.Combine(DataOf(Host), "world"));

    Player Sit(VirtualScreen screen, string name, RunningProgram world, string open)
    {
        addresses.TryGetValue(world, out var at);
        at ??= addresses[world] = JsonSerializer.Deserialize<Dictionary<string, string>>(world.NextLine(Patience.Limit)
            ?? throw new IOException(world.Log))!;
        var player = new Player(screen, "--data", DataOf(name), "--open", open, "--server", at["info"], "--certificate", at["certificate"]);
        player.SitDown();
        return player;
    }

    readonly Dictionary<RunningProgram, Dictionary<string, string>> addresses = [];
}
