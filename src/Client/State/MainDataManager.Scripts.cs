namespace Larkfield;

// What scripts can reach.
public partial class MainDataManager
{
    static bool user_data_inited;

    /// Lets scripts use the public members of this class.
    public static void RegisterLUAType(Type t) => SimpleLUADes.Register(t);
    public static void RegisterLUAType<T>() => RegisterLUAType(typeof(T));

    /// At the start of the hub; once until the next `Clear`.
    public static void SetUserData()
    {
        if (user_data_inited)
            return;
        user_data_inited = true;
        LoadUserData();
    }

    /// The hub and its managers.
    public static void LoadUserData()
    {
        RegisterLUAType<MainDataManager>();
        foreach (var manager in getDataManagerList())
            RegisterLUAType(manager.GetType());
    }
}
