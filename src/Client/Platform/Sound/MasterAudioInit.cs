using System.Collections;

namespace Larkfield;

/// <summary>Initializes the sound system, one step per frame: the music, and the parent object of all sounds.</summary>
public class MasterAudioInit : Component
{
    public string MasterAudioPrefName = "", PlaylistControllerPrefName = "";

    protected override void OnCreated() => StartRoutine(Build());

    IEnumerator Build()
    {
        foreach (var name in (string[])[MasterAudioPrefName, PlaylistControllerPrefName])
        {
            if (name != "")
                VLAssetManager.Instantiate(VLAssetManager.AUDIO, name, true);
            yield return null;
        }
        var root = new SceneObject("audioRoot");
        root.AddComponent<DontDestroyObject>();
        if (!root.Alive())
            yield break;   // An earlier start of the game in this process has already loaded the sounds.
        if (VLAssetManager.InstantiateXToParent<SceneObject>(VLAssetManager.POPUP, "Sound_UI_Total", root.Transform,
            true) is { } sounds)
            sounds.Name = "UISounds";
        SoundHandler.SetRoot(root.Transform);
        BattleSoundManager.PreloadSound();
    }
}
