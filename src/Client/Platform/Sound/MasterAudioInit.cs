using System.Collections;

namespace Larkfield;

/// <summary>Sets the game's sound up, one step a frame: the music, and the object under which all sounds of the game
/// stand.</summary>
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
            yield break;   // an earlier start has made the object already
        if (VLAssetManager.InstantiateXToParent<SceneObject>(VLAssetManager.POPUP, "Sound_UI_Total", root.Transform,
            true) is { } sounds)
            sounds.Name = "UISounds";
        SoundHandler.SetRoot(root.Transform);
        BattleSoundManager.PreloadSound();
    }
}
