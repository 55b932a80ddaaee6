using Larkfield.LocalWorld;
using Larkfield.Tests.Runner;
using Larkfield.Tests.Server;
using Xunit.Runner.InProc.SystemConsole;

Culture.Fix();
if (TestWorld.Luck != 1)
    FeatureSet.ListenerSeed = TestWorld.Luck;
// Runs all tests in several processes, or only those of classes whose names contain one of the arguments. --quick leaves out
// the slow ones. If the first argument is any other that begins with a dash, this is the standard xUnit program (-? lists its
// options).
return args switch
{
    [SideBySide.WorkerOption] => await SideBySide.Work(),
    [SideBySide.QuickOption, .. var names] => SideBySide.RunAll(names, isQuick: true),
    [] or [not ['-', ..], ..] => SideBySide.RunAll(args),
    _ => await ConsoleRunner.Run(args),
};
