using System.Text;

namespace Larkfield.Engine;

/// <summary>A file of a bundle, as passed to its loader. `Source` finds the assets that the file refers to.</summary>
public readonly record struct AssetFile(ILayoutSource Source, string Path, ReadOnlyMemory<byte> Bytes)
{
    /// <summary>The file name without folders and extension. Assets are loaded by this name.</summary>
    public string Name => System.IO.Path.GetFileNameWithoutExtension(Path);

    /// <summary>Finds an asset that this file needs, such as the texture of an atlas. Throws if it doesn't
    /// exist.</summary>
    public T Find<T>(string name) where T : class
        => (T?)Source.FindAsset(typeof(T), name)
            ?? throw new InvalidDataException($"There is no {typeof(T).Name} {name} beside it");

    public string Text => Encoding.UTF8.GetString(Bytes.Span).TrimStart('\uFEFF');
}

/// <summary>Defines how files are loaded as assets of one type. `AnyThread`: whether `Load` may run outside the main
/// thread. `Extensions`: the matching file extensions.</summary>
public sealed record AssetKind(string Name, Type Type, bool AnyThread, Func<AssetFile, object> Load, params string[] Extensions)
{
    /// <summary>All kinds of assets. Add new ones here.</summary>
    public static readonly IReadOnlyList<AssetKind> All =
    [
        new("layout", typeof(SceneObject), false, f => LayoutBuilder.Build(new(f.Path, f.Text), f.Source), ".xml"),
        new("scene", typeof(LayoutFile), false, f => new LayoutFile(f.Path, f.Text), ".xml"),
        new("data", typeof(object), false, f => LayoutBuilder.BuildData(new(f.Path, f.Text), f.Source), ".xml"),
        new("mesh", typeof(Mesh), true, Lasting(f => MeshFile.Read(f.Name, f.Bytes)), ".mesh"),
        new("clip", typeof(AnimationClip), true, Lasting(f => ClipFile.Read(f.Name, f.Bytes)), ".clip"),
        new("shader", typeof(Shader), true, Lasting(f => Shader.Read(f.Path, f.Text)), ".glsl"),
        new("texture", typeof(Texture), true, Lasting(Pictures.Load), ".png", ".jpg", ".webp"),
        new("atlas", typeof(Atlas), true, f => Atlas.Read(f.Name, f.Find<Texture>, f.Text), ".atlas"),
        new("font", typeof(Font), true, f => new Font(f.Name, FontFile.Read(f.Name, f.Bytes)), ".font"),
        new("sound", typeof(SoundClip), true, f => new SoundClip(f.Name, f.Bytes), ".ogg", ".wav"),
        new("mixer", typeof(AudioMixer), true, f => AudioMixer.Read(f.Name, f.Text), ".mixer"),
        new("navigation", typeof(NavMesh), true, f => NavMesh.Load(f.Name, f.Bytes), ".nav"),
        new("text", typeof(TextAsset), true, f => new TextAsset(f.Name, f.Bytes), ".txt", ".lua", ".json", ".csv", ".bytes"),
    ];

    // Makes all tests share an asset. Only for assets that never change.
    static Func<AssetFile, object> Lasting(Func<AssetFile, object> load) => f => SharedFiles.Decode(f.Bytes, () => load(f));

    public static AssetKind? Find(string name) => All.FirstOrDefault(k => k.Name == name);

    /// <summary>Finds the asset kind of a file by its extension, or for XML by the root element. Null if there is
    /// none.</summary>
    public static AssetKind? Of(string path, ReadOnlyMemory<byte> content)
    {
        var extension = System.IO.Path.GetExtension(path).ToLowerInvariant();
        if (extension != ".xml")
            return All.FirstOrDefault(k => k.Extensions.Contains(extension));
        return Find(new LayoutFile(path, new AssetFile(null!, path, content).Text).Root.Name.LocalName.ToLowerInvariant());
    }
}
