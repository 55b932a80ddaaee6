namespace Larkfield.Engine;

/// <summary>An opened bundle. Its file may be replaced while it is open. Assets are built on first use and then cached.
/// Assets that its layouts refer to are searched in this bundle, in its dependencies and in the built-in
/// bundle.</summary>
public sealed class Bundle : ILayoutSource
{
    readonly List<Asset> assets = [];
    readonly Dictionary<string, List<Asset>> byName = new(StringComparer.Ordinal);
    readonly HashSet<(Type, string)> missing = [];
    readonly Func<Type, string, object?> elsewhere;

    /// <summary>`elsewhere` finds referenced assets that aren't in this bundle.</summary>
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

    /// <summary>Whether a missing or damaged asset causes an exception instead of null. True while content is being
    /// built.</summary>
    public bool IsStrict { get; }

    /// <summary>The full paths of all assets, in the order in which they are stored.</summary>
    public IEnumerable<string> Paths => assets.Select(a => a.File.Path);

    /// <summary>Loads an asset by its file name without folders and extension. If `type` is a component, returns that
    /// component of the layout's root. Returns null if the asset is missing or can't be built. Build errors are logged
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

    /// <summary>Records that an asset is missing. Returns true only the first time, so that code that requests it in
    /// every frame logs it once.</summary>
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
        // Some shaders belong to the engine and aren't in any bundle.
        var found = FindNear(type, name) ?? (type == typeof(Shader) ? Shader.Find(name) : null);
        if (found == null && !IsStrict && missing.Add((type, name)))
            Log.Error($"There is no {type.Name} {name} for bundle {Name}");
        return found;
    }

    object? FindNear(Type type, string name) => Find(type, name) is { } own ? own.Get(type) : elsewhere(type, name);

    /// <summary>Lets the garbage collector free all cached assets that nothing else uses. Afterwards, call the returned
    /// actions, which put the remaining assets back into the cache.</summary>
    internal IEnumerable<Action> Weaken() => assets.Select(a => a.Weaken()).OfType<Action>();

    /// <summary>Builds a scene of this bundle and returns its root objects. Null if there is no scene with this
    /// name.</summary>
    public List<SceneObject>? BuildScene(string name)
        => Load<LayoutFile>(name) is { } file ? LayoutBuilder.BuildScene(file, this) : null;

    public override string ToString() => Name;
}

/// <summary>A file of a bundle, with the asset built from it after the first use.</summary>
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

    /// <summary>Returns the asset, or null if it isn't of this type. Loads it on the first call.</summary>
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
            // Free the texture's pixels in main memory even if the texture stays loaded. They are decoded again when
            // they are needed.
            (asset as Texture).OrNull()?.ForgetPixels();
            var weak = new WeakReference(asset);
            asset = null;
            return () => asset ??= weak.Target;
        }
    }
}
