using System.Numerics;

namespace Larkfield;

/// A gate in a level: shut in party dungeons until the step before it is over. The server keeps it shut for the heroes by the
/// stage's GATES; here it is only seen.
public class StepGate : Component
{
    /// Metres, and metres a second.
    const float Height = 4, Speed = 3;

    /// The last step in which it is shut.
    public int Step;
    public SceneObject? Gate;

    static bool IsIn(int step) => MainDataManager.areaNpcMgr?.CURRENT_STAGE?.IS_DUNGEON == true
        && KBattleScript.s_instance.OrNull()?.GetStepCount() <= step;

    protected override void OnStarted() => Gate.OrNull()?.SetActive(IsIn(Step));

    protected override void OnUpdate()
    {
        if (!Gate.Alive() || !Gate.ActiveSelf || IsIn(Step))
            return;
        var place = Gate.Transform.LocalPosition + new Vector3(0, Speed * Clock.GameDelta, 0);
        Gate.Transform.LocalPosition = place;
        Gate.SetActive(place.Y < Height);
    }
}
