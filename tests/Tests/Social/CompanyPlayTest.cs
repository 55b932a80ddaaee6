using Larkfield.Tests.Cameras;

namespace Larkfield.Tests.Social;

/// <summary>Base class for play tests with a second player in the same place, who acts through server calls.</summary>
public abstract class CompanyPlayTest : PicturedPlayTest
{
    protected long friend;

    protected void EnterWithFriend()
    {
        Enter("town");
        friend = Outside.CreatePlayer("friend", "달래");
        Server.Store.Use(tx =>
        {
            var (player, other) = (tx.GetPlayer(UserSeq), tx.GetPlayer(friend));
            (other.Stage, other.Channel) = (player.Stage, player.Channel);
            other.GoOnline();
        });
        Play(0.5);
    }
}
