using System.Globalization;
using System.Numerics;

namespace Larkfield.Engine;

public enum BlendMode
{
    /// <summary>Opaque.</summary>
    Solid,
    /// <summary>Transparent. The shader's output colour must be premultiplied by its opacity.</summary>
    Alpha,
    Add,
    Multiply,
}

public enum PropertyKind { Float, Color, Texture }

public readonly record struct ShaderParameter(int Id, PropertyKind Kind, Vector4 Default);

/// <summary>A surface shader in GLSL, described by the first lines of its file. One file can define several shaders
/// that differ in their defines:
/// <code>
///     //! shader Unit
///     //! shader Shade define=SEE_THROUGH blend=Alpha queue=3000 depth=Read
///     //! color _Color 1 1 1 1
///     //! float _RimPower 3
///     //! texture _MainTex
///     //! keyword OUTLINE
/// </code>
///</summary>
public sealed class Shader : EngineObject
{
    static readonly Dictionary<string, Shader> known = new(StringComparer.Ordinal);
    static bool builtInRead;

    /// <summary>Property values for all materials that don't have their own.</summary>
    public static readonly PropertyBlock Globals = new();
    static readonly HashSet<string> globalKeywords = new(StringComparer.Ordinal);
    internal static int GlobalVersion { get; private set; }

    readonly List<ShaderParameter> parameters = [];
    readonly List<string> keywords = [];

    public IReadOnlyList<ShaderParameter> Parameters => parameters;
    public IReadOnlyList<string> Keywords => keywords;
    public BlendMode Blend { get; private set; }
    public bool WritesDepth { get; private set; } = true;
    public bool TestsDepth { get; private set; } = true;
    public bool ShowsBack { get; private set; }

    /// <summary>The drawing order: lower queues are drawn first. Queues up to 2500 are for opaque objects, sorted from
    /// near to far. Higher ones are sorted from far to near.</summary>
    public int Queue { get; private set; } = 2000;

    internal string Source { get; private init; } = "";
    internal string Define { get; private set; } = "";

    /// <summary>The features for which the shader needs separately compiled variants.</summary>
    internal ShaderNeeds Uses { get; private init; }

    /// <summary>Whether this is a shader for whole images, such as a post-processing effect, without a vertex stage of
    /// its own.</summary>
    internal bool IsForPictures => !Source.Contains("#ifdef VERTEX", StringComparison.Ordinal);

    /// <summary>Whether the shader supports models with bones.</summary>
    internal bool IsForFigures => Define.Contains("FIGURE", StringComparison.Ordinal);

    /// <summary>The renderer's compiled programs for this shader.</summary>
    internal object? Gpu;

    /// <summary>Finds a shader by its name; null when there is none.</summary>
    public static Shader? Find(string name)
    {
        lock (known)
        {
            if (!builtInRead)
                ReadBuiltIn();
            return known.GetValueOrDefault(name);
        }
    }

    internal static IReadOnlyList<Shader> All
    {
        get
        {
            lock (known)
            {
                if (!builtInRead)
                    ReadBuiltIn();
                return [.. known.Values];
            }
        }
    }

    static void ReadBuiltIn()
    {
        builtInRead = true;
        var assembly = typeof(Shader).Assembly;
        foreach (var file in assembly.GetManifestResourceNames().Where(n => n.EndsWith(".glsl", StringComparison.Ordinal)))
        {
            using var reader = new StreamReader(assembly.GetManifestResourceStream(file)!);
            if (reader.ReadToEnd() is var text && text.Contains("//! shader", StringComparison.Ordinal))
                Read(file, text);
        }
    }

    /// <summary>Registers the shaders in a file and returns the first one. Replaces shaders with the same
    /// names.</summary>
    public static Shader Read(string file, string source)
    {
        var made = new List<Shader>();
        var line = 0;
        foreach (var text in source.Split('\n'))
        {
            line++;
            if (!text.StartsWith("//!", StringComparison.Ordinal))
                continue;
            var words = text[3..].Split(' ', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
            try
            {
                if (words[0] == "shader")
                    made.Add(new Shader { Name = words[1], Source = source, Uses = UsesOf(source) }.WithSettings(words.AsSpan(2)));
                else
                    made.ForEach(s => s.Declare(words));
            }
            catch (Exception e) when (e is FormatException or IndexOutOfRangeException or ArgumentException)
            {
                throw new InvalidDataException($"{file}({line}): {text.Trim()}: {e.Message}", e);
            }
        }
        if (made.Count == 0)
            throw new InvalidDataException($"{file} names no shader: a line should read //! shader Name");
        lock (known)
            foreach (var shader in made)
                known[shader.Name] = shader;
        return made[0];
    }

    static ShaderNeeds UsesOf(string source)
    {
        return ShaderNeeds.Skinned | If("SURFACE", ShaderNeeds.Faceted) | If("OUTLINE", ShaderNeeds.Outline) | If("RIM",
            ShaderNeeds.Rim)
            | If("sunLightAt", ShaderNeeds.Shadows) | If("lampLight", ShaderNeeds.Lamps)
            | If("throughFog", ShaderNeeds.Haze);

        ShaderNeeds If(string word, ShaderNeeds need) => source.Contains(word, StringComparison.Ordinal) ? need : 0;
    }

    Shader WithSettings(ReadOnlySpan<string> settings)
    {
        foreach (var setting in settings)
        {
            var (name, value) = setting.Split('=') is [var n, var v]
                ? (n, v) : throw new FormatException("a setting reads name=value");
            switch (name)
            {
                case "define": Define = value; break;
                case "blend": Blend = Enum.Parse<BlendMode>(value); break;
                case "queue": Queue = int.Parse(value, CultureInfo.InvariantCulture); break;
                case "depth":
                    (TestsDepth, WritesDepth) = value switch
                    {
                        "Read" => (true, false),
                        "None" => (false, false),
                        _ => throw new FormatException("depth is Read or None")
                    };
                    break;
                case "back": ShowsBack = bool.Parse(value); break;
                default: throw new FormatException($"there is no setting {name}: there are define, blend, queue, depth and back");
            }
        }
        return this;
    }

    void Declare(string[] words)
    {
        switch (words[0])
        {
            case "keyword": keywords.AddRange(words.AsSpan(1)); break;
            case "float":
                parameters.Add(new(ShaderProperty.Id(words[1]), PropertyKind.Float,
                    new(words.Length > 2 ? Number(words[2]) : 0))); break;
            case "texture": parameters.Add(new(ShaderProperty.Id(words[1]), PropertyKind.Texture, default)); break;
            case "color":
                parameters.Add(new(ShaderProperty.Id(words[1]), PropertyKind.Color, words.Length > 2
                    ? new(Number(words[2]), Number(words[3]), Number(words[4]), Number(words[5])) : Vector4.One)); break;
            default: throw new FormatException("a line begins with shader, color, float, texture or keyword");
        }
    }

    static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);

    public bool Has(int property)
    {
        foreach (var parameter in parameters)
            if (parameter.Id == property)
                return true;
        return false;
    }

    internal Vector4 DefaultOf(int property)
    {
        foreach (var parameter in parameters)
            if (parameter.Id == property)
                return parameter.Default;
        return default;
    }

    public static void SetGlobalKeyword(string keyword, bool on)
    {
        if (on ? globalKeywords.Add(keyword) : globalKeywords.Remove(keyword))
            GlobalVersion++;
    }

    public static bool IsGlobalKeywordOn(string keyword) => globalKeywords.Contains(keyword);

    /// <summary>Returns a bit mask of the shader's keywords that are on, either globally or in `own`, the keywords of
    /// one material.</summary>
    internal int MaskOf(HashSet<string>? own)
    {
        var mask = 0;
        for (var i = 0; i < keywords.Count; i++)
            if (globalKeywords.Contains(keywords[i]) || own != null && own.Contains(keywords[i]))
                mask |= 1 << i;
        return mask;
    }
}
