using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Uses programs for the first time before a fight needs them. A driver translates a program when something is
/// first drawn with it, and in software that can hold up the frame for a tenth of a second.</summary>
sealed partial class Scene3D
{
    static readonly Mesh triangle = MakeTriangle();

    // The programs that are yet to be used here. Null before the first call.
    Queue<(Shader Shader, ShaderUse Use)>? unused;

    // The pictures that the first uses draw into. They have the format of cameras' pictures, and like them a size that
    // is no power of two, or the software that stands in for a graphics card would translate the programs anew.
    readonly RenderTexture firstPicture = new("First uses", 6, 6), secondPicture = new("First uses", 6, 6);

    static Mesh MakeTriangle()
    {
        var mesh = new Mesh("First uses");
        mesh.Set(new MeshVertex[3], [0, 1, 2], [new(0, 3, false)]);
        return mesh;
    }

    /// <summary>Draws a point with one more program. False when all were used.</summary>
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
            else if (shader != caster)   // the first level needs it at once
                foreach (var needs in lights.Select(light => (light | ShaderNeeds.Faceted) & shader.Uses).Distinct())
                {
                    yield return (shader, new(needs, 0));
                    if (shader.IsForFigures)
                        yield return (shader, new(needs | ShaderNeeds.Skinned, 0));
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
