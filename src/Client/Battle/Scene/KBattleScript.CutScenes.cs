using vq;

namespace Larkfield;

// Cut scenes. While one plays, the joystick and the search for targets are off, and the server is informed.
public partial class KBattleScript
{
    static readonly int VictoryState = Animator.StringToHash("Skill_2");

    /// <summary>1 during a cut scene, otherwise 0. Keeps its value when the field changes.</summary>
    public static int cutsceneCount;

    static Action? afterCutScene;

    // When the last cut scene or talk ended, in seconds of game time.
    double sceneEndedAt = double.NegativeInfinity;

    // Whether the server was last told that a cut scene is running.
    bool isToldScene;

    public static void SetCutSceneMode(bool v)
    {
        if (cutsceneCount > 0 && !v && s_instance.OrNull() is { } scene)
            scene.sceneEndedAt = Clock.GameTime;
        cutsceneCount = v ? 1 : 0;
        s_instance.OrNull()?.TellScene(v);
        if (v)
            return;
        var waiting = afterCutScene;
        afterCutScene = null;
        waiting?.Invoke();
    }

    void TellScene(bool isScene)
    {
        const double lastBlows = 2;   // the time in seconds in which blows may still arrive although the fight now pauses
        if (isScene)
            warnsAgainAt = Math.Max(warnsAgainAt, Clock.RealTime + lastBlows);
        isToldScene = isScene;
        Send(new CMsgCutScene { IsScene = isScene });
    }

    // When a screen, a popup or the map last covered the field, in seconds of real time.
    double hiddenAt = double.NegativeInfinity;

    static bool IsFieldHidden => !MainSceneItem.IsHome() || PopupManager.IsFieldCovered;

    /// <summary>Whether the player has closed a screen, a popup or the map less than two seconds ago.</summary>
    internal bool WasJustHidden => Clock.RealTime - hiddenAt < 2;

    /// <summary>Whether a cut scene, a tutorial or a movie pauses the fight.</summary>
    internal static bool IsFightPaused => cutsceneCount > 0 || FieldCover.IsAnyShown;

    // Tells the server when a cut scene, tutorial or movie begins or stops covering the field.
    void TellCover()
    {
        if (IsFieldHidden)
            hiddenAt = Clock.RealTime;
        if (IsFightPaused != isToldScene)
            TellScene(IsFightPaused);
    }

    public void SetCutScene(bool flag) => SetCutSceneMode(flag);

    /// <summary>Runs the action now, or after the current cut scene. A later action replaces a waiting one.</summary>
    public static void CheckCutScene(Action act)
    {
        if (cutsceneCount < 1)
            act();
        else
            afterCutScene = act;
    }

    public static void victoryPose() => getSelectedUnitObject()?.SetAnimState(VictoryState);

    public static void cutScenePose(ZUnitObject unit, string poseName)
        => unit.SetAnimState(Animator.StringToHash(poseName));

    /// <summary>Makes all enemies attack the hero.</summary>
    public static void BeginWave()
    {
        if (getSelectedUnitObject() is { } hero)
            s_instance!.Send(new CMsgTauntAll { ObjId = hero.x.ObjId });
    }
}
