using System.Text;

namespace Larkfield.Engine;

/// <summary>A file of a bundle, as its loader gets it. `Source` finds the assets that it names.</summary>
public readonly record struct AssetFile(ILayoutSource Source, string Path, ReadOnlyMemory<byte> Bytes)
{
    /// <summary>The file's name without folders and extension, by which assets are loaded.</summary>
    public string Name => System.IO.Path.GetFileNameWithoutExtension(Path);

    /// <summary>Finds an asset that this file needs, such as the texture of an atlas. Throws when there is
    /// none.</summary>
    public T Find<T>(string name) where T : class
        => (T?)Source.FindAsset(typeof(T), name)
            ?? throw new InvalidDataException($"There is no {typeof(T).Name} {name} beside it");

    public string Text => Encoding.UTF8.GetString(Bytes.Span).TrimStart('\uFEFF');
}

/// <summary>How files become assets of one type. `AnyThread` says whether `Load` may run on other threads than the main
/// one; `Extensions` are those of the files.</summary>
public sealed record AssetKind(string Name, Type Type, bool AnyThread, Func<AssetFile, object> Load, params string[] Extensions)
{
    /// <summary>All kinds. To add one, add a line.</summary>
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

    // For assets that nobody changes: tests share them.
    static Func<AssetFile, object> Lasting(Func<AssetFile, object> load) => f => SharedFiles.Decode(f.Bytes, () => load(f));

    public static AssetKind? Find(string name) => All.FirstOrDefault(k => k.Name == name);

    /// <summary>Finds the kind of a file by its extension, and that of an XML file by its root element. Null when there
    /// is none.</summary>
    public static AssetKind? Of(string path, ReadOnlyMemory<byte> content)
    {
        var extension = System.IO.Path.GetExtension(path).ToLowerInvariant();
        if (extension != ".xml")
            return All.FirstOrDefault(k => k.Extensions.Contains(extension));
        return Find(new LayoutFile(path, new AssetFile(null!, path, content).Text).Root.Name.LocalName.ToLowerInvariant());
    }
}
