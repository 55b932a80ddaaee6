using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>OpenGL handles that belong to a managed object. After that object has been garbage-collected, they are
/// freed on the drawing thread, the only one that may call OpenGL.</summary>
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
