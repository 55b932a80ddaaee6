using System.Collections;

namespace Larkfield;

/// <summary>Base of the image effects that work on buffers with a quarter of the picture's width and height.</summary>
public abstract class BlurMain : ImageEffect
{
    public Shader? m_Shader;

    Material? material;

    protected Material Material => material.OrNull() ?? (material = new(m_Shader!));

    public static void CreateBuffers(RenderTexture source, out RenderTexture TempRt)
        => TempRt = RenderTexture.Temporary(source.Width / 4, source.Height / 4);

    public void Release() => material = null;
}

/// <summary>Freezes the field behind a screen: blurs one frame and shows it until this component is disabled. Meanwhile
/// the camera draws nothing, and the other components on its object are disabled.</summary>
public class UIBlur : BlurMain
{
    public record struct ComponentState(Component Component_Type, bool OnOff_State);

    static readonly string[] mainRoots = ["UI Root (Town)", "UI Root (Battle)", "UI Root (MainMenu)"];

    public float m_fBlurStrength = 0.7f, m_fBright = 0.25f;
    public int m_iRepNum = 8;

    readonly List<ComponentState> m_Components = [];
    RenderTexture? m_oldRendertexture;
    Routine? leaving;

    /// <summary>Whether the blurred picture exists.</summary>
    public bool m_bBlurOn => m_oldRendertexture.Alive();

    /// <summary>The camera's culling mask before the blur; 0 while there is no blur.</summary>
    public int m_CameraCulling { get; private set; }

    /// <summary>Ends the blur as soon as the next main screen is open.</summary>
    public void BluerOff()
    {
        leaving?.Stop();
        if (Object.ActiveInHierarchy)
            leaving = StartRoutine(WaitForMainRoot());
    }

    /// <summary>Turns the blur on, or keeps it on if it was about to end.</summary>
    public void BluerOn()
    {
        leaving?.Stop();
        Enabled = true;
    }

    /// <summary>The layers that a camera shows, or will show again when its blur ends.</summary>
    public static int LayersOf(Camera camera)
        => camera.GetComponent<UIBlur>() is { m_bBlurOn: true } blur ? blur.m_CameraCulling : camera.CullingMask;

    public static void SetLayers(Camera camera, int mask)
    {
        if (camera.GetComponent<UIBlur>() is { m_bBlurOn: true } blur)
            blur.m_CameraCulling = mask;
        else
            camera.CullingMask = mask;
    }

    /// <summary>Keeps a component disabled that the blur has disabled. Otherwise, it would be enabled again when the
    /// blur ends.</summary>
    public void KeepOff(Component component) => m_Components.RemoveAll(state => state.Component_Type == component);

    public override void Render(RenderTexture source, RenderTexture target)
    {
        if (!m_oldRendertexture.Alive())
        {
            m_oldRendertexture = Blur(source);

            // The blurred picture covers the field from now on, so the camera needn't draw any layers.
            var camera = GetComponent<Camera>()!;
            m_CameraCulling = camera.CullingMask;
            camera.CullingMask = 0;
        }
        ImagePass.Copy(m_oldRendertexture, target);
    }

    protected override void OnEnabled()
    {
        if (!m_Shader.Alive())
        {
            Enabled = false;
            return;
        }
        foreach (var other in Object.Components)
            if (other is not (UIBlur or Engine.Transform or Camera or AudioListener))
                m_Components.Add(new(other, other.Enabled));
        foreach (var (other, _) in m_Components)
            other.Enabled = false;
    }

    protected override void OnDisabled()
    {
        Release();
        if (m_oldRendertexture.Alive())
            RenderTexture.GiveBack(m_oldRendertexture);
        m_oldRendertexture = null;
        foreach (var (other, wasOn) in m_Components)
            other.OrNull()?.Enabled = other is MobileBloomGlow ? GraphicOptionSetter.IsOn(GO_HDR.keyName) : wasOn;
        m_Components.Clear();
        if (m_CameraCulling != 0)
            GetComponent<Camera>().OrNull()?.CullingMask = m_CameraCulling;
        m_CameraCulling = 0;
    }

    RenderTexture Blur(RenderTexture source)
    {
        Material.SetFloat(MotiveConst._fBright, m_fBright);
        CreateBuffers(source, out var blurred);
        CopyAround(source, blurred, 1);
        for (var i = 0; i < m_iRepNum; i++)
        {
            CreateBuffers(source, out var next);
            CopyAround(blurred, next, i * m_fBlurStrength + 0.5f);
            RenderTexture.GiveBack(blurred);
            blurred = next;
        }
        return blurred;
    }

    void CopyAround(RenderTexture from, RenderTexture to, float d)
        => ImagePass.CopyTaps(from, to, Material, new(-d, -d), new(-d, d), new(d, d), new(d, -d));

    IEnumerator WaitForMainRoot()
    {
        while (!UIRoot.All.Any(root => mainRoots.Contains(root.Name)))
            yield return null;
        Enabled = false;
    }
}

/// <summary>Attached to a screen or popup: freezes and blurs the field behind it while it is shown.</summary>
public class UiRenderingOp : Component
{
    public Shader? m_Blur_Shader;
    public float m_fBlurStrength = 0.7f, m_fBright = 0.25f;
    public int m_iRepNum = 8;

    UIBlur? m_Uiblur;

    public void ScriptOn()
    {
        if (!m_Uiblur.Alive())
            return;
        (m_Uiblur.m_fBlurStrength, m_Uiblur.m_iRepNum, m_Uiblur.m_fBright) = (m_fBlurStrength, m_iRepNum, m_fBright);
        m_Uiblur.BluerOn();
    }

    protected override void OnEnabled() => ScriptOn();
    protected override void OnDisabled() => m_Uiblur.OrNull()?.BluerOff();

    protected override void OnUpdate()
    {
        if (m_Uiblur.Alive() || World.FindWithTag("MainCamera") is not { } camera)
            return;
        m_Uiblur = camera.GetOrAddComponent<UIBlur>();
        m_Uiblur.m_Shader = m_Uiblur.m_Shader.OrNull() ?? m_Blur_Shader;
        ScriptOn();
    }
}
