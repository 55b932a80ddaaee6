using System.Collections;
using System.Numerics;

namespace Larkfield;

// Timed changes of scale, position and shader properties. Each one ("work") is an iterator that `UpdateFrame` advances
// by one step.
public abstract partial class ZManagedGameObjectBase
{
    public readonly record struct XShaderWork(IXContext context, int priority);

    IEnumerator<Vector3>? itScale, itShake;
    List<IEnumerator>? xshaders;

    // The running animations of shader properties. The key is the `shaderName` of the preset.
    Dictionary<string, XShaderWork>? xshadersContexts;

    // Returns the context whose end also ends the animation: `context` if `linkDuration` is true, otherwise a new one
    // that never ends.
    static IXContext ContextOfWork(bool linkDuration, IXContext context) => linkDuration ? context : new XContext();

    /// <summary>Changes this object's scale gradually, and back again at the end. Replaces a running change, starting
    /// at the scale that it has reached.</summary>
    public void ApplyScaleWork(CScaleEffectModel model, IXContext context)
    {
        itScale?.Dispose();
        itScale = ScaleWork(model, ContextOfWork(model.LINK_DURATION, context));
        RequestUpdates();
    }

    IEnumerator<Vector3> ScaleWork(CScaleEffectModel model, IXContext context)
    {
        var from = rt!.LocalScale;
        var elapsed = Clock.GameDelta;
        for (; elapsed < model.TRANSITION_DURATION && !context.isEnd; elapsed += Clock.GameDelta)
            yield return Vector3.Lerp(from, model.SCALE, elapsed / model.TRANSITION_DURATION);
        for (; elapsed < model.DURATION && !context.isEnd; elapsed += Clock.GameDelta)
            yield return model.SCALE;
        for (elapsed = Clock.GameDelta; elapsed < model.TRANSITION_DURATION && !context.isEnd; elapsed += Clock.GameDelta)
            yield return Vector3.Lerp(rt.LocalScale, Vector3.One, elapsed / model.TRANSITION_DURATION);
    }

    bool StepScale()
    {
        if (itScale == null || !rt.Alive())
            return false;
        rt.LocalScale = Advance(ref itScale) ?? Vector3.One;
        return itScale != null;
    }

    /// <summary>Shakes the object with the given settings. Ignored while another shake is running.</summary>
    public void ApplyShakeWork(CShakeEffectModel model, IXContext context)
    {
        if (itShake != null)
            return;
        itShake = ShakeWork(model, ContextOfWork(model.LINK_DURATION, context), Clock.GameTime - Clock.GameDelta);
        RequestUpdates();
    }

    static IEnumerator<Vector3> ShakeWork(CShakeEffectModel model, IXContext context, double start)
    {
        while ((float)(Clock.GameTime - start) is var elapsed && elapsed <= model.DURATION && !context.isEnd)
            yield return model.DISTANCE * MathF.Sin(model.FREQUENCY * MathF.Tau * elapsed);
    }

    bool StepShake()
    {
        if (itShake == null || !rtRotation.Alive())
            return false;
        rtRotation.LocalPosition = Advance(ref itShake) ?? Vector3.Zero;
        return itShake != null;
    }

    // Returns the next value of a timed change. If the change has finished, disposes it, clears the reference and
    // returns null.
    static Vector3? Advance(ref IEnumerator<Vector3>? work)
    {
        if (work!.MoveNext())
            return work.Current;
        work.Dispose();
        work = null;
        return null;
    }

    /// <summary>Animates shader properties of the model. An animation replaces a running one with the same shader name,
    /// unless its priority is lower.</summary>
    public void XApplyShaderWork(IXShaderConfig config, IXContext context)
    {
        if (config.factories is not { } factories || !factories.Any())
        {
            context.setEnd();
            return;
        }
        RequestUpdates();
        var model = config.model;
        context = ContextOfWork(model.LINK_DURATION, context);
        if (!Claim(config.shaderName, new(context, model.PRIORITY)) || !gameObject.Alive())
            return;
        // If two animations change the same property, the one that is stepped last wins. That must be the more important one.
        var isOverruled = xshadersContexts?.Values.Any(running => running.priority > model.PRIORITY) == true;
        foreach (var renderer in gameObject.ActiveParts<ModelRenderer>())
            foreach (var factory in factories)
            {
                if (!MaterialsHaveProperty(renderer.Materials, factory.propertyId))
                    continue;
                if (!string.IsNullOrEmpty(model.ENABLE_KEYWORD))
                    EnableKeyword(renderer, model.ENABLE_KEYWORD);
                var work = factory.XDoShaderWork(model.LOOP, RendererCache.Get(renderer)!, context);
                xshaders ??= OPool.s_qListIEnumObject.Get();
                xshaders.Insert(isOverruled ? 0 : xshaders.Count, work);
            }
    }

    static void EnableKeyword(ModelRenderer renderer, string keyword)
    {
        for (var i = 0; i < renderer.Materials.Length; i++)
            renderer.OwnMaterial(i).OrNull()?.SetKeyword(keyword, true);
    }

    bool Claim(string shaderName, XShaderWork work)
    {
        if (xshadersContexts != null && xshadersContexts.TryGetValue(shaderName, out var running))
        {
            if (work.priority < running.priority)
            {
                work.context.setEnd();
                return false;
            }
            running.context.setEnd();
        }
        (xshadersContexts ??= OPool.s_str2Shaderwork.Get())[shaderName] = work;
        work.context.onEnd(() =>
        {
            if (xshadersContexts == null || !xshadersContexts.Remove(shaderName) || xshadersContexts.Count > 0)
                return;
            OPool.s_str2Shaderwork.Free(xshadersContexts);
            xshadersContexts = null;
        });
        return true;
    }

    public static bool MaterialsHaveProperty(Material?[] materials, int propertyId)
    {
        foreach (var material in materials)
            if (material.Alive() && material.Has(propertyId))
                return true;
        return false;
    }

    bool StepShaderWorks()
    {
        if (xshaders is not { } works)
            return false;
        for (var i = 0; i < works.Count; i++)
        {
            var work = works[i];
            var goesOn = work.MoveNext();
            if (xshaders == null)
                return false;   // this step has ended all animations of the object, so there is nothing left to update
            if (goesOn)
                continue;
            works.RemoveAt(i--);
            (work as IDisposable)?.Dispose();
        }
        if (works.Count == 0)
        {
            OPool.s_qListIEnumObject.Free(works);
            xshaders = null;
        }
        return true;
    }

    void EndShaderWorks()
    {
        var (works, contexts) = (xshaders, xshadersContexts);
        (xshaders, xshadersContexts) = (null, null);
        if (works == null)
            return;
        foreach (var work in works)
            (work as IDisposable)?.Dispose();
        foreach (var running in contexts?.Values ?? Enumerable.Empty<XShaderWork>())
            running.context.setEnd();
    }

    /// <summary>Removes all overrides of shader properties, also those of parts that are hidden now.</summary>
    public void ClearAllShaderModify()
    {
        if (gameObject.Alive())
            gameObject.GetComponentsBelow<RendererCache>(includeInactive: true).ForEach(cache => cache.Clear());
    }
}
