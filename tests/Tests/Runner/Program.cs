using Larkfield.Tests.Runner;
using Xunit.Runner.InProc.SystemConsole;

// Without arguments all tests run in several processes; with arguments this is the usual xUnit program (-? lists them).
return args switch
{
    [] => SideBySide.RunAll(),
    [SideBySide.WorkerOption] => await SideBySide.Work(),
    _ => await ConsoleRunner.Run(args),
};
