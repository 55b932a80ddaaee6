namespace Larkfield;

// Registers the C# classes that Lua scripts can use.
public partial class MainDataManager
{
    static bool user_data_inited;

    /// <summary>Lets scripts use the public members of this class.</summary>
    public static void RegisterLUAType(Type t) => SimpleLUADes.Register(t);
    public static void RegisterLUAType<T>() => RegisterLUAType(typeof(T));

    /// <summary>Registers the classes for scripts. Does nothing if that has been done since the last `Clear`.</summary>
    public static void SetUserData()
    {
        if (user_data_inited)
            return;
        user_data_inited = true;
        LoadUserData();
    }

    /// <summary>Makes this class and its managers available to scripts.</summary>
    public static void LoadUserData()
    {
        RegisterLUAType<MainDataManager>();
        foreach (var manager in getDataManagerList())
            RegisterLUAType(manager.GetType());
        RegisterLUAType<rk.RankInfo>();
    }
}
