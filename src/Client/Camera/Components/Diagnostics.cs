using System.Collections;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Larkfield;

/// <summary>For developers: displays the resolution that is set in the options, and the real one.</summary>
public class SetScreenResolution : Component
{
    public Label? Label;

    protected override void OnEnabled()
    {
        var (width, height) = GraphicOptionController.getScreenWH();
        Label.OrNull()?.text = $"{width}*{height} ( {Screen.Width}*{Screen.Height})";
    }
}

/// <summary>Displays the resolution, the main camera's effects and the graphics device.</summary>
public class Label_ScreenResolution : Component
{
    [State] public float w, h;

    public static string? GetArchitecture() => Platform.Architecture;

    protected override void OnCreated() => PrintInfo();

    public void PrintInfo()
    {
        (w, h) = (Screen.Width, Screen.Height);
        if (World.FindWithTag("MainCamera").OrNull()?.GetComponent<PostProcessing>() is not { } effects)
            return;
        var (blooms, grades) = effects.profile is { } profile ? (profile.bloom, profile.colorGrading) : default;
        GetComponent<Label>().OrNull()?.text =
            $"{w} * {h} PP ({effects.Enabled}) BLOOM ({blooms}) TC ({grades}) "
            + $"BLUR ({GraphicOptionSetter.GetOption(GO_CameraEffects.keyName).val != 0}) ARC ({GetArchitecture()}) "
            + $"{Renderer.Current?.DeviceName} {(Renderer.Current != null ? "PPOK" : "PPXX")} "
            + RuntimeInformation.ProcessArchitecture;
    }
}

/// <summary>Displays the frame rate, the frame limit and the number of running cut scenes.</summary>
[UnusedHere]
public class VLFPSCounter : Component
{
    const float fpsMeasurePeriod = 0.5f;
    const string display = "{0} FPS ({1}) CSC {2}";

    /// <summary>A sprite for debugging. It turns red while a cut scene runs, and black if the number of running cut
    /// scenes is negative, which is a bug.</summary>
    public Sprite? DPAD;

    int m_FpsAccumulator;
    double m_FpsNextPeriod;
    Vector4 origin = Vector4.One;

    protected override void OnStarted()
    {
        m_FpsNextPeriod = Clock.RealTime + fpsMeasurePeriod;
        if (DPAD.Alive())
            origin = DPAD.color;
    }

    protected override void OnUpdate()
    {
        var cutscenes = KBattleScript.cutsceneCount;
        m_FpsAccumulator++;
        if (Clock.RealTime > m_FpsNextPeriod)
        {
            var rate = (int)(m_FpsAccumulator / fpsMeasurePeriod);
            var limit = KeyValueStore.GetText(ScreenShotFrameController.FrameLimitKey, "FULL");
            GetComponent<Label>().OrNull()?.text = $"{string.Format(display, rate, limit, cutscenes)} {ServerScript.warup}";
            m_FpsAccumulator = 0;
            m_FpsNextPeriod += fpsMeasurePeriod;
        }
        DPAD.OrNull()?.color = cutscenes > 0 ? new(1, 0, 0, 1) : cutscenes < 0 ? new(0, 0, 0, 1) : origin;
    }
}

/// <summary>Calculates the average frame rate in `m_fCurrentFps` for `m_CheckStartTime` seconds, then removes
/// itself.</summary>
[UnusedHere]
public class GraphicFrameCheck : Component
{
    [State] public float m_fCurrentFps, m_fCheckNum;
    public float m_CheckStartTime = 30;

    public void FpsCheckFun(float fFps) => m_fCurrentFps += (fFps - m_fCurrentFps) / ++m_fCheckNum;

    protected override void OnStarted() => StartRoutine(Leave());

    protected override void OnUpdate()
    {
        if (Clock.GameDelta > 0)
            FpsCheckFun(1 / Clock.GameDelta);
    }

    IEnumerator Leave()
    {
        yield return new WaitSeconds(m_CheckStartTime);
        m_fCurrentFps = m_fCheckNum = 0;
        this.Destroy();
    }
}
