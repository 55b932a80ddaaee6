namespace Larkfield.Engine;

/// <summary>An opened bundle. It holds its file in memory, so the file may be replaced meanwhile. Assets are made when
/// they are first asked for and then kept. What one of its layouts names is looked for here, in the dependencies and in
/// the built-in bundle.</summary>
public sealed class Bundle : ILayoutSource
{
    readonly List<Asset> assets = [];
    readonly Dictionary<string, List<Asset>> byName = new(StringComparer.Ordinal);
    readonly HashSet<(Type, string)> missing = [];
    readonly Func<Type, string, object?> elsewhere;

    /// <summary>`elsewhere` finds what layouts name and the bundle itself lacks.</summary>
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

    /// <summary>A name that leads nowhere is an error in place of an absent asset: when content is built.</summary>
    public bool IsStrict { get; }

    /// <summary>The full paths of all assets in stored order.</summary>
    public IEnumerable<string> Paths => assets.Select(a => a.File.Path);

    /// <summary>An asset by its file's bare name. A component class gives the component on the top of that layout. Null
    /// when there is none; one that can't be made is logged, once.</summary>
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

    /// <summary>True the first time that somebody reports this name: what is asked for in every frame must not flood
    /// the log.</summary>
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
        // The engine has some of its own.
        var found = FindNear(type, name) ?? (type == typeof(Shader) ? Shader.Find(name) : null);
        if (found == null && !IsStrict && missing.Add((type, name)))
            Log.Error($"There is no {type.Name} {name} for bundle {Name}");
        return found;
    }

    object? FindNear(Type type, string name) => Find(type, name) is { } own ? own.Get(type) : elsewhere(type, name);

    /// <summary>Lets go of assets that nothing uses any more; they are made again when they are next asked for.</summary>
    internal IEnumerable<Action> Loosen() => assets.Select(a => a.Loosen()).OfType<Action>();

    /// <summary>The top objects of one of its scenes; null when it has none of this name.</summary>
    public List<SceneObject>? BuildScene(string name)
        => Load<LayoutFile>(name) is { } file ? LayoutBuilder.BuildScene(file, this) : null;

    public override string ToString() => Name;
}

/// <summary>A file of a bundle and, once it was asked for, what it became.</summary>
sealed class Asset(AssetFile file, AssetKind kind)
{
    object? made;
    bool isBeingMade;

    public AssetFile File => file;
    public bool AnyThread => kind.AnyThread;

    public bool CanBe(Type type) => type.IsAssignableFrom(kind.Type)
        || kind.Type == typeof(SceneObject) && typeof(Component).IsAssignableFrom(type)
        || kind.Type == typeof(object) && (!typeof(EngineObject).IsAssignableFrom(type)
            || Copying.Copier.IsLayoutData(type)) && type != typeof(LayoutFile);

    /// <summary>Null when the asset has another class than asked for.</summary>
    public object? Get(Type type)
    {
        var asset = Make();
        return type.IsInstanceOfType(asset) ? asset : asset is SceneObject o ? o.GetComponent(type) : null;
    }

    object Make()
    {
        lock (this)
        {
            if (made != null)
                return made;
            if (isBeingMade)
                throw new LayoutException(file.Path, 1,
                    $"{file.Name} is needed to build itself. Take it out of the layouts that it uses or names.");
            isBeingMade = true;
            try
            {
                return made = kind.Load(file);
            }
            catch (InvalidDataException e)
            {
                throw new BundleException($"{file.Path} can't be loaded: {e.Message}", e);
            }
            finally
            {
                isBeingMade = false;
            }
        }
    }

    public Action? Loosen()
    {
        lock (this)
        {
            if (made == null)
                return null;
            (made as Texture).OrNull()?.ForgetPixels();   // many pages of an atlas belong to screens that aren't open
            var weak = new WeakReference(made);
            made = null;
            return () => made ??= weak.Target;
        }
    }
}
