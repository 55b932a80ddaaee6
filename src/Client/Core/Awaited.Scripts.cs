namespace Larkfield;

// What scripts and scene helpers call of classes that are being built elsewhere. Each goes when the real one arrives.

public static partial class VLLogUtil;

public abstract partial class DataManager;

public partial class MainDataManager
{
    public static readonly Dictionary<string, DataManager> DataManagers = [];
    static readonly List<DataManager> mgrList = [];

    public static DataManager? getDataManager(string type) => DataManagers.GetValueOrDefault(type);
    public static List<DataManager> getDataManagerList() => mgrList;
}

public partial class LoadingIndicatorController
{
    public Label? label;

    public void Show(string text)
    {
        if (label.Alive())
            label.text = text;
        Object.SetActive(true);
    }

    public void Hidden() => Object.SetActive(false);
    public bool IsActive() => Object.ActiveSelf;
}

public partial class AtlasLinker : Component
{
    public Atlas? atlas;
}
