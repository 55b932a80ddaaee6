using System.Numerics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Larkfield.Benchmarks;

/// <summary>Measures drawing one hundred walking characters, each with 2,000 triangles and 30 bones.</summary>
public static class ModelBenchmarks
{
    // Each figure is a column of rings with one bone each.
    const int Figures = 100, Bones = 30, Sides = 34, Rings = Bones;

    [Measure("draw-3d")]
    public static void DrawFigures()
    {
        World.Reset();
        using var window = new GameWindow("Bench", 1280, 720, "offscreen");
        Screen.SetSize(1280, 720);
        var gl = Renderer.Current!.GL;
        var camera = new SceneObject("Camera").AddComponent<Camera>();
        (camera.Transform.LocalPosition, camera.Transform.LocalEuler) = (new(0, 9, -12), new(30, 0, 0));
        var mesh = MakeMesh();
        var controller = MakeController();
        var renderers = Enumerable.Range(0, Figures).Select(i => AddFigure(mesh, controller, i)).ToArray();
        Bench.Beside($"draw-3d: moving {Figures} figures with {Bones} bones",
            () => Bench.Work(() => Array.ForEach(renderers, r => r.GetComponentAbove<Animator>()!.Step(1 / 60f))), 0.12,
            Yardstick.Steps);
        var allocated = Bench.Allocated(() => Frame.Step());

        var plain = new PlainDrawing(gl, mesh, renderers, camera.WorldToClip);
        var sun = new SceneObject("Sun");
        sun.AddComponent<DirectionalLight>().Transform.LocalEuler = new(40, 30, 0);
        var times = Bench.InTurns(100, () => Draw(isSunny: false), () => Draw(isSunny: true),
            () => Bench.Elapsed(() => { plain.Draw(); gl.Finish(); }));
        World.Reset();
        Bench.Against($"draw-3d: {Figures} walking figures of {mesh.IndexCount / 3} triangles against bare calls",
            times[0], times[2], 1.5);
        Bench.Against("draw-3d: the same with the sun and its shadows", times[1], times[2], 3);
        Bench.Within("draw-3d: allocated by a steady frame", allocated, 1, "bytes");

        double Draw(bool isSunny)
        {
            sun.SetActive(isSunny);
            return Bench.Elapsed(() => { Frame.Step(); gl.Finish(); });
        }
    }

    // Creates a column with one bone per ring of vertices.
    static Mesh MakeMesh()
    {
        var builder = new MeshBuilder();
        for (var ring = 0; ring < Rings; ring++)
            for (var side = 0; side < Sides; side++)
            {
                var (a, b, c, d) = (At(ring, side), At(ring + 1, side), At(ring + 1, side + 1), At(ring, side + 1));
                var normal = MeshVertex.PackDirection(
                    Vector3.Normalize(Vector3.Cross(b.Position - a.Position, c.Position - a.Position)));
                builder.Add(0, a with { Normal = normal }, b with { Normal = normal }, c with { Normal = normal });
                builder.Add(0, a with { Normal = normal }, c with { Normal = normal }, d with { Normal = normal });
            }
        var mesh = builder.Build("Post");
        mesh.BoneNames = [.. Enumerable.Range(0, Bones).Select(i => $"Bone{i}")];
        mesh.BindPoses = [.. Enumerable.Range(0, Bones).Select(i => Matrix4x4.CreateTranslation(0, -i * 0.06f, 0))];
        return mesh;

        static MeshVertex At(int ring, int side)
        {
            var (sin, cos) = MathF.SinCos(side % Sides * 2 * MathF.PI / Sides);
            var (bone, next) = (Math.Min(ring, Bones - 1), Math.Min(ring + 1, Bones - 1));
            return new()
            {
                Position = new(cos * 0.25f, ring * 0.06f, sin * 0.25f), Color = 0xFF8090A0,
                Bones = (ulong)(bone | next << 16), Weights = 200 | 55 << 8
            };
        }
    }

    static AnimationController MakeController()
    {
        var names = Enumerable.Range(0, Bones).Select(i => $"Bone{i}").ToArray();
        AnimationClip Clip(string name, float degrees) => new()
        {
            Name = name, length = 1, loop = true, rotatedBones = names,
            rotations = [.. Enumerable.Range(0, 31).SelectMany(
                step => names.Select(_ => Angles.ToRotation(new(degrees * MathF.Sin(step * MathF.PI / 15), 0, 0))))],
        };
        return new()
        {
            floats = ["Vertical"], clips = [Clip("Idle", 0.2f), Clip("Walk", 1)],
            layers =
            [
                new() { states = [new()
                {
                    name = "Locomotion", by = "Vertical", children = [new() { clip = "Idle" }, new() { clip = "Walk", at = 1 }]
                }] }
            ],
        };
    }

    static SkinnedMeshRenderer AddFigure(Mesh mesh, AnimationController controller, int i)
    {
        var figure = new SceneObject("Figure", active: false);
        figure.Transform.LocalPosition = new(i % 10 * 1.1f - 5, 0, i / 10 * 1.1f - 5);
        var parent = figure;
        for (var b = 0; b < Bones; b++)
        {
            parent = new($"Bone{b}", parent);
            parent.Transform.LocalPosition = new(0, b == 0 ? 0 : 0.06f, 0);
        }
        var animator = figure.AddComponent<Animator>();
        animator.Controller = controller;
        var renderer = new SceneObject("Skin", figure).AddComponent<SkinnedMeshRenderer>();
        renderer.Mesh = mesh;
        figure.SetActive(true);
        animator.SetFloat("Vertical", 0.7f);
        return renderer;
    }

    // Draws the same characters with the same lighting directly in OpenGL, with one call per character. The engine's
    // own drawing is compared with this.
    sealed unsafe class PlainDrawing
    {
        readonly GL gl;
        readonly Vector4[] rows;
        readonly uint target, program, arrays, bones, boneTexture;
        readonly int count, first, view;
        readonly Matrix4x4 worldToClip;

        public PlainDrawing(GL gl, Mesh mesh, SkinnedMeshRenderer[] figures, Matrix4x4 worldToClip)
        {
            (this.gl, this.worldToClip, count) = (gl, worldToClip, mesh.IndexCount);
            rows = new Vector4[figures.Length * Bones * 3];
            for (var i = 0; i < figures.Length; i++)
                figures[i].WriteBones(rows.AsSpan(i * Bones * 3));
            target = BareGL.NewTarget(gl);
            program = BareGL.Compile(gl, """
                layout(location=0) in vec3 p; layout(location=1) in vec3 n; layout(location=2) in vec4 c; layout(location=3) in uvec4 b; layout(location=4) in vec4 w;
                uniform samplerBuffer rows; uniform int first; uniform mat4 view; flat out vec3 seen;
                mat3x4 bone(uint i) { int r = first + int(i) * 3; return mat3x4(texelFetch(rows, r), texelFetch(rows, r + 1), texelFetch(rows, r + 2)); }
                void main() {
                    mat3x4 m = bone(b.x) * w.x + bone(b.y) * w.y + bone(b.z) * w.z + bone(b.w) * w.w;
                    gl_Position = view * vec4(vec4(p, 1) * m, 1);
                    vec3 f = normalize(vec4(n, 0) * m);
                    seen = c.rgb * (mix(vec3(0.3), vec3(0.5), f.y * 0.5 + 0.5) + max(0.0, dot(f, vec3(0.4, 0.8, -0.4))));
                }
                """, "flat in vec3 seen; out vec4 o; void main() { o = vec4(seen, 1); }");
            (first, view) = (gl.GetUniformLocation(program, "first"), gl.GetUniformLocation(program, "view"));
            arrays = gl.GenVertexArray();
            gl.BindVertexArray(arrays);
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, gl.GenBuffer());
            gl.BufferData(BufferTargetARB.ArrayBuffer, mesh.Vertices, BufferUsageARB.StaticDraw);
            gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, gl.GenBuffer());
            gl.BufferData(BufferTargetARB.ElementArrayBuffer, mesh.Indices, BufferUsageARB.StaticDraw);
            var size = (uint)sizeof(MeshVertex);
            gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, size, At(nameof(MeshVertex.Position)));
            gl.VertexAttribPointer(1, 4, VertexAttribPointerType.Byte, true, size, At(nameof(MeshVertex.Normal)));
            gl.VertexAttribPointer(2, 4, VertexAttribPointerType.UnsignedByte, true, size, At(nameof(MeshVertex.Color)));
            gl.VertexAttribIPointer(3, 4, VertexAttribIType.UnsignedShort, size, At(nameof(MeshVertex.Bones)));
            gl.VertexAttribPointer(4, 4, VertexAttribPointerType.UnsignedByte, true, size, At(nameof(MeshVertex.Weights)));
            for (var i = 0u; i < 5; i++)
                gl.EnableVertexAttribArray(i);
            bones = gl.GenBuffer();
            boneTexture = gl.GenTexture();

            static void* At(string field) => (void*)Marshal.OffsetOf<MeshVertex>(field);
        }

        public void Draw()
        {
            BareGL.Begin(gl, target);
            gl.UseProgram(program);
            gl.ActiveTexture(TextureUnit.Texture0);
            gl.BindTexture(TextureTarget.TextureBuffer, boneTexture);
            gl.BindBuffer(BufferTargetARB.TextureBuffer, bones);
            gl.BufferData<Vector4>(BufferTargetARB.TextureBuffer, rows, BufferUsageARB.StreamDraw);
            gl.TexBuffer(TextureTarget.TextureBuffer, SizedInternalFormat.Rgba32f, bones);
            var matrix = worldToClip;
            gl.UniformMatrix4(view, 1, false, (float*)&matrix);
            gl.BindVertexArray(arrays);
            for (var i = 0; i < Figures; i++)
            {
                gl.Uniform1(first, i * Bones * 3);
                gl.DrawElements(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt, null);
            }
        }
    }
}
