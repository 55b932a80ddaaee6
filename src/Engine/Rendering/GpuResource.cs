using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Names that the graphics library gave out for an object of ours. They are given back when that object is
/// collected, but on the drawing thread: the library knows no other.</summary>
abstract class GpuResource(Renderer owner)
{
    public Renderer Owner => owner;

    ~GpuResource() => owner.Unused.Enqueue(this);

    public void Release()
    {
        GC.SuppressFinalize(this);
        if (!owner.IsDisposed)
            Free(owner.GL);
    }

    public abstract void Free(GL gl);
}
