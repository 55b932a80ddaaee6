using System.Net;
using Larkfield.LocalWorld;
using Larkfield.Tests;
using Xunit.MicrosoftTestingPlatform;
using Xunit.Runner.InProc.SystemConsole;

Culture.Fix();
HttpClient.DefaultProxy = new WebProxy();   // none, as in the game
SoftwareDrawing.Choose();
if (TestWorld.Luck != 1)
    FeatureSet.ListenerSeed = TestWorld.Luck;
// Runs all tests in several processes, or only those of classes whose names contain one of the arguments. --quick leaves out
// the slow ones. `dotnet test` and editors give --server. With any other argument that begins with a dash or, as some editors
// give, with @@, this is the standard xUnit program (-? lists its options).
var names = args.Where(arg => arg != SideBySide.QuickOption).ToArray();
return args is [SideBySide.WorkerOption] ? await SideBySide.Work()
    : args.Contains("--server")
        ? await TestPlatformTestFramework.RunAsync(args, SelfRegisteredExtensions.AddSelfRegisteredExtensions)
    : names.Any(name => name is ['-' or '@', ..]) ? await ConsoleRunner.Run(args)
    : SideBySide.RunAll(names, isQuick: names.Length < args.Length);
