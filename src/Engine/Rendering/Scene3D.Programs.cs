using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Optional features of a shader. Each combination is compiled separately, so that models don't pay for
/// features that they don't use.</summary>
[Flags]
enum ShaderNeeds
{
    None = 0, Skinned = 1, Faceted = 2, Outline = 4, Shadows = 8, Lamps = 16, Rim = 32, Haze = 64,
}

/// <summary>Identifies a variant of a shader. `ImagePass` is 0 for models, and the pass number plus 1 for full-screen
/// image passes.</summary>
readonly record struct ShaderUse(ShaderNeeds Needs, int Keywords, int ImagePass = 0);

/// <summary>The compiled variants of a shader. Each is compiled on first use.</summary>
sealed class ModelShader(Renderer owner, Shader shader)
{
    static readonly string forModels = ShaderProgram.ReadFile("scene.glsl"), forImages = ShaderProgram.ReadFile("image.glsl");

    // The programs by variant. Null for variants that failed to compile.
    internal readonly Dictionary<ShaderUse, ModelProgram?> programs = [];

    public Renderer Owner => owner;

    /// <summary>Returns the program for a variant of a shader, or null if it doesn't compile. The error is logged
    /// once.</summary>
    public static ModelProgram? Find(Renderer renderer, Shader shader, ShaderUse use)
    {
        if (shader.Gpu is not ModelShader own || own.Owner != renderer)
            shader.Gpu = own = new(renderer, shader);
        use = use with { Needs = use.Needs & shader.Uses };
        return own.programs.TryGetValue(use, out var program) ? program : own.programs[use] = own.TryCompile(use);
    }

    ModelProgram? TryCompile(ShaderUse use)
    {
        ModelProgram? program = null;
        Guard.Run(() => program = Compile(use));
        return program;
    }

    ModelProgram Compile(ShaderUse use)
    {
        var head = owner.IsSoftware ? "#define IN_SOFTWARE\n" : "";
        foreach (var need in Enum.GetValues<ShaderNeeds>())
            if ((use.Needs & need) != 0)
                head += $"#define {need.ToString().ToUpperInvariant()}\n";
        foreach (var name in shader.Define.Split(',', StringSplitOptions.RemoveEmptyEntries))
            head += $"#define {name}\n";
        for (var i = 0; i < shader.Keywords.Count; i++)
            if ((use.Keywords & 1 << i) != 0)
                head += $"#define {shader.Keywords[i]}\n";
        if (use.ImagePass > 0)
            return new(owner.GL, shader, $"{head}#define PASS {use.ImagePass - 1}\n{forImages}");
        return new(owner.GL, shader, head + forModels);
    }
}

/// <summary>A compiled variant of a shader with the locations of its uniforms.</summary>
sealed class ModelProgram
{
    /// <summary>The texture units. Material textures use the units from `FirstFreeUnit` on.</summary>
    public const int ShadowUnit = 0, BoneUnit = 1, FirstFreeUnit = 2;

    readonly GL gl;
    readonly ShaderProgram program;
    readonly (ShaderParameter Parameter, int Location, int Unit, int IsDrawn)[] parameters;

    public readonly int ToWorld, FirstRow, LampCount, Lamps, LampColors, SunToClip, WorldToPicture, Source, Pixel, Taps;

    public ModelProgram(GL gl, Shader shader, string head)
    {
        this.gl = gl;
        program = new(gl, shader.Name, head, shader.Source);
        program.Use();
        var frame = gl.GetUniformBlockIndex(program.Id, "Frame");
        if (frame != uint.MaxValue)   // `uint.MaxValue` means that this shader doesn't use the uniform block "Frame".
            gl.UniformBlockBinding(program.Id, frame, 0);
        ToWorld = Find("toWorld");
        FirstRow = Find("firstRow");
        LampCount = Find("lampCount");
        Lamps = Find("lamps");
        LampColors = Find("lampColors");
        SunToClip = Find("sunToClip");
        WorldToPicture = Find("worldToPicture");
        (Source, Pixel, Taps) = (Find("_MainTex"), Find("pixel"), Find("taps"));
        gl.Uniform1(Find("shadows"), ShadowUnit);
        gl.Uniform1(Find("boneRows"), BoneUnit);
        parameters = [.. FindParameters(shader)];
    }

    // Returns those of the shader's parameters that its compiled program uses, and assigns a texture unit to each
    // texture.
    IEnumerable<(ShaderParameter Parameter, int Location, int Unit, int IsDrawn)> FindParameters(Shader shader)
    {
        var unit = FirstFreeUnit;
        foreach (var parameter in shader.Parameters)
        {
            var name = ShaderProperty.Name(parameter.Id);
            var location = Find(name);
            if (location < 0)
                continue;
            if (parameter.Kind != PropertyKind.Texture)
            {
                yield return (parameter, location, 0, -1);
                continue;
            }
            gl.Uniform1(location, unit);
            yield return (parameter, location, unit++, Find(name + "_IsDrawn"));
        }
    }

    // Returns the location of a uniform. It is -1 if the program doesn't use the uniform; setting it then has no
    // effect.
    int Find(string uniform) => gl.GetUniformLocation(program.Id, uniform);

    public void Use() => program.Use();

    /// <summary>Sets all parameters. Each value comes from `block` if it is set there, otherwise from the material, the
    /// global values or the shader's defaults, in this order.</summary>
    public void Set(Renderer renderer, Material material, PropertyBlock? block)
    {
        foreach (var (parameter, location, unit, isDrawn) in parameters)
        {
            if (parameter.Kind == PropertyKind.Texture)
            {
                var texture = (block?.GetTexture(parameter.Id)).OrNull() ?? material.GetTexture(parameter.Id).OrNull()
                    ?? renderer.White;
                gl.ActiveTexture(TextureUnit.Texture0 + unit);
                renderer.Bind(texture);
                gl.Uniform1(isDrawn, texture is RenderTexture ? 1 : 0);
                continue;
            }
            if (block == null || !block.TryGet(parameter.Id, out var value))
                value = material.GetColor(parameter.Id);
            if (parameter.Kind == PropertyKind.Float)
                gl.Uniform1(location, value.X);
            else
                gl.Uniform4(location, ref value);
        }
    }
}
