using System.Collections;
using System.Numerics;

namespace Larkfield;

/// Numbers its row by how many there are when it is shown: rows that are added one by one count up.
public class RankOrderController : Component
{
    public Label? RankUI;
    [State] public string RankValue = "";

    protected override void OnEnabled()
    {
        RankValue = ValueText.Write(Object.Parent.Alive() ? Object.Parent.Children.Count : 1);
        Name = "Rank_" + RankValue;
        if (RankUI.Alive())
            RankUI.text = RankValue;
    }
}

/// Moves a popup back onto the screen when it would reach beyond the right or the upper edge.
public class InCameraController : Component
{
    Vector3 defaultLocalPos;

    protected override void OnCreated() => defaultLocalPos = Transform.LocalPosition;

    protected override void OnEnabled()
    {
        if (EventCamera.Main is not { } cam || Object.GetComponentBelow<Widget>() is not { } widget)
            return;
        var size = new Vector3(widget.LocalSize, 0);
        var corner = defaultLocalPos + size;
        var seen = cam.Camera.WorldToViewport(Object.Parent.Alive() ? Object.Parent.Transform.ToWorld(corner) : corner);
        Transform.LocalPosition = defaultLocalPos - size * new Vector3(seen.X >= 1 ? 1 : 0, seen.Y >= 1 ? 1 : 0, 0);
    }
}

/// Shows a little more of the interface on very long screens.
public class IPhoneXCam : Component
{
    const int TallScreen = 100;

    public float ix_y = -0.05f, ix_orthoSize = 1.03f;

    static bool IsTall
    {
        get
        {
            LocalSettingScript.Load();
            return LocalSettingScript.S_IPHONEX_SCREEN_HALF_WIDTH >= TallScreen;
        }
    }

    public float GetOrhSize(float origin) => IsTall ? ix_orthoSize : origin;

    protected override void OnEnabled()
    {
        if (!IsTall || Object.GetComponent<Camera>() is not { } camera)
            return;
        camera.OrthographicSize = ix_orthoSize;
        Transform.Position = Transform.Position with { Y = ix_y };
    }
}

/// A text that floats up from about its place, and is gone then with its parent.
public class TextUp : Component
{
    /// Units a second, seconds of the way, and seconds before it.
    public float speed = 1, time = 1, delay;

    /// How far beside its place it may begin, and how fast it may drift sideways.
    public float AwakeArea_XY, Velocity_X;
    public bool destroyOnEnd = true;
    Vector3 org;
    float h;
    double startTime;

    protected override void OnCreated() => org = Transform.LocalPosition;

    protected override void OnEnabled()
    {
        h = Within(Velocity_X);
        Transform.LocalPosition = org + new Vector3(Within(AwakeArea_XY), Within(AwakeArea_XY), 0);
    }

    static float Within(float bound) => (Random.Shared.NextSingle() * 2 - 1) * bound;

    protected override void OnStarted() => startTime = Clock.GameTime;

    protected override void OnUpdate()
    {
        var t = Clock.GameTime - startTime;
        if (t < delay)
            return;
        if (t <= delay + time)
            Transform.LocalPosition += new Vector3(h, speed, 0) * Clock.GameDelta;
        else if (destroyOnEnd)
            Object.Parent.Destroy();
        else
            Object.SetActive(false);
    }

    protected override void OnDisabled() => Object.Parent.Destroy();
}

/// On the hero screen: models below it get the light and the size that belong there.
public class ChangeHeroConfigUI : Component
{
    protected override void OnEnabled() => SetLight(false);
    protected override void OnDisabled() => SetLight(true);

    static void SetLight(bool ofTheField)
    {
        Shader.SetGlobalKeyword("DEFAULTSH_ON", ofTheField);
        Shader.SetGlobalKeyword("DEFAULTSH_OFF", !ofTheField);
    }
}

/// Gives a model, or an effect, another size and place while it is on the hero screen.
public class ScaleForUI : Component
{
    public float Scale_for_UI, Pos_X, Pos_Y, Pos_Z;

    protected override void OnEnabled() => ChangeLocalScale();

    public void ChangeLocalScale() => StartRoutine(Change());

    IEnumerator Change()
    {
        while (!Object.Parent.Alive())
            yield return null;   // models are hung into the screen after they were made
        if (!GetComponentAbove<ChangeHeroConfigUI>().Alive())
            yield break;
        var isEffect = Object.GetComponent<ParticleSystem>().Alive();
        var target = isEffect ? Transform : Object.Parent!.Transform;
        target.LocalScale = new Vector3(Scale_for_UI) * (isEffect ? target.LocalScale : Vector3.One);
        target.LocalPosition = new(Pos_X, Pos_Y, Pos_Z);
    }
}

/// Plays the animation on its object to the end and then removes the object.
public class StartAnimController : Component
{
    /// How many are playing. Meanwhile the battle's bars stay hidden.
    public static int count { get; private set; }

    public Action? onAnimDone;
    ClipPlayer? anim;
    bool isCounted;

    protected override void OnEnabled()
    {
        Log.Info("StartAnimController " + Name);
        anim = Object.GetComponent<ClipPlayer>();
        if (!anim.Alive())
        {
            Object.Destroy();
            return;
        }
        if (!anim.playsWhenShown)
            anim.Play();
        isCounted = true;
        count++;
        StartRoutine(check());
    }

    IEnumerator check()
    {
        yield return null;
        while (anim.Alive() && anim.IsPlaying)
            yield return new WaitSeconds(1);
        onAnimDone?.Invoke();
        Object.Destroy();
    }

    protected override void OnDisabled()
    {
        if (isCounted)
            count--;
        isCounted = false;
    }
}
