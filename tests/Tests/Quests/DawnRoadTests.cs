using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Quests;

/// The second half of the story.
public sealed class DawnRoadTests : QuestPlayTest
{
    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true, Seed = 1 };
    protected override void OnWorldStep() => time.Advance();

    /// Pictures of a scene while it plays, one every so many seconds.
    void Watch(string name, int quest, int order, double every = 1.6, int most = 40)
    {
        for (var i = 0; i < most && Saved(quest) is var (now, _) && now == order; i++)
        {
            Play(every);
            Picture($"dawn-{name}-{i:00}");
            if (World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy))
                ClickAt(new(640, 400));
        }
    }

    [Theory]
    [InlineData(1012, 2)]
    [InlineData(1012, 4)]
    [InlineData(1016, 5)]
    [InlineData(1017, 3)]
    public void Scenes(int quest, int order)
    {
        Enter($"quest:{quest}:{order}");
        ClickSlot(quest);
        Watch($"{quest}-{order}", quest, order);
        Assert.NotEqual(order, Saved(quest).Order);
    }
}
