namespace Larkfield;

public class LobbyDataManager : DataManager
{
    public static string lobbyPresetName = "LOBBY_Vevazor";

    string? lobbyMapName;
    bool processingLoadLobbyLevel;

    public event EventManager.VoidDelegate? onSceeenChanged, onShowAll;

    /// <summary>The map to load, for the first who asks: nobody else gets a name.</summary>
    public string? getLobbyMapName(string? mapName)
    {
        if (processingLoadLobbyLevel)
            return null;
        processingLoadLobbyLevel = true;
        if (!string.IsNullOrEmpty(mapName))
            lobbyMapName = mapName;
        return lobbyMapName;
    }

    /// <summary>The screen has another resolution.</summary>
    public void screenChanged() => onSceeenChanged.Raise();
}
