using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>Shows a hero within a screen, in an even light of its own while it is on show.</summary>
public class VLUnitUICamera : Component
{
    static readonly Vector4 Grey = new(0.5f, 0.5f, 0.5f, 1);

    /// <summary>What is added to the field of view and the height on 4:3 screens.</summary>
    public float FovAdjust = 12, PostionY_Adjust = 50;
    public bool Apply = true;

    /// <summary>Whether the hero's light is applied.</summary>
    [State] public bool check = true;
    Atmosphere? light;
    DirectionalLight? sun;

    protected override void OnEnabled()
    {
        if ((float)Screen.Height / Screen.Width is > 0.74f and <= 0.76f)
        {
            if (GetComponent<Camera>() is { } camera)
                camera.FieldOfView += FovAdjust;
            Transform.LocalPosition += new Vector3(0, PostionY_Adjust, 0);
        }
        if (!Apply)
            return;
        check = true;
        ambientcontrol();
    }

    protected override void OnDisabled()
    {
        if (!Apply)
            return;
        check = false;
        ambientcontrol();
    }

    /// <summary>Adds a grey light, or removes it. Only the newest atmosphere and sun are used, so the field's own
    /// return by themselves.</summary>
    public void ambientcontrol()
    {
        light.Destroy();
        sun.Destroy();
        if (!check)
            return;
        var field = Atmosphere.Current;
        light = Object.AddComponent<Atmosphere>();
        (light.skyLight, light.groundLight, light.figureLight, light.lanterns) = (Grey, Grey, Grey, 0);
        (light.horizon, light.middle, light.top, light.fogStart, light.fogEnd) =
            (field.horizon, field.middle, field.top, field.fogStart, field.fogEnd);
        sun = Object.AddComponent<DirectionalLight>();
        (sun.color, sun.intensity, sun.shadowStrength) = (Vector4.One, 0.7f, 0);
    }
}

/// <summary>A result that is opened with an effect or a film: the result shows when that is over, or when the player
/// skips it.</summary>
public class UIEffectRenderController : Component
{
    /// <summary>The place of the effect's meshes in the drawing order.</summary>
    public int EffectRenderQueue;
    public SceneObject? ParentMeshRender, ParentParticle, OpeningPanel, ResultPanel;
    public UIPlayGroupSound? audioSound;

    /// <summary>Seconds that the opening takes.</summary>
    public float Off_Time = 4.5f;

    /// <summary>Called once, when the screen is hidden.</summary>
    public Action? onDisable;

    protected override void OnEnabled()
    {
        ResultPanel.OrNull()?.SetActive(false);
        if (ParentMeshRender.Alive())
            foreach (var renderer in ParentMeshRender.GetComponentsBelow<MeshRenderer>())
                if (renderer.Material is { } shared && shared.Queue != EffectRenderQueue)
                    renderer.OwnMaterial()!.Queue = EffectRenderQueue;
        if (!OpeningPanel.Alive())
            return;
        CallLater(nameof(OpenResult), Off_Time);
        // the back key skips the effect, but not what has been won
        GetComponent<PopupConfirmHandler>().OrNull()?.onBack = SkipOpeningEffect;
    }

    protected override void OnDisabled()
    {
        CancelCalls(nameof(OpenResult));
        OpenResult();
        var once = onDisable;
        onDisable = null;
        once?.Invoke();
    }

    public void OpenResult()
    {
        ResultPanel.OrNull()?.SetActive(true);
        OpeningPanel.OrNull()?.SetActive(false);
        GetComponent<PopupConfirmHandler>().OrNull()?.onBack = null;
    }

    public void SkipOpeningEffect()
    {
        OpenResult();
        if (audioSound.Alive())
            SoundGroups.Stop(audioSound.m_AudioName);
    }

    public void OnMediaEvent(object? media, MediaEvent eventType, int errCode)
    {
        if (eventType == MediaEvent.FinishedPlaying)
            OpenResult();
    }
}

/// <summary>Takes a cheaper material for other players' effects, and where the distortion option is off.</summary>
public class VLHalfTexture : Component
{
    /// <summary>Whether the effect that is being made belongs to the player.</summary>
    public static bool isMine;

    public Material? originMaterial, replacementForHalfTexutre;
    public bool hideIfOtherUnit;

    protected override void OnEnabled() => SetMaterial(isMine);

    public void SetMaterial(bool mine)
    {
        if (GetComponent<ModelRenderer>() is not { } renderer)
            return;
        if (mine && GraphicOptionSetter.IsOn(GO_Distort.keyName))
            renderer.Material = originMaterial;
        else if (!mine && hideIfOtherUnit)
            renderer.Enabled = false;
        else
            renderer.Material = replacementForHalfTexutre;
    }
}

/// <summary>An obstacle of the field that fades away when the map has reached its step.</summary>
public class StepProcessController : Component
{
    public int STEP = 1;

    /// <summary>Seconds until the obstacle is gone, and how much of it is still seen.</summary>
    public float m_fTime = 1;
    public Material? m_Material;

    protected override void OnStarted()
    {
        if (!m_Material.Alive() && GetComponent<MeshRenderer>() is { } renderer)
            m_Material = renderer.OwnMaterial();
    }

    public virtual void ProcessStep(int step)
    {
        if (step < STEP)
            return;
        if (GetComponent<NavObstacle>() is { } obstacle)
            obstacle.Enabled = false;
        if (Object.ActiveInHierarchy)
            StartRoutine(Fade());
    }

    IEnumerator Fade()
    {
        while (m_fTime >= 0)
        {
            m_fTime -= Clock.GameDelta;
            if (m_Material.Alive())
                m_Material.SetFloat(MotiveConst._Alpha, m_fTime);
            if (m_fTime >= 0)
                yield return null;
        }
        Object.SetActive(false);
    }

    /// <summary>Forgets the material. The engine frees those that nothing uses.</summary>
    public void Destroy() => m_Material = null;
}
