namespace Larkfield;

/// <summary>How walls fade out when they hide the hero. Each map can have its own values. Durations are in
/// seconds.</summary>
[LayoutData]
public sealed class WallHideOption
{
    public float alphaVisible = 1, alphaHide = 0.25f;
    public float hideDuration = 0.5f, showDuration = 1;
    public float CAMERA_POSITON_REV = 1;
}

/// <summary>Fades its object while it is between the camera and the hero. The camera calls `SetHide` in every frame in
/// which that is the case. When the calls stop, the object becomes opaque again.</summary>
public sealed class WallHideController2 : Component
{
    /// <summary>The tag of objects that fade when they hide the hero from the camera. Units need a collider as well;
    /// scenery is found by its mesh.</summary>
    public const string Tag = Scenery.FadeTag;

    public const string SHADER_NAME_ALPHA_SUFFIX = "_Alpha";

    const int FramesOfGrace = 2;
    const float NearlyOpaque = 0.95f;

    // Objects that fade out completely do so this many times faster. They are right in front of the camera, where a
    // half transparent object would cover the whole view.
    const float HasteToVanish = 4;

    // The transparent version of a material. It is destroyed when no object uses it any more.
    sealed class AlphaMaterialCache(Material? material)
    {
        public readonly Material? material = material;
        public int refCount;
    }

    static readonly Dictionary<Material, AlphaMaterialCache> alphaMaterialCache = [];

    /// <summary>The opacity to fade to, from 0 to 1. If it isn't set, `SetHide` takes `alphaHide` from its
    /// options.</summary>
    public float targetAlpha = float.NaN;

    ModelRenderer? currentRenderer;
    WallHideOption? wallHideOption;
    Material?[] opauqeMaterial = [], alphaMaterial = [];

    // Water, lights and sparks attached to the object. They can't fade, so they are hidden when the object is half
    // transparent.
    MeshRenderer[] attached = [];
    const float HalfGone = 0.5f;

    // Whether the renderer currently uses the transparent materials.
    bool m_bChangeShader;
    int lastHideTick;

    public float cAlpha { get; private set; } = 1;

    /// <summary>Returns the shared transparent version of a material, or the material itself if there is none.
    /// Increases its reference count.</summary>
    public static Material? GetAlphaCache(Material? m)
    {
        if (!m.Alive())
            return null;
        if (!alphaMaterialCache.TryGetValue(m, out var entry))
            alphaMaterialCache[m] = entry = new(MakeTwin(m));
        entry.refCount++;
        return entry.material.OrNull() ?? m;
    }

    static Material? MakeTwin(Material m)
    {
        var name = m.Shader.Name;
        if (name.EndsWith(SHADER_NAME_ALPHA_SUFFIX, StringComparison.Ordinal))
        {
            name = name[..^SHADER_NAME_ALPHA_SUFFIX.Length];
            m.Shader = Shader.Find(name).OrNull() ?? m.Shader;
        }
        return Shader.Find(name + SHADER_NAME_ALPHA_SUFFIX) is { } seeThrough ? new(m) { Shader = seeThrough } : null;
    }

    public static void ReleaseAlphaCache(Material? m)
    {
        if (ReferenceEquals(m, null) || !alphaMaterialCache.TryGetValue(m, out var entry) || --entry.refCount > 0)
            return;
        entry.material.Destroy();
        alphaMaterialCache.Remove(m);
    }

    protected override void OnCreated()
    {
        currentRenderer = GetComponent<ModelRenderer>();
        attached = [.. Object.GetComponentsBelow<MeshRenderer>().Where(part => part.Enabled && !part.CastsShadows
            && !ReferenceEquals(part, currentRenderer))];
        ReadMaterials();
    }

    /// <summary>Stores the renderer's current materials as the opaque ones. Call this after changing the renderer's
    /// materials, because the next fade would otherwise restore the old ones.</summary>
    public void ReadMaterials()
    {
        if (!currentRenderer.Alive())
            return;
        var old = opauqeMaterial;
        opauqeMaterial = currentRenderer.Materials;
        alphaMaterial = Array.ConvertAll(opauqeMaterial, GetAlphaCache);
        Array.ForEach(old, ReleaseAlphaCache);
        MakeOpaque(currentRenderer);
    }

    protected override void OnDestroyed() => Array.ForEach(opauqeMaterial, ReleaseAlphaCache);

    public void SetHide(WallHideOption option)
    {
        wallHideOption = option;
        if (float.IsNaN(targetAlpha))
            targetAlpha = option.alphaHide;
        lastHideTick = Clock.Frame;
        Enabled = currentRenderer.Alive();
    }

    protected override void OnUpdate()
    {
        if (!currentRenderer.Alive() || wallHideOption is not { } option)
        {
            Enabled = false;
            return;
        }
        var isShowing = Clock.Frame - lastHideTick > FramesOfGrace;
        var duration = isShowing ? option.showDuration : option.hideDuration;
        var step = duration > 0 ? Clock.GameDelta * Math.Abs(option.alphaVisible - option.alphaHide) / duration : 1;
        if (!isShowing && targetAlpha == 0)
            step *= HasteToVanish;
        cAlpha += Math.Clamp((isShowing ? 1 : targetAlpha) - cAlpha, -step, step);
        if (KBattleScript.cutsceneCount > 0 || isShowing && cAlpha >= NearlyOpaque)
        {
            MakeOpaque(currentRenderer);
            Enabled = false;
            return;
        }
        // Hit flashes change other properties of this renderer at the same time. The cache combines both changes.
        var overrides = RendererCache.Get(currentRenderer)!;
        if (!m_bChangeShader)
        {
            m_bChangeShader = currentRenderer.keepsShadow = true;
            currentRenderer.Materials = alphaMaterial;
            overrides.AddLock(MotiveConst._Alpha);
        }
        overrides.SetFloat(MotiveConst._Alpha, cAlpha);
        ShowAttached(cAlpha > HalfGone);
    }

    void ShowAttached(bool isShown)
    {
        foreach (var part in attached)
            part.OrNull()?.Enabled = isShown;
    }

    void MakeOpaque(ModelRenderer renderer)
    {
        cAlpha = 1;
        if (!m_bChangeShader)
            return;
        ShowAttached(true);
        m_bChangeShader = renderer.keepsShadow = false;
        renderer.Materials = opauqeMaterial;
        RendererCache.Get(renderer)!.RemoveLock(MotiveConst._Alpha);
    }
}
