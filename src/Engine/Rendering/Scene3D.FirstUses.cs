using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Uses each shader program once in advance, because its first use can delay a frame.</summary>
sealed partial class Scene3D
{
    static readonly Mesh triangle = MakeTriangle();

    // The shader programs that haven't been used for drawing yet. Null before the first call of `UseNextProgram`.
    Queue<(Shader Shader, ShaderUse Use)>? unused;

    // Small textures into which each shader program draws once in advance. Like the cameras' textures, their size isn't
    // a power of two. Otherwise the software renderer would compile the programs again for the cameras.
    readonly RenderTexture firstPicture = new("First uses", 6, 6), secondPicture = new("First uses", 6, 6);

    static Mesh MakeTriangle()
    {
        var mesh = new Mesh("First uses");
        mesh.Set(new MeshVertex[3], [0, 1, 2], [new(0, 3, false)]);
        return mesh;
    }

    /// <summary>Draws a point with the next shader program, so that its first real use causes no delay. Returns false
    /// after the last program.</summary>
    internal static bool UseNextProgram(Renderer renderer)
    {
        var own = Of(renderer);
        own.unused ??= new(ListPrograms());
        if (!own.unused.TryDequeue(out var next))
            return false;
        Guard.Run(() => own.UseFirst(next.Shader, next.Use));
        return true;
    }

    static IEnumerable<(Shader Shader, ShaderUse Use)> ListPrograms()
    {
        ShaderNeeds[] lights = [0, ShaderNeeds.Shadows, ShaderNeeds.Lamps, ShaderNeeds.Shadows | ShaderNeeds.Lamps];
        foreach (var shader in Shader.All)
            if (shader.IsForPictures)
                yield return (shader, new(0, 0, ImagePass: 1));
            // Skip the shader that draws shadows. The first level needs it at once, so preparing it here would save no
            // time.
            else if (shader != caster)
            {
                foreach (var needs in lights.Concat(lights.Select(light => light | ShaderNeeds.Haze))
                    .Select(needs => (needs | ShaderNeeds.Faceted) & shader.Uses).Distinct())
                {
                    yield return (shader, new(needs, 0));
                    if (shader.IsForFigures && (needs & ShaderNeeds.Haze) == 0)
                        yield return (shader, new(needs | ShaderNeeds.Skinned, 0));
                }
                if (shader.IsForFigures)
                    yield return (shader, new(NeedsOfOutline(isSkinned: true), 0));
                if ((shader.Uses & ShaderNeeds.Outline) != 0)
                    yield return (shader, new(NeedsOfOutline(isSkinned: false), 0));   // weapons, and the marks of lock-on
            }
    }

    void UseFirst(Shader shader, ShaderUse use)
    {
        var material = new Material(shader);
        if (use.ImagePass > 0)
        {
            ImagePass.Copy(firstPicture, secondPicture, material);
            return;
        }
        if (ModelShader.Find(renderer, shader, use) is not { } program)
            return;
        renderer.DrawInto(firstPicture);
        BindFrame(default);
        gl.FrontFace(FrontFaceDirection.CW);
        gl.DepthFunc(DepthFunction.Lequal);
        program.Use();
        program.Set(renderer, material, null);
        SetState(shader);
        GpuMesh.Bind(renderer, triangle);
        DrawFirst();
        gl.DepthMask(true);
    }

    unsafe void DrawFirst() => gl.DrawElements(PrimitiveType.Triangles, 3, DrawElementsType.UnsignedInt, null);
}
