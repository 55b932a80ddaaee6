namespace Larkfield.Benchmarks;

/// <summary>Measures creating units from the real asset bundles, in a process that hasn't created any before.</summary>
public static class UnitModelBenchmarks
{
    static readonly VLObjectManagerDummy manager = new("battle");

    static ZManagedUnitGameObject Request(int model, int[]? gear = null)
        => ZManagedUnitGameObject.CreateUnitDisplay("Unit", model, gear, null, manager);

    static int[] Gear(int hero, int grade)
        => [.. Enumerable.Range(1, 4).Select(slot => 10000 + grade * 1000 + slot * 100 + hero % 100)];

    [Measure("unit-models")]
    public static void BuildUnits()
    {
        World.Reset();
        ProgramContent.OpenAll("build/content");
        // Load the player's own hero before measuring, because the game does that behind the loading screen.
        Request(101, Gear(101, 1));
        LongestFrame();

        Bench.Within("unit-models: asking for ten different units", Bench.Work(() =>
        {
            foreach (var hero in (int[])[101, 102, 103])
                Request(hero, Gear(hero, 3));
            foreach (var monster in (int[])[2001, 2002, 2003, 2004, 2005, 2006, 2007])
                Request(monster);
        }), 30);
        // The loader ends its work in a frame with the step in which the budget runs out.
        const int longestStep = 15;
        Bench.Within("unit-models: the longest frame while they load", LongestFrame(),
            UnitAsyncLoader.FrameBudget.TotalMilliseconds + longestStep);

        var dressed = Request(102, Gear(102, 3));
        dressed.SetEquip(Gear(102, 5));
        Bench.Within("unit-models: the longest frame of a change of gear", LongestFrame(), 16);

        var crowd = Enumerable.Range(0, 100).Select(_ => Request(103, Gear(103, 5))).ToList();
        Bench.Within("unit-models: the longest frame while a hundred equal heroes load", LongestFrame(), 60);
        var meshes = crowd.Select(unit => unit.gameObject!.Find("Skin0")!.GetComponent<SkinnedMeshRenderer>()!.Mesh).Distinct();
        Bench.Within("unit-models: meshes that they share", meshes.Count(), 1, "mesh");
    }

    // Runs frames until the loader has finished. Returns the processor time of the longest one in
    // milliseconds.
    static double LongestFrame()
    {
        var (isDone, longest) = (false, 0.0);
        UnitAsyncLoader.SetLoadingDone(() => isDone = true);
        while (!isDone)
        {
            longest = Math.Max(longest, Bench.Work(() =>
            {
                manager.ProcessUpdateFrames();
                Frame.Step();
            }));
        }
        return longest;
    }
}
