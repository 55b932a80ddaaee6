using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>The camera that shows a 3D hero on a screen. While active, it replaces the field's light by an even grey
/// one.</summary>
public class VLUnitUICamera : Component
{
    static readonly Vector4 Grey = new(0.5f, 0.5f, 0.5f, 1);

    /// <summary>On 4:3 screens, `FovAdjust` is added to the camera's field of view in degrees, and `PostionY_Adjust` to
    /// its Y position.</summary>
    public float FovAdjust = 12, PostionY_Adjust = 50;
    public bool Apply = true;

    /// <summary>Whether the model is lit by a plain grey light instead of the field's light.</summary>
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

    /// <summary>Replaces the field's light with a grey one while `check` is set. Otherwise removes the grey light, and
    /// the field's own light returns.</summary>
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

/// <summary>Plays an opening effect or film before a result, such as that of a summon. The result is shown when the
/// effect ends or the player skips it.</summary>
public class UIEffectRenderController : Component
{
    /// <summary>The render order of the effect's meshes.</summary>
    public int EffectRenderQueue;
    public SceneObject? ParentMeshRender, ParentParticle, OpeningPanel, ResultPanel;
    public UIPlayGroupSound? audioSound;

    /// <summary>How many seconds the effect plays before the result is shown.</summary>
    public float Off_Time = 4.5f;

    /// <summary>Called once when this object is hidden.</summary>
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
        // the back key skips only the effect; the result is still shown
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
        // Before the result is shown, because the result may set the back key's action itself.
        if (GetComponent<PopupConfirmHandler>() is { } dialog && dialog.onBack == SkipOpeningEffect)
            dialog.onBack = null;
        ResultPanel.OrNull()?.SetActive(true);
        OpeningPanel.OrNull()?.SetActive(false);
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

/// <summary>Gives an effect a cheaper material if it belongs to another player, or if the distortion option is
/// off.</summary>
public class VLHalfTexture : Component
{
    /// <summary>Set before an effect is created: whether it belongs to the player.</summary>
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

/// <summary>An obstacle in the field that fades out when the stage reaches `STEP`.</summary>
public class StepProcessController : Component
{
    public int STEP = 1;

    /// <summary>The seconds that the obstacle takes to fade out. Counts down during the fade, and is then also the
    /// obstacle's opacity.</summary>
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

    /// <summary>Stops using the material. The engine then frees it.</summary>
    public void Destroy() => m_Material = null;
}
