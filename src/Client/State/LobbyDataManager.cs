namespace Larkfield;

public class LobbyDataManager : DataManager
{
    public static string lobbyPresetName = "LOBBY_Vevazor";

    string? lobbyMapName;
    bool processingLoadLobbyLevel;

    public event EventManager.VoidDelegate? onSceeenChanged, onShowAll;

    /// The map to load, for the first who asks: nobody else gets a name.
    public string? getLobbyMapName(string? mapName)
    {
        if (processingLoadLobbyLevel)
            return null;
        processingLoadLobbyLevel = true;
        if (!string.IsNullOrEmpty(mapName))
            lobbyMapName = mapName;
        return lobbyMapName;
    }

    /// The screen has another resolution.
    public void screenChanged() => onSceeenChanged.Raise();
}
