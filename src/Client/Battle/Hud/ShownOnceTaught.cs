using System.Numerics;

namespace Larkfield;

/// <summary>Hides its object during the tutorial until the lesson about it has been reached, so that new players see
/// only what they have learnt.</summary>
public class ShownOnceTaught : Component
{
    /// <summary>The name of the tutorial scene that explains this object, such as "TUTORIAL_SKILL". If empty, the
    /// object stays hidden until the end of the tutorial.</summary>
    public string lesson = "";

    // The quest step at which `isTaught` was last calculated.
    int step;
    bool isTaught;
    bool isShown = true;

    protected override void OnStarted() => Show();
    protected override void OnUpdate() => Show();

    void Show()
    {
        var isKnown = MainDataManager.areaNpcMgr?.IsTutoStage() != true || IsTaught();
        if (isKnown == isShown)
            // Nothing has changed. Setting the scale again in each frame would disturb the animation of a pressed
            // button.
            return;
        isShown = isKnown;
        Transform.LocalScale = isKnown ? Vector3.One : Vector3.Zero;
    }

    bool IsTaught()
    {
        var now = lesson == "" ? null : MainDataManager.questMgr?.getMainQuestList().FirstOrDefault();
        if (now == null || now.QUEST_ORDER == step)
            return now != null && isTaught;
        step = now.QUEST_ORDER;
        return isTaught = Enumerable.Range(1, step).Any(order => LessonOf(now.QUEST_IDX, order) == lesson);
    }

    static string? LessonOf(int quest, int order)
        => MainDataProvider.getQuestProvider()?.getQuestInfo(quest, order) is { TUTORIAL_SCENE_IDX: > 0 and var scene }
            ? MainDataProvider.getSceneProvider()?.getInfo(scene)?.RESOURCE_NAME : null;
}
