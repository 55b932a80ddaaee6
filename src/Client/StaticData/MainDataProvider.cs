namespace Larkfield;

/// The root of the static data: the component of the server scene that holds a provider for each table.
public partial class MainDataProvider : Component
{
    public static MainDataProvider? instance;
    public static string SQLiteDBFullPath = "";

    protected override void OnEnabled() => instance = this;

    /// Makes the providers of a load, none of them loaded yet.
    public static List<DataProvider> initProviderList() => instance!.CreateProviders();

    public static T setResourceLoading2<T>(T provider) where T : DataProvider => provider;

    public static T setResourceLoading2ThreadPriority<T>(T provider, int priority) where T : DataProvider
    {
        provider.priority = priority;
        return setResourceLoading2(provider);
    }
}
