using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>Creates the animations of one shader property.</summary>
public interface IXShaderFactory
{
    string propertyName { get; }
    int propertyId { get; }

    /// <summary>Returns the routine that animates this shader property on one renderer. The caller advances it once per
    /// frame until it ends.</summary>
    IEnumerator XDoShaderWork(bool loop, RendererCache rc, IXContext context);
}

public interface IXShaderAttrFactroy<T>
{
    XShadeItem<T>[] Get();
}

public readonly record struct XShadeItem<T>(float duration, T to);

/// <summary>Base class of the animations of one shader property. The keyframes come from the items of an effect
/// preset.</summary>
public abstract class XShaderFactory<T, V> : IXShaderFactory, IXShaderAttrFactroy<T> where V : ShaderEffectItem
{
    readonly XShadeItem<T>[] keyframes;
    readonly float total;

    protected XShaderFactory(string propertyName, V[] items, Func<V, T> valueOf)
    {
        this.propertyName = propertyName;
        propertyId = ShaderProperty.Id(propertyName);
        keyframes = Array.ConvertAll(items, item => new XShadeItem<T>(item.duration, valueOf(item)));
        total = items.Sum(item => item.duration);
    }

    public string propertyName { get; }
    public int propertyId { get; }

    public XShadeItem<T>[] Get() => keyframes;

    public IEnumerator XDoShaderWork(bool loop, RendererCache rc, IXContext context)
        => Animate(Clock.GameTime - Clock.GameDelta, loop, rc, context);

    protected abstract T _GetProperty(RendererCache rc);
    protected abstract void _SetProperty(RendererCache rc, T v);
    protected abstract T Lerp(T a, T b, float t);

    IEnumerator Animate(double start, bool loop, RendererCache rc, IXContext context)
    {
        if (!rc.Alive() || total < 1e-6f)
        {
            context.setEnd();
            yield break;
        }
        rc.AddLock(propertyId);
        var origin = _GetProperty(rc);

        // An animation that starts late skips a part of its frames, but never all of them.
        var elapsed = (Clock.GameTime - start) % total;
        while (rc.Alive() && !context.isEnd && (loop || elapsed <= total))
        {
            _SetProperty(rc, elapsed <= total ? ValueAt(origin, elapsed) : ValueAt(keyframes[^1].to, elapsed % total));
            var before = Clock.GameTime;
            yield return null;
            elapsed += Clock.GameTime - before;
        }
        context.setEnd();
        if (rc.Alive())
            rc.RemoveLock(propertyId);
    }

    T ValueAt(T from, double seconds)
    {
        foreach (var (duration, to) in keyframes)
        {
            if (seconds < duration)
                return Lerp(from, to, (float)(seconds / duration));
            seconds -= duration;
            from = to;
        }
        return from;
    }
}

public sealed class XShaderColorFactory<V>(string propertyName, V[] items, Func<V, Vector4> valueOf)
    : XShaderFactory<Vector4, V>(propertyName, items, valueOf) where V : ShaderEffectItem
{
    protected override Vector4 _GetProperty(RendererCache rc) => rc.GetColor(propertyId);
    protected override void _SetProperty(RendererCache rc, Vector4 v) => rc.SetColor(propertyId, v);
    protected override Vector4 Lerp(Vector4 a, Vector4 b, float t) => Blend.Lerp(a, b, t);
}

public sealed class XShaderFloatFactory<V>(string propertyName, V[] items, Func<V, float> valueOf)
    : XShaderFactory<float, V>(propertyName, items, valueOf) where V : ShaderEffectItem
{
    protected override float _GetProperty(RendererCache rc) => rc.GetFloat(propertyId);
    protected override void _SetProperty(RendererCache rc, float v) => rc.SetFloat(propertyId, v);
    protected override float Lerp(float a, float b, float t) => Blend.Lerp(a, b, t);
}
