namespace Larkfield;

/// <summary>Shows a line of text while the game waits for the network. It persists across scenes and the return to the
/// title. If a second wait begins, its text replaces the first until it is over.</summary>
public class LoadingIndicatorController : Component
{
    [State] public static LoadingIndicatorController? s_instance;

    public Label? label;

    protected override void OnCreated()
    {
        if (!s_instance.Alive())
        {
            s_instance = this;
            Object.SetActive(false);
        }
        else if (GetComponent<DontDestroyObject>() is { } kept)
        {
            kept.DestoryThis();
        }
    }

    public void Show(string text)
    {
        if (!label.Alive() || IsActive() && text == MainDataManager.CURRENT_LOADING_INDICATOR_TEXT)
            return;
        MainDataManager.CURRENT_LOADING_INDICATOR_TEXT = text;
        if (IsActive() && !isCheckNetworkText(label.text))
            MainDataManager.PREV_LOADING_INDICATOR_TEXT = label.text;
        label.text = text;
        Object.SetActive(true);
    }

    public void Hidden()
    {
        MainDataManager.CURRENT_LOADING_INDICATOR_TEXT = MainDataManager.PREV_LOADING_INDICATOR_TEXT = null;
        Object.SetActive(false);
    }

    /// <summary>Shows the previous text of the loading indicator again, or hides the indicator if there is
    /// none.</summary>
    public void HiddenCheckPrevIndicatorText()
    {
        if (MainDataManager.PREV_LOADING_INDICATOR_TEXT is { Length: > 0 } before && !isCheckNetworkText(before))
            Show(before);
        else
            Hidden();
    }

    public void HiddenIfNotCheckNetworkText()
    {
        if (!IsCheckNetworkText())
            Hidden();
    }

    public string? GetText() => label.OrNull()?.text;
    public bool IsActive() => Object.ActiveSelf;

    public bool isCheckNetworkText(string? text)
        => !string.IsNullOrEmpty(text) && text.Contains(MainDataManager.PREFIX_CHECK_NETWORK_TEXT, StringComparison.Ordinal);

    public bool IsCheckNetworkText() => isCheckNetworkText(MainDataManager.CURRENT_LOADING_INDICATOR_TEXT);
}
