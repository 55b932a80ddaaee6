using System.Numerics;

namespace Larkfield;

/// <summary>Activates or hides one of the cameras of a quest's cut scene. Another component must start the scene's next
/// step.</summary>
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
        // Reset the scale: the camera comes from a UI template, in which one unit is a pixel.
        camera.Transform.LocalScale = Vector3.One;
    }
}

/// <summary>Changes a camera's colour saturation over time, from 0 (grey) to 1 (full colour).</summary>
public class MotiveCameraCorrectionController : SceneStep
{
    public Camera? camera;
    public string MotiveCameraId = "";
    public float start, to = 1, duration = 4;
    public bool useMainCamera;

    protected override void Play(QuestDialogueController scene) => scene.MotiveCameraCorrection(this);
}

/// <summary>Plays camera paths for testing.</summary>
[UnusedHere]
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
