using System.Numerics;

namespace Larkfield;

/// <summary>Keeps a part of the HUD away in the first night until its lesson has come: who only learns to walk sees nothing
/// else.</summary>
public class ShownOnceTaught : Component
{
    /// <summary>The template of the lesson. Without one the part comes after the night.</summary>
    public string lesson = "";

    // The step of the night's story that was looked at last, and whether the lesson had come by then.
    int step;
    bool isTaught;
    bool isShown = true;

    protected override void OnStarted() => Show();
    protected override void OnUpdate() => Show();

    void Show()
    {
        var isKnown = MainDataManager.areaNpcMgr?.IsTutoStage() != true || IsTaught();
        if (isKnown == isShown)
            return;   // between these changes the scale belongs to the button, which shows a press by it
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
