namespace Larkfield;

public class LobbyDataManager : DataManager
{
    public static string lobbyPresetName = "LOBBY_Vevazor";

    string? lobbyMapName;
    bool processingLoadLobbyLevel;

    public event EventManager.VoidDelegate? onSceeenChanged, onShowAll;

    /// <summary>Returns the name of the map to load, but only to the first caller. All others get null, because the map
    /// is already being loaded.</summary>
    public string? getLobbyMapName(string? mapName)
    {
        if (processingLoadLobbyLevel)
            return null;
        processingLoadLobbyLevel = true;
        if (!string.IsNullOrEmpty(mapName))
            lobbyMapName = mapName;
        return lobbyMapName;
    }

    /// <summary>Notifies listeners that the screen resolution has changed.</summary>
    public void screenChanged() => onSceeenChanged.Raise();
}
