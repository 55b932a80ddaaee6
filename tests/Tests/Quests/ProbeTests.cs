namespace Larkfield.Tests.Quests;

public sealed class ProbeTests : QuestPlayTest
{
    [Fact]
    public void Probe()
    {
        var state = Environment.GetEnvironmentVariable("PROBE")!.Split(' ');
        Enter(state[0]);
        var ok = false;
        try
        {
            PlayStory(int.Parse(state[1]), int.Parse(state[2]), 60);
            ok = true;
        }
        finally
        {
            Picture("probe");
            Console.Error.WriteLine($"ZZ {ok} {Saved(int.Parse(state[1]))} "
                + $"{string.Join(",", World.FindComponents<PopupConfig>().Select(p => p.Object.Path))}");
        }
        Play(3);
        Picture("probe2");
    }
}
