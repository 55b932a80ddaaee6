namespace Larkfield;

// Registers what scripts can use.
public partial class MainDataManager
{
    static bool user_data_inited;

    /// <summary>Lets scripts use the public members of this class.</summary>
    public static void RegisterLUAType(Type t) => SimpleLUADes.Register(t);
    public static void RegisterLUAType<T>() => RegisterLUAType(typeof(T));

    /// <summary>Registers the classes for scripts. Called at the start of the hub; works once until the next
    /// `Clear`.</summary>
    public static void SetUserData()
    {
        if (user_data_inited)
            return;
        user_data_inited = true;
        LoadUserData();
    }

    /// <summary>Lets scripts use the hub, its managers, and what these hand out that belongs to no table.</summary>
    public static void LoadUserData()
    {
        RegisterLUAType<MainDataManager>();
        foreach (var manager in getDataManagerList())
            RegisterLUAType(manager.GetType());
        RegisterLUAType<rk.RankInfo>();
    }
}
