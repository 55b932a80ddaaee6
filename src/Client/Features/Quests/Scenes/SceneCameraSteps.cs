using System.Numerics;

namespace Larkfield;

/// <summary>Puts a camera of the scene into play. Never moves the scene on.</summary>
public class MotiveCameraController : SceneStep
{
    public Camera? camera;
    public string MotiveCameraId = "";
    public bool hide;

    protected override void Play(QuestDialogueController scene)
    {
        scene.MotiveCamera(this);
        if (!camera.Alive())
            return;
        var (at, turn) = (Transform.LocalPosition, Transform.LocalRotation);
        var field = KBattleScript.s_instance.OrNull()?.broot;
        camera.Object.SetParent(field.Alive() ? field.Object : new SceneObject("root"));
        camera.Transform.LocalPosition = at;
        camera.Transform.LocalRotation = turn;
        camera.Transform.LocalScale = Vector3.One;   // it comes from a template on the screen, whose unit is a pixel
    }
}

/// <summary>Fades the colours of a camera: 1 is all of them, 0 none.</summary>
public class MotiveCameraCorrectionController : SceneStep
{
    public Camera? camera;
    public string MotiveCameraId = "";
    public float start, to = 1, duration = 4;
    public bool useMainCamera;

    protected override void Play(QuestDialogueController scene) => scene.MotiveCameraCorrection(this);
}

/// <summary>Plays templates of camera paths, to try them out.</summary>
public class TestCameraController : Component
{
    public PathPlayer? cpa;
    public string pn = "";

    protected override void OnStarted()
    {
        foreach (var child in Object.Children.ToArray())
        {
            pn = child.Name;
            child.Destroy();
        }
    }

    public void Do()
    {
        Log.Error("pn " + pn);
        VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.POPUP, pn, Transform, true);
    }

    public void Play() => cpa.OrNull()?.Play();
}
