using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>The OpenGL copy of a mesh.</summary>
sealed unsafe class GpuMesh : GpuResource
{
    readonly uint arrays, vertices, indices;
    int version;

    public GpuMesh(Renderer owner) : base(owner)
    {
        var gl = owner.GL;
        arrays = gl.GenVertexArray();
        vertices = gl.GenBuffer();
        indices = gl.GenBuffer();
        gl.BindVertexArray(arrays);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, indices);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        var size = (uint)sizeof(MeshVertex);
        gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, size, At(nameof(MeshVertex.Position)));
        gl.VertexAttribPointer(1, 2, VertexAttribPointerType.Float, false, size, At(nameof(MeshVertex.UV)));
        gl.VertexAttribPointer(2, 4, VertexAttribPointerType.Byte, true, size, At(nameof(MeshVertex.Normal)));
        gl.VertexAttribPointer(3, 4, VertexAttribPointerType.Byte, true, size, At(nameof(MeshVertex.Outward)));
        gl.VertexAttribPointer(4, 4, VertexAttribPointerType.UnsignedByte, true, size, At(nameof(MeshVertex.Color)));
        gl.VertexAttribIPointer(5, 4, VertexAttribIType.UnsignedShort, size, At(nameof(MeshVertex.Bones)));
        gl.VertexAttribPointer(6, 4, VertexAttribPointerType.UnsignedByte, true, size, At(nameof(MeshVertex.Weights)));
        for (var i = 0u; i < 7; i++)
            gl.EnableVertexAttribArray(i);

        static void* At(string field) => (void*)Marshal.OffsetOf<MeshVertex>(field);
    }

    /// <summary>Binds a mesh for drawing, after uploading any changes.</summary>
    public static void Bind(Renderer renderer, Mesh mesh)
    {
        if (mesh.Gpu is not GpuMesh gpu || gpu.Owner != renderer)
            mesh.Gpu = gpu = new(renderer);
        renderer.GL.BindVertexArray(gpu.arrays);
        if (gpu.version != mesh.Version)
            gpu.Upload(mesh);
    }

    void Upload(Mesh mesh)
    {
        var gl = Owner.GL;
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        gl.BufferData(BufferTargetARB.ArrayBuffer, mesh.Vertices, BufferUsageARB.StaticDraw);
        gl.BufferData(BufferTargetARB.ElementArrayBuffer, mesh.Indices, BufferUsageARB.StaticDraw);
        version = mesh.Version;
        if (mesh.ForgetsAfterUpload)
            mesh.ForgetData();
    }

    public override void Free(GL gl)
    {
        gl.DeleteVertexArray(arrays);
        gl.DeleteBuffer(vertices);
        gl.DeleteBuffer(indices);
    }
}
