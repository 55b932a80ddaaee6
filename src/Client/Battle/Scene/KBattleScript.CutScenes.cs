using vq;

namespace Larkfield;

// While the player watches a scripted scene, the stick and the search for targets rest, and the server is told.
public partial class KBattleScript
{
    static readonly int VictoryState = Animator.StringToHash("Skill_2");

    /// <summary>1 during a cut scene, else 0: scenes don't nest. It outlives the field.</summary>
    public static int cutsceneCount;

    static Action? afterCutScene;

    public static void SetCutSceneMode(bool v)
    {
        cutsceneCount = v ? 1 : 0;
        s_instance.OrNull()?.Send(new CMsgCutScene { IsScene = v });
        if (v)
            return;
        var waiting = afterCutScene;
        afterCutScene = null;
        waiting?.Invoke();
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
