using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>Handles of the graphics library that belong to an object of ours. They are freed after that object was
/// garbage collected, but on the drawing thread, for only that may call the library.</summary>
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
