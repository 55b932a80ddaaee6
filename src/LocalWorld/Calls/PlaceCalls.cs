namespace Larkfield.LocalWorld;

/// Where players are. There is one battle server, and its number is 1.
static class PlaceCalls
{
    const int Lobby = 1, BattleServer = 1;

    public static readonly Dictionary<string, CallHandler> Table = new()
    {
        ["user.enter_lobby"] = _ => [true, false, Lobby, BattleServer, 0, "Lobby"],
    };
}
