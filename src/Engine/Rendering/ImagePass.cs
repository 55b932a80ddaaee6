using System.Numerics;
using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Copies render textures, optionally with a material that changes them. Does nothing without a
/// window.</summary>
public static class ImagePass
{
    static readonly Material plain = new(Shader.Find("Copy")!);
    static uint noArrays;
    static Renderer? owner;

    /// <summary>Copies a texture, scaled to the target's size. `pass` selects a pass of the material's
    /// shader.</summary>
    public static void Copy(RenderTexture source, RenderTexture target, Material? material = null, int pass = 0)
        => Draw(source, target, material, pass, []);

    /// <summary>Copies a texture with a shader that can average four pixels around each one, for example to blur the
    /// image. `offsets` are the positions of these pixels relative to the copied one.</summary>
    public static void CopyTaps(RenderTexture source, RenderTexture target, Material material,
        params ReadOnlySpan<Vector2> offsets)
        => Draw(source, target, material, 0, offsets);

    static unsafe void Draw(RenderTexture source, RenderTexture target, Material? material, int pass,
        ReadOnlySpan<Vector2> offsets)
    {
        if (Renderer.Current is not { } renderer)
            return;
        var gl = renderer.GL;
        if (owner != renderer)
            (owner, noArrays) = (renderer, gl.GenVertexArray());
        var used = material.Alive() ? material : plain;
        if (ModelShader.Find(renderer, used.Shader, new(ShaderNeeds.None, used.KeywordMask, pass + 1)) is not { } program)
        {
            if (used != plain)
                Copy(source, target);   // the shader failed, so copy the image unchanged
            return;
        }
        renderer.DrawInto(target, needsDepth: false);
        gl.Disable(EnableCap.Blend);
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        program.Use();
        program.Set(renderer, used, null);
        gl.ActiveTexture(TextureUnit.Texture0);
        renderer.Bind(source);
        gl.Uniform1(program.Source, 0);
        gl.Uniform2(program.Pixel, 1f / source.Width, 1f / source.Height);
        if (offsets.Length > 0)
            fixed (Vector2* taps = offsets)
                gl.Uniform2(program.Taps, (uint)Math.Min(4, offsets.Length), (float*)taps);
        gl.BindVertexArray(noArrays);
        gl.DrawArrays(PrimitiveType.TriangleStrip, 0, 4);   // Mesa's fast copy takes rectangles only
    }
}

/// <summary>A component that processes its camera's image after drawing. Several effects run in the order of their
/// components.</summary>
public abstract class ImageEffect : Component
{
    /// <summary>Draws the processed image into `target`, which is never the same texture as `source`.</summary>
    public abstract void Render(RenderTexture source, RenderTexture target);

    /// <summary>Whether the effect would change the image. If no effect does, the camera draws directly into its
    /// target.</summary>
    internal virtual bool HasWork => true;

    // Returns a camera's next enabled effect, or null if there is none. `from` is the component index at which to
    // start; it is set to the index after the effect.
    static ImageEffect? Next(Camera camera, ref int from)
    {
        var components = camera.Object.ComponentList;
        while (from < components.Count)
            if (components[from++] is ImageEffect { IsActiveAndEnabled: true, HasWork: true } effect)
                return effect;
        return null;
    }

    internal static bool AreOn(Camera camera)
    {
        var from = 0;
        return Next(camera, ref from).Alive();
    }

    internal static void RunAll(Camera camera, RenderTexture drawn, RenderTexture target)
    {
        var (from, source) = (0, drawn);
        var effect = Next(camera, ref from);
        while (effect.Alive())
        {
            var next = Next(camera, ref from);
            var into = next.Alive() ? RenderTexture.Temporary(drawn.Width, drawn.Height) : target;
            try
            {
                effect.Render(source, into);
            }
            catch (Exception e)
            {
                Log.Exception(e);
                ImagePass.Copy(source, into);
            }
            RenderTexture.GiveBack(source);
            (source, effect) = (into, next);
        }
    }
}

/// <summary>Reduces the colour saturation of its camera's image.</summary>
public sealed class ColorCorrection : ImageEffect
{
    static readonly int saturationId = ShaderProperty.Id("_Saturation");
    readonly Material material = new(Shader.Find("Saturation")!);

    /// <summary>From 0 for greyscale to 1 for full colour.</summary>
    public float saturation = 1;

    internal override bool HasWork => saturation != 1;

    public override void Render(RenderTexture source, RenderTexture target)
    {
        material.SetFloat(saturationId, saturation);
        ImagePass.Copy(source, target, material);
    }
}
