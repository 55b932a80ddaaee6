using Larkfield.Tests.Engine;

namespace Larkfield.Tests.State;

public sealed class DataManagerTests : EngineTest
{
    class Shop : DataManager
    {
        public event EventManager.VoidDelegate? onSold;
        public void Sell() => onSold.Raise();
    }

    // The event `onSold` must also be found in a subclass of the manager that declares it.
    sealed class SmallShop : Shop;

    [Fact]
    public void Events_are_heard_by_their_names()
    {
        var shop = new SmallShop();
        var heard = 0;
        Action one = () => heard++, same = () => heard++;
        shop.setVoidDelegate("onSold", one);
        shop.setVoidDelegate("onSold", one);
        shop.setVoidDelegate("onsold", one);
        shop.setVoidDelegate(null, one);
        shop.removeVoidDelegate("onSold", same);   // Removes nothing, because `same` was never added.
        shop.Sell();
        Assert.Equal(2, heard);
        shop.removeVoidDelegate("onSold", one);
        shop.Fire("onSold");
        shop.Fire("onSomethingElse");
        Assert.Equal(3, heard);
    }

    [Fact]
    public void A_listener_that_fails_keeps_none_from_hearing()
    {
        var shop = new Shop();
        var heard = 0;
        shop.setVoidDelegate("onSold", () => throw new InvalidOperationException("no"));
        shop.setVoidDelegate("onSold", () => heard++);
        shop.Sell();
        Assert.Equal((1, 1), (heard, Errors.Count()));
    }

    [Fact]
    public void No_listener_is_lost_when_threads_add_them()
    {
        var shop = new Shop();
        var heard = 0;
        Parallel.For(0, 2000, _ => shop.setVoidDelegate("onSold", () => heard++));
        shop.Sell();
        Assert.Equal(2000, heard);
    }

    [Fact]
    public void Some_events_belong_to_nobody()
    {
        var heard = 0;
        EventManager.VoidDelegate listener = () => heard++;
        MainDataManager.AddEvent("CHECK_NEW_EVENT", listener);
        MainDataManager.AddEvent("CHECK_NEW_EVENT", listener);
        MainDataManager.RemoveEvent("CHECK_NEW_EVENT", listener);
        MainDataManager.RemoveEvent("OTHER", listener);
        MainDataManager.Fire("CHECK_NEW_EVENT");
        MainDataManager.RemoveEvent("CHECK_NEW_EVENT", listener);
        MainDataManager.Fire("CHECK_NEW_EVENT");
        Assert.Equal(1, heard);
    }

    [Fact]
    public void The_lobbys_map_is_told_once()
    {
        var lobby = new LobbyDataManager();
        Assert.Equal("A", lobby.getLobbyMapName("A"));
        Assert.Null(lobby.getLobbyMapName("B"));
        Assert.Null(new LobbyDataManager().getLobbyMapName(""));
        Assert.Equal(0, lobby.getDataCount());
        Assert.Equal("getDataType Not Implemented", Assert.ThrowsAny<Exception>(lobby.getDataType).Message);
    }
}
