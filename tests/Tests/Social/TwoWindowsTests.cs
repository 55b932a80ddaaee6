using System.Text.Json;
using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;
using Player = Larkfield.Tests.Startup.Player;

namespace Larkfield.Tests.Social;

/// <summary>Tests two players in the same world, each in their own window. Screenshots are saved to build/pictures as
/// window-….</summary>
[Takes(seconds: 15)]
public sealed class TwoWindowsTests : IDisposable
{
    const string Letters = "안녕하세요솔바람달무리네";
    const string Friends = "FriendsInfo/Window/", Chat = "ChatRoot/Window/";

    readonly string folder = Directory.CreateTempSubdirectory("larkfield-two-").FullName;
    readonly TestWorld world = new(options => options with { ContentFolder = BuiltContent.Folder });
    readonly List<IDisposable> started = [];

    public void Dispose()
    {
        started.ForEach(one => one.Dispose());
        world.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    // Starts the game with an existing account whose player is in the town.
    Player Sit(string name)
    {
        StartingStates.Make(world.Server, "town", name, name);
        var data = Path.Combine(folder, name);
        Directory.CreateDirectory(Path.Combine(data, "publisher"));
        File.WriteAllText(Path.Combine(data, "publisher", "publisher.json"), JsonSerializer.Serialize(new { playerId = name }));
        var screen = new VirtualScreen(Letters);
        var player = new Player(screen, "--data", data, "--enter", "--server", world.Server.InfoAddress, "--certificate",
            world.Server.CertificateFile);
        started.AddRange([player, screen]);
        return player;
    }

    static void OpenFriends(Player player, string tab)
    {
        player.Click("TopRight/Menu");
        player.Click("MainMenu/All");
        player.Click("Folk/Entries/Friends");
        player.Click(Friends + tab);
    }

    static void Say(Player player, string bar, string text)
    {
        player.Click($"{Chat}{bar}/Input");
        player.Type(text);
        player.Press("Return");
    }

    // Invites a friend until he has joined. The question closes after five seconds, and on a busy machine his click may come
    // later. Nobody can then ask him again for half a minute.
    static void Invite(Player player, string name, Player friend)
    {
        const string question = "TimerConfirmPopup2/Body/", joined = "가입하였습니다", unanswered = "응답이 없거나";
        for (var tries = 0; tries < 5; tries++)
        {
            if (tries > 0)
            {
                Thread.Sleep(TimeSpan.FromSeconds(31));
                Assert.False(friend.Sees(question));
            }
            player.Click("FriendSlot/Invite");
            friend.Read(question + "Message", name);
            var (x, y) = friend.See(question + "Window/Ok");
            friend.ClickAt(x, y);
            if (player.Read("ToastAlertPopup/Body/Text", "answer", says => says.Contains(joined) || says.Contains(unanswered))
                .Contains(joined))
                return;
        }
        Assert.Fail("The friend never joins.");
    }

    [Fact]
    public void They_talk_become_friends_and_lead_a_party_in_turn()
    {
        var (sol, dal) = (Sit("솔바람"), Sit("달무리"));
        sol.SitDown();
        dal.SitDown();

        sol.ClickUntil("BottomLeft/Chat/Quiet", Chat + "Normal/Input");
        Say(sol, "Normal", "안녕하세요");
        dal.Read("Text", "솔바람: 안녕하세요");
        sol.Picture("two-chat");
        sol.Click(Chat + "Close");

        OpenFriends(sol, "SearchTab");
        sol.Click(Friends + "Search/Input");
        sol.Type("달무리");
        sol.Press("Return");
        sol.Click("FriendFoundSlot/Ask");
        sol.Click("NormalConfirmPopup/Body/Window/Ok");
        OpenFriends(dal, "AskedTab");
        dal.Click("FriendAskedSlot/Accept");
        dal.Click("NormalConfirmPopup/Body/Window/Ok");
        foreach (var (player, other) in new[] { (sol, "달무리"), (dal, "솔바람") })
        {
            player.Click(Friends + "FriendTab");
            Assert.Equal(other, player.Read("FriendSlot/Name"));
            Assert.Equal("접속 중", player.Read("FriendSlot/Detail"));
        }
        sol.Picture("two-friends");

        sol.Click("FriendSlot/User/Whisper");
        Say(sol, "Whisper", "네네");
        sol.Read("Name", "[TO] 달무리");
        dal.Read("Text", "[FROM] 솔바람: 네네");
        sol.Click(Chat + "Close");

        OpenFriends(sol, "FriendTab");
        Invite(sol, "솔바람", dal);
        sol.Click(Friends + "PartyTab");
        dal.Click(Friends + "PartyTab");
        sol.Picture("two-party");
        sol.Click("PartyMemberSlot/Others/OutOfModes/Leading/HandOver");
        dal.Click("PartyMemberSlot/Others/OutOfModes/Leading/Kick");
        Assert.Equal(("달무리", "솔바람"), (sol.Read("PartyInviteSlot/Name"), dal.Read("PartyInviteSlot/Name")));
        Assert.Equal((0, 0), (sol.Game.End(), dal.Game.End()));
    }
}
