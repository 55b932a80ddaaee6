using System.Text.Json;
using HalvernS.Internal;

namespace HalvernS.HVGPlugin;

/// <summary>All SDK modules ("kits") of the project, for the build tools. Read from the descriptor files next to the
/// kits.</summary>
public sealed class Setting
{
    static Setting? instance;

    public Dictionary<string, Plugin> kits = [];
    public Dictionary<string, List<JsonElement>> pluginAndroid = [];

    /// <summary>The iOS settings of the SDK's modules, by name. The value of "UiView" is a dictionary of texts; all
    /// others are lists.</summary>
    public Dictionary<string, object> pluginiOS = [];
    public int isUse;

    public int IsUse { get => isUse; set => isUse = value; }

    public static Setting Instance
    {
        get
        {
            if (instance == null)
                (instance = new()).refreshKits();
            return instance;
        }
    }

    /// <summary>The folder whose subfolder HalvernS/Kits contains the `.hvplugin` files.</summary>
    internal static string ProjectFolder { get; set; } = AppContext.BaseDirectory;

    public void refreshKits()
    {
        (kits, pluginAndroid, pluginiOS) = ([], [], []);
        var folder = Path.Combine(ProjectFolder, "HalvernS", "Kits");
        if (!Directory.Exists(folder))
            return;
        foreach (var file in Directory.EnumerateFiles(folder, "*.hvplugin", SearchOption.AllDirectories)
            .Order(StringComparer.Ordinal))
            foreach (var (kit, descriptor) in DicExtension.Read(File.ReadAllText(file)))
                Add(kit, DicExtension.Members(descriptor));
    }

    void Add(string kit, Dictionary<string, JsonElement> descriptor)
    {
        if (descriptor.TryGetValue("Setting", out var setting) && FindSettings(DicExtension.AsText(setting)) is { } settings)
            kits.TryAdd(kit, settings);
        if (descriptor.TryGetValue("Android", out var android))
            foreach (var (key, value) in DicExtension.Members(android))
            {
                if (!pluginAndroid.TryGetValue(key, out var values))
                    pluginAndroid[key] = values = [];
                values.Add(value);
            }
        if (descriptor.TryGetValue("iOS", out var ios))
            foreach (var (key, value) in DicExtension.Members(ios))
                AddForPhone(key, value);
    }

    void AddForPhone(string key, JsonElement value)
    {
        if (key == "UiView")
        {
            var views = GetOrAdd<Dictionary<string, string?>>(key);
            foreach (var (name, view) in DicExtension.Members(value))
                views.Add(name, DicExtension.AsText(view));
            return;
        }
        GetOrAdd<List<object?>>(key).Add(key is "DeepLink" or "Transfer"
            ? DicExtension.Members(value).ToDictionary(m => m.Key, m => DicExtension.AsText(m.Value))
            : DicExtension.AsText(value));
    }

    T GetOrAdd<T>(string key) where T : new()
        => (T)(pluginiOS.TryGetValue(key, out var known) ? known : pluginiOS[key] = new T());

    // Finds the settings of an SDK module by their class name. Accepts only subclasses of `Plugin`, because the name
    // comes from a file and could be that of any class.
    static Plugin? FindSettings(string? className)
        => typeof(Plugin).Assembly.GetType($"{ClassLoader.halvernS_NS}.{className}") is { } type
            && type.IsSubclassOf(typeof(Plugin))
            ? type.GetMethod("getInstance")?.Invoke(null, null) as Plugin : null;
}
