using Larkfield.Tests.Runner;
using Xunit.Runner.InProc.SystemConsole;

// All tests, or those of the classes whose names contain an argument, run in several processes. With an argument that
// begins with a dash this is the usual xUnit program (-? lists them).
return args switch
{
    [SideBySide.WorkerOption] => await SideBySide.Work(),
    [] or [not ['-', ..], ..] => SideBySide.RunAll(args),
    _ => await ConsoleRunner.Run(args),
};
