using System.Collections;

namespace Larkfield;

public partial class QuestDialogueController
{
    /// <summary>The camera that draws the scene. Steps of the scene can change the colour saturation of its
    /// picture.</summary>
    [State] public Camera? cam;

    public void MotiveCameraCorrection(MotiveCameraCorrectionController ucc)
    {
        if (!ucc.useMainCamera)
            Register(ucc.camera, ucc.MotiveCameraId);
        cam = ucc.useMainCamera ? GetMainCam().OrNull()?.GetComponent<Camera>()
            : motive_cam_dic.GetValueOrDefault(ucc.MotiveCameraId);
        if (cam.OrNull()?.GetComponent<ColorCorrection>() is not { } colors)
        {
            NextScene();
            return;
        }
        colors.Enabled = true;
        StartRoutine(StartRutine(colors, ucc.start, ucc.to, ucc.duration));
    }

    IEnumerator StartRutine(ColorCorrection colors, float start, float to, float duration)
    {
        for (var end = Clock.GameTime + duration; colors.Alive();)
        {
            var left = (float)(end - Clock.GameTime);
            colors.saturation = left > 0 ? float.Lerp(start, to, Math.Clamp(1 - left / duration, 0, 1)) : to;
            if (left <= 0)
                break;
            yield return null;
        }
        NextScene();
    }
}
