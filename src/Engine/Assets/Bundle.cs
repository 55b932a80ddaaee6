namespace Larkfield.Engine;

/// <summary>An opened bundle. It has its file in memory, so the file may be replaced meanwhile. Assets are built when
/// they are first loaded, and then cached. What its layouts name is searched in the bundle itself, in its dependencies
/// and in the built-in bundle.</summary>
public sealed class Bundle : ILayoutSource
{
    readonly List<Asset> assets = [];
    readonly Dictionary<string, List<Asset>> byName = new(StringComparer.Ordinal);
    readonly HashSet<(Type, string)> missing = [];
    readonly Func<Type, string, object?> elsewhere;

    /// <summary>`elsewhere` finds assets that layouts name and the bundle itself lacks.</summary>
    public Bundle(string name, IEnumerable<BundledFile> files, Func<Type, string, object?> elsewhere, bool isStrict = false)
    {
        Name = name;
        IsStrict = isStrict;
        this.elsewhere = elsewhere;
        foreach (var entry in files)
        {
            if (AssetKind.Find(entry.Kind) is not { } kind)
                throw new BundleException(
                    $"Bundle {name} has {entry.Path} of the kind {entry.Kind}, which this version doesn't know: update the game, or build the content again");
            var asset = new Asset(new(this, entry.Path, entry.Content), kind);
            assets.Add(asset);
            if (!byName.TryGetValue(asset.File.Name, out var same))
                byName[asset.File.Name] = same = [];
            same.Add(asset);
        }
    }

    public string Name { get; }

    /// <summary>Whether a missing or damaged asset throws instead of being null. True while content is built.</summary>
    public bool IsStrict { get; }

    /// <summary>The full paths of all assets, in the order in which they are stored.</summary>
    public IEnumerable<string> Paths => assets.Select(a => a.File.Path);

    /// <summary>Loads an asset by its file's name without folders and extension. For a component type, returns that
    /// component of the layout's root. Null when there is none or it can't be built; the latter is logged
    /// once.</summary>
    public object? Load(Type type, string name)
    {
        if (Find(type, name) is not { } asset)
            return null;
        try
        {
            return asset.Get(type);
        }
        catch (Exception e) when (!IsStrict)
        {
            if (missing.Add((type, name)))
                Log.Exception(e);
            return null;
        }
    }

    /// <summary>Records that an asset of this name is missing. True the first time, so that code which asks for it in
    /// every frame can log it once.</summary>
    public bool NoteMissing(string name) => missing.Add((typeof(void), name));

    public T? Load<T>(string name) where T : class => (T?)Load(typeof(T), name);

    internal Asset? Find(Type type, string name)
    {
        if (!byName.TryGetValue(name, out var same))
            return null;
        foreach (var asset in same)
            if (asset.CanBe(type))
                return asset;
        return null;
    }

    SceneObject? ILayoutSource.FindTemplate(string name) => (SceneObject?)FindNear(typeof(SceneObject), name);

    object? ILayoutSource.FindAsset(Type type, string name)
    {
        // The engine has shaders of its own.
        var found = FindNear(type, name) ?? (type == typeof(Shader) ? Shader.Find(name) : null);
        if (found == null && !IsStrict && missing.Add((type, name)))
            Log.Error($"There is no {type.Name} {name} for bundle {Name}");
        return found;
    }

    object? FindNear(Type type, string name) => Find(type, name) is { } own ? own.Get(type) : elsewhere(type, name);

    /// <summary>Replaces the cached assets by weak references. The returned actions restore those that have survived a
    /// garbage collection; the others are built again when they are next loaded.</summary>
    internal IEnumerable<Action> Weaken() => assets.Select(a => a.Weaken()).OfType<Action>();

    /// <summary>Builds one of its scenes and returns the root objects. Null when it has none of this name.</summary>
    public List<SceneObject>? BuildScene(string name)
        => Load<LayoutFile>(name) is { } file ? LayoutBuilder.BuildScene(file, this) : null;

    public override string ToString() => Name;
}

/// <summary>A file of a bundle and, once it was loaded, the asset built from it.</summary>
sealed class Asset(AssetFile file, AssetKind kind)
{
    object? asset;
    bool isBeingLoaded;

    public AssetFile File => file;
    public bool AnyThread => kind.AnyThread;

    public bool CanBe(Type type) => type.IsAssignableFrom(kind.Type)
        || kind.Type == typeof(SceneObject) && typeof(Component).IsAssignableFrom(type)
        || kind.Type == typeof(object) && (!typeof(EngineObject).IsAssignableFrom(type)
            || Copying.Copier.IsLayoutData(type)) && type != typeof(LayoutFile);

    /// <summary>Builds the asset at the first call. Null when it is of another type.</summary>
    public object? Get(Type type)
    {
        var loaded = LoadOnce();
        return type.IsInstanceOfType(loaded) ? loaded : loaded is SceneObject o ? o.GetComponent(type) : null;
    }

    object LoadOnce()
    {
        lock (this)
        {
            if (asset != null)
                return asset;
            if (isBeingLoaded)
                throw new LayoutException(file.Path, 1,
                    $"{file.Name} is needed to build itself. Take it out of the layouts that it uses or names.");
            isBeingLoaded = true;
            try
            {
                return asset = kind.Load(file);
            }
            catch (InvalidDataException e)
            {
                throw new BundleException($"{file.Path} can't be loaded: {e.Message}", e);
            }
            finally
            {
                isBeingLoaded = false;
            }
        }
    }

    public Action? Weaken()
    {
        lock (this)
        {
            if (asset == null)
                return null;
            (asset as Texture).OrNull()?.ForgetPixels();   // many pages of an atlas belong to screens that aren't open
            var weak = new WeakReference(asset);
            asset = null;
            return () => asset ??= weak.Target;
        }
    }
}
