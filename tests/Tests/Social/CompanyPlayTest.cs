using Larkfield.Tests.Cameras;

namespace Larkfield.Tests.Social;

/// <summary>Plays with another player in the same place, who acts by calls.</summary>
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
