using Larkfield.LocalWorld;
using Larkfield.Tests.Hud;

namespace Larkfield.Tests.Quests;

/// The story as players see it: a click on a quest in the list of the field, and the hero does the rest.
public sealed class QuestRoadTests : HudPlayTest
{
    const string List = "QuestDpLayer/NewQuestManager";

    static NewQuestManager Quests => MainDataManager.getQuestDataManager()!.GetNewQuestManager()!;
    static DefaultQuestController? Slot(int quest) => Quests.GetQuestCtrl(quest);

    (int Order, string Status) Saved(int quest) => Server.Store.Use(tx =>
    {
        var log = tx.GetPlayer(UserSeq).Get<QuestLog>();
        return log.Held.TryGetValue(quest, out var held) ? (held.Order, held.Status)
            : (0, log.Rewarded.Contains(quest) ? QuestLog.RewardDone : "");
    });

    void ClickSlot(int quest)
    {
        PlayUntil(() => Slot(quest).Alive(), $"slot of {quest}");
        Play(1);
        var slot = Slot(quest)!.Object;
        Assert.True(slot.Transform.LocalScale.X == 1, "The slot is hidden.");
        ClickOn(slot);
    }

    static void ClickOn(SceneObject o)
    {
        var box = Bounds.OfWidgets(o, o.Transform);
        var at = EventCamera.ToPixels(o.Transform.ToWorld(box.Center), o.Layer);
        Input.Post(new(InputKind.PointerMove, at));
        Input.Post(new(InputKind.PointerDown, at));
        Step();
        Input.Post(new(InputKind.PointerUp, at));
        Step(2);
    }

    [Fact]
    public void The_first_evening()
    {
        Enter("quest:1001");
        ClickSlot(1001);
        PlayUntil(() => Saved(1001).Order == 2, "second step");
        PlayUntil(() => Slot(1001) is { main_quest.QUEST_ORDER: 2 }, "second slot");
        Picture("quest-second");
        PlayUntil(() => Saved(1001).Order == 3, "third step", 200);
        PlayUntil(() => Slot(1001) is { main_quest.QUEST_ORDER: 3 }, "third slot");
        Play(3);
        Picture("quest-hunt");
        PlayUntil(() => Saved(1001).Order == 4, "fourth step", 300);
        PlayUntil(() => Saved(1001).Status == "DONE", "reward", 200);
        Play(2);
        Picture("quest-reward");
    }
}
