using System.Net;
using Larkfield.Desktop;

Culture.Fix();
GuardedConsole.Install();
// A web proxy couldn't reach a world on this computer, and the game's own socket bypasses it anyway.
HttpClient.DefaultProxy = new WebProxy();
if (args.Contains("--world-only"))
    return Larkfield.LocalWorld.WorldProgram.Run(args);
if (args.Contains("--help"))
{
    Console.WriteLine(Options.Help);
    return 0;
}
Options? options = null;
try
{
    options = Options.Read(args);
    Game.Run(options);
    return 0;
}
catch (FormatException e)
{
    Console.Error.WriteLine($"{e.Message}. ./play --help lists the options.");
    return 2;
}
catch (Exception e) when (e is WindowException or IOException or UnauthorizedAccessException or BundleException)
{
    var advice = IsAbout(options!.DataFolder, e.Message) ? " --data names another folder for progress and settings." : "";
    Console.Error.WriteLine($"The game can't start: {e.Message.TrimEnd('.')}.{advice}");
    return 1;
}

// Whether the system's message names the folder, something in it, or a folder above it that can't be made. Such messages
// put the path in quotes.
static bool IsAbout(string folder, string message)
{
    for (var above = folder; above != null; above = Path.GetDirectoryName(above))
        if (message.Contains($"'{above}'"))
            return true;
    return message.Contains($"'{folder}{Path.DirectorySeparatorChar}");
}
