using vq;

namespace Larkfield;

// While the player watches a scripted scene, the stick and the search for targets rest, and the server is told.
public partial class KBattleScript
{
    static readonly int VictoryState = Animator.StringToHash("Skill_2");

    /// <summary>1 during a cut scene, else 0: scenes don't nest. It outlives the field.</summary>
    public static int cutsceneCount;

    static Action? afterCutScene;

    // The state that was last sent to this field's server.
    bool isToldScene;

    public static void SetCutSceneMode(bool v)
    {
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
        isToldScene = isScene;
        Send(new CMsgCutScene { IsScene = isScene });
    }

    // Tells the server when a scene, lesson or movie begins or ceases to cover the field. Called in every frame,
    // because lessons and movies come and go on their own.
    void TellCover()
    {
        var isCovered = cutsceneCount > 0 || FieldCover.IsAnyShown;
        if (isCovered != isToldScene)
            TellScene(isCovered);
    }

    public void SetCutScene(bool flag) => SetCutSceneMode(flag);

    /// <summary>Runs the action now, or when the cut scene is over. Only the last one waits.</summary>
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

    /// <summary>Draws all enemies onto the hero.</summary>
    public static void BeginWave()
    {
        if (getSelectedUnitObject() is { } hero)
            s_instance!.Send(new CMsgTauntAll { ObjId = hero.x.ObjId });
    }
}
