using System.Numerics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Uploads the data that all models share while a camera draws: view, light, fog and bones. Also draws the
/// sky.</summary>
sealed partial class Scene3D
{
    [StructLayout(LayoutKind.Sequential)]
    struct FrameData
    {
        public Matrix4x4 WorldToClip, WorldToShadow;
        public Vector4 Eye, SunDirection, SunColor, SkyLight, GroundLight, FogColor, Fog, ShadowColor, FigureLight, ToFigureLight;
    }

    // This bit is always set in the number of uploaded rows with bone matrices. For some other numbers, the software
    // renderer recompiles its programs, which takes half a second.
    const int SizeBit = 16;

    uint frameBuffer, boneBuffer, boneTexture;
    Vector4[] boneRows = new Vector4[1024];
    int rowCount, uploadedRows, rowFrame = -1;

    void PrepareFrame()
    {
        frameBuffer = gl.GenBuffer();
        gl.BindBuffer(BufferTargetARB.UniformBuffer, frameBuffer);
    }

    void FillFrame(Camera camera)
    {
        var (sky, sun) = (Atmosphere.Current, DirectionalLight.Current);
        var range = (Atmosphere.FogIsOn || sky.isMist) && !camera.Orthographic ? sky.fogEnd - sky.fogStart : 0;
        var data = new FrameData
        {
            WorldToClip = camera.WorldToClip,
            WorldToShadow = worldToShadow,
            Eye = new(camera.Transform.Position, (float)(Clock.GameTime % 3600)),
            SunDirection = sun.Alive() ? new(-sun.Transform.Forward, hasShadows ? sun.shadowStrength : 0) : new(0, 1, 0, 0),
            SunColor = sun.Alive() ? sun.color * sun.intensity : Vector4.Zero,
            SkyLight = sky.skyLight,
            GroundLight = sky.groundLight,
            FogColor = sky.horizon,
            Fog = new(sky.fogStart, range > 0 ? 1 / range : 0, range > 0 ? 1 : 0, sunMap.Pixel * 1.5f),
            ShadowColor = sun.Alive() ? sun.shadowColor : default,
            FigureLight = sky.figureLight,
            ToFigureLight = new(Vector3.Normalize(camera.Transform.DirectionToWorld(new(-0.55f, 0.5f, -1))), 0),
        };
        var m = camera.WorldToClip;
        toDepth = new(m.M14, m.M24, m.M34, m.M44);
        hazeStart = range > 0 ? sky.fogStart : float.PositiveInfinity;
        BindFrame(data);
        UploadBones();
    }

    // The factors by which a place's x, y, z and 1 add up to its distance in front of the camera, and the distance at which
    // the fog begins.
    Vector4 toDepth;
    float hazeStart;

    // Whether a part of the box lies in the fog. Most models are nearer, and needn't compute it for each pixel.
    bool IsInHaze(in Bounds box)
    {
        var farthest = Vector4.Dot(toDepth, new(box.Center, 1)) + Vector3.Dot(Vector3.Abs(toDepth.AsVector3()), box.Size * 0.5f);
        return farthest > hazeStart;
    }

    // Uploads the values that all shaders need, such as the camera's matrix and the fog, and binds them together with
    // the shadow map.
    void BindFrame(FrameData data)
    {
        gl.BindBuffer(BufferTargetARB.UniformBuffer, frameBuffer);
        gl.BufferData(BufferTargetARB.UniformBuffer, new ReadOnlySpan<FrameData>(ref data), BufferUsageARB.StreamDraw);
        gl.BindBufferBase(BufferTargetARB.UniformBuffer, 0, frameBuffer);
        gl.ActiveTexture(TextureUnit.Texture0 + ModelProgram.ShadowUnit);
        gl.BindTexture(TextureTarget.Texture2D, sunMap.Texture);
    }

    void PrepareBones()
    {
        boneBuffer = gl.GenBuffer();
        boneTexture = gl.GenTexture();
        gl.ActiveTexture(TextureUnit.Texture0 + ModelProgram.BoneUnit);
        gl.BindTexture(TextureTarget.TextureBuffer, boneTexture);
        // All shaders are run once in advance, and some of them need this buffer even if no character is on the screen.
        UploadBones(100);
    }

    // Returns the index in `boneRows` at which the renderer's bones begin, with three rows for each bone. Calculates
    // them on the first call in a frame, for all cameras and shadows.
    int RowsOf(SkinnedMeshRenderer r)
    {
        if (rowFrame != Clock.Frame)
            (rowFrame, rowCount, uploadedRows) = (Clock.Frame, 0, 0);
        if (r.rowFrame == rowFrame)
            return r.firstRow;
        var count = r.Mesh!.BindPoses.Length * 3;
        if (rowCount + count + SizeBit > boneRows.Length)
            Array.Resize(ref boneRows, (rowCount + count + SizeBit) * 2);
        r.TellSeen();
        r.WriteBones(boneRows.AsSpan(rowCount, count));
        (r.rowFrame, r.firstRow) = (rowFrame, rowCount);
        rowCount += count;
        return r.firstRow;
    }

    void UploadBones()
    {
        gl.ActiveTexture(TextureUnit.Texture0 + ModelProgram.BoneUnit);
        gl.BindTexture(TextureTarget.TextureBuffer, boneTexture);
        if (rowCount != uploadedRows)
            UploadBones(rowCount);
        uploadedRows = rowCount;
    }

    void UploadBones(int rows)
    {
        rows |= SizeBit;
        gl.BindBuffer(BufferTargetARB.TextureBuffer, boneBuffer);
        gl.BufferData<Vector4>(BufferTargetARB.TextureBuffer, boneRows.AsSpan(0, rows), BufferUsageARB.StreamDraw);
        gl.TexBuffer(TextureTarget.TextureBuffer, SizedInternalFormat.Rgba32f, boneBuffer);
    }

    const int MostLamps = 6;
    readonly (float Strength, PointLight Light)[] lamps = new (float, PointLight)[MostLamps];

    // Fills `lamps` with the point lights that have the strongest effect on a model, strongest first, and returns their
    // number.
    int FindLamps(ModelRenderer r)
    {
        var count = 0;
        var box = r.WorldBounds;
        var all = PointLight.All;
        for (var i = 0; i < all.Count; i++)
        {
            var light = all[i];
            var position = light.Transform.Position;
            var nearest = Vector3.Clamp(position, box.Min, box.Max);
            var falloff = 1 - Vector3.DistanceSquared(position, nearest) / (light.range * light.range);
            var strength = falloff * light.intensity;
            if (falloff <= 0 || count == MostLamps && lamps[^1].Strength >= strength)
                continue;
            var index = Math.Min(count, MostLamps - 1);
            for (; index > 0 && lamps[index - 1].Strength < strength; index--)
                lamps[index] = lamps[index - 1];
            lamps[index] = (strength, light);
            count = Math.Min(count + 1, MostLamps);
        }
        return count;
    }

    unsafe void SetLamps(ModelProgram program, int count)
    {
        var positions = stackalloc Vector4[count];
        var colors = stackalloc Vector3[count];
        for (var i = 0; i < count; i++)
        {
            var light = lamps[i].Light;
            positions[i] = new(light.Transform.Position, 1 / (light.range * light.range));
            colors[i] = light.ColorNow * Atmosphere.Current.lanterns;
        }
        gl.Uniform1(program.LampCount, count);
        gl.Uniform4(program.Lamps, (uint)count, (float*)positions);
        gl.Uniform3(program.LampColors, (uint)count, (float*)colors);
    }

    ShaderProgram sky = null!;
    uint noArrays;
    int clipToWorld, skyHorizon, skyMiddle, skyTop;

    void PrepareSky()
    {
        noArrays = gl.GenVertexArray();
        sky = new(gl, "sky.glsl", ShaderProgram.ReadFile("scene.glsl"), ShaderProgram.ReadFile("sky.glsl"));
        gl.UniformBlockBinding(sky.Id, gl.GetUniformBlockIndex(sky.Id, "Frame"), 0);
        (clipToWorld, skyHorizon, skyMiddle, skyTop) =
            (sky.Uniform("clipToWorld"), sky.Uniform("horizon"), sky.Uniform("middle"), sky.Uniform("top"));
    }

    unsafe void DrawSky(Camera camera)
    {
        sky.Use();
        var atmosphere = Atmosphere.Current;
        Matrix4x4.Invert(camera.WorldToClip, out var back);
        gl.UniformMatrix4(clipToWorld, 1, false, (float*)&back);
        gl.Uniform4(skyHorizon, ref atmosphere.horizon);
        gl.Uniform4(skyMiddle, ref atmosphere.middle);
        gl.Uniform4(skyTop, ref atmosphere.top);
        gl.Disable(EnableCap.Blend);
        gl.Disable(EnableCap.CullFace);
        gl.Enable(EnableCap.DepthTest);
        gl.DepthMask(false);
        gl.BindVertexArray(noArrays);
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        gl.DepthMask(true);
        state = default;
    }
}
