namespace Larkfield;

public class LobbyDataManager : DataManager
{
    public static string lobbyPresetName = "LOBBY_Vevazor";

    string? lobbyMapName;
    bool processingLoadLobbyLevel;

    public event EventManager.VoidDelegate? onSceeenChanged, onShowAll;

    /// <summary>Returns the map to load to the first caller, and null to all others.</summary>
    public string? getLobbyMapName(string? mapName)
    {
        if (processingLoadLobbyLevel)
            return null;
        processingLoadLobbyLevel = true;
        if (!string.IsNullOrEmpty(mapName))
            lobbyMapName = mapName;
        return lobbyMapName;
    }

    /// <summary>Called when the screen has another resolution.</summary>
    public void screenChanged() => onSceeenChanged.Raise();
}
