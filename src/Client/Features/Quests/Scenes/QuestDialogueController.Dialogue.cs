namespace Larkfield;

// The dialogue's lines. A tap on the window first completes the typing effect; the next tap shows the next line.
public partial class QuestDialogueController
{
    /// <summary>The dialogue lines of the current step. Null if it has none or all have been read.</summary>
    [State] public List<rk.Dialogue>? dialogue_list;
    [State] public int dialogue_idx;
    [State] public SceneObject? SoundObj, heroDialogueUI;

    // Whoever attacks when a dialogue begins may go on pressing for a while. Until he has paused, his keys leave a line only
    // after the time to read it: `ToNotice` and `ToReadALetter`, at most `LongestToRead` seconds. So do keys in the first
    // `KeysWait` seconds.
    const float KeysWait = 1, ToNotice = 1, ToReadALetter = 0.055f, LongestToRead = 3;

    double keysCountFrom, isReadAt;

    public void DialogueGroup(DialogueGroupController dgc)
    {
        dialogue_list = MainDataProvider.getDialogueProvider()?.getList(dgc.DIALOGUE) is { Count: > 0 } lines ? lines : null;
        dialogue_idx = 0;
        keysCountFrom = Clock.RealTime + KeysWait;
        if (dialogue_list == null)
            NextScene();
        else
            NextDialogue();
    }

    /// <summary>Handles a key press like a tap on the dialogue window. If the player hasn't had time to read the line, only
    /// completes it.</summary>
    internal void GoOnByKey(Key key)
    {
        var isMeantForTalk = Clock.RealTime - Input.SecondsOfPressing(key) > keysCountFrom;
        if (isMeantForTalk || Clock.RealTime > isReadAt)
            NextScene();
        else
            FinishesTyping();
    }

    // Shows the next line or completes the current one. Returns false when all lines have been read.
    bool ShowsLine()
    {
        if (dialogue_idx < dialogue_list!.Count)
        {
            NextDialogue();
            return true;
        }
        if (FinishesTyping())
            return true;
        heroDialogueUI.Destroy();
        heroDialogueUI = null;
        return false;
    }

    bool FinishesTyping()
    {
        if (heroDialogueUI.OrNull()?.GetComponentBelow<Typewriter>() is not { IsTyping: true } typewriter)
            return false;
        typewriter.Finish();
        return true;
    }

    void NextDialogue()
    {
        var line = dialogue_list![dialogue_idx].Told(withPortrait: true);
        ChangeSoundObject(line.SOUND_PREFAB);
        if (!string.IsNullOrEmpty(line.UNIT_ID))
            HeroEmotion2(new()
            {
                ID = line.UNIT_ID, EMOTION = line.EMOTION ?? "", DURATION = line.DURATION, isLoop = line.LOOP_YN == "Y"
            });
        if (FinishesTyping())
            return;
        heroDialogueUI.Destroy();
        heroDialogueUI = VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.POPUP, line.DIALOGUE_PREFAB ?? "",
            Transform, true);
        dialogue_idx++;
        isReadAt = Clock.RealTime + Math.Min(LongestToRead, ToNotice + ToReadALetter * (line.DIALOGUE?.Length ?? 0));
        if (!heroDialogueUI.Alive())
        {
            Log.Error($"No window {line.DIALOGUE_PREFAB} for the dialogue {line.DIALOGUE_IDX}");
            NextScene();   // Skip this line of the dialogue, because the player can't tap a missing window to continue.
            return;
        }
        heroDialogueUI.GetComponent<DataMapper>().OrNull()?.setData(line);
        if (!string.IsNullOrEmpty(line.SOUND_KEY) && SoundObj.Alive())
            SoundGroups.PlayAt(SoundObj.Transform, $"{SoundObj.Name}.{line.SOUND_KEY}");
    }

    // Loads the object with the sounds for the dialogue's lines, in place of the previous one.
    void ChangeSoundObject(string? name)
    {
        if (string.IsNullOrEmpty(name))
            return;
        var template = VLAssetManager.Load<MarshalObjectLinker>(VLAssetManager.POPUP, name).OrNull()?.obj;
        SoundObj.Destroy();
        SoundObj = template.Alive() ? template.Instantiate(active: true) : null;
        if (SoundObj.Alive())
            SoundObj.Name = name;
    }
}
