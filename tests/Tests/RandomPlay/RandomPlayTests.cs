using System.Globalization;
using Larkfield.LocalWorld;

namespace Larkfield.Tests.RandomPlay;

/// <summary>Makes random clicks and key presses from every starting state, while connections break, calls fail and
/// heroes die. Once a minute the network recovers. The player must then be able to return to the field with a hero who
/// can walk, and nothing may remain locked. For longer runs than ./test does, set RANDOM_PLAY_MINUTES, RANDOM_PLAY_SEEDS
/// (first..last) and RANDOM_PLAY_STATES.</summary>
[Takes(seconds: 80)]
public sealed class RandomPlayTests : RandomPlayTest
{
    const double SecondsBetweenActs = 0.35, SecondsOfTrouble = 60;

    static readonly double minutes = double.Parse(
        Environment.GetEnvironmentVariable("RANDOM_PLAY_MINUTES") ?? "0.5", CultureInfo.InvariantCulture);

    public static IEnumerable<TheoryDataRow<string, int>> Runs()
        => from state in Environment.GetEnvironmentVariable("RANDOM_PLAY_STATES")?.Split(',') ?? StartingStates.Names
           from seed in Seeds("RANDOM_PLAY_SEEDS")
           select new TheoryDataRow<string, int>(state, seed);

    [Theory]
    [MemberData(nameof(Runs))]
    public void From_every_starting_state_random_play_breaks_nothing_and_leads_back(string state, int seed)
    {
        Begin(state, seed);
        var trouble = new Trouble(Server, seed, Kill, Sleep);
        var wasStuck = !GoHome();
        var (objects, heap) = Weigh();
        for (var left = minutes * 60; left > 0 && !wasStuck; left -= SecondsOfTrouble)
        {
            PlayAtRandom(trouble, Math.Min(left, SecondsOfTrouble));
            trouble.End();
            Tell("the network is well again");
            wasStuck = !GoHome();
        }
        IsWireDisturbed = false;
        var (objectsAfter, heapAfter) = Weigh();
        Console.Error.WriteLine($"RANDOM {state} {seed}: {Player.Variety} things pressed, {objects} -> {objectsAfter} objects, "
            + $"{heap >> 20} -> {heapAfter >> 20} MB, {FaultCount} faults");
        AssertNoFaults();
    }

    void PlayAtRandom(Trouble trouble, double seconds)
    {
        for (; seconds > 0; seconds -= SecondsBetweenActs)
        {
            if (trouble.Step(SecondsBetweenActs) is { } news)
                Tell(news);
            Tell(Player.Act());
            PlayOn(SecondsBetweenActs, trouble.IsOn);
            Look();
        }
        Player.LetGo();
    }

    void Sleep(TimeSpan duration)
    {
        Time.Sleep(duration);
        World.TellPause(true);
        World.TellPause(false);
    }

    static (int Objects, long Heap) Weigh()
        => (World.FindComponents<Component>(includeInactive: true).Count, GC.GetTotalMemory(true));
}
