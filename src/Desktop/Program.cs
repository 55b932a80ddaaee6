using Larkfield.Desktop;

GuardedConsole.Install();
if (args.Contains("--world-only"))
    return Larkfield.LocalWorld.WorldProgram.Run(args);
if (args.Contains("--help"))
{
    Console.WriteLine(Options.Help);
    return 0;
}
try
{
    Game.Run(Options.Read(args));
    return 0;
}
catch (FormatException e)
{
    Console.Error.WriteLine($"{e.Message}. ./play --help lists the options.");
    return 2;
}
catch (Exception e) when (e is WindowException or IOException or UnauthorizedAccessException or BundleException)
{
    var advice = e is UnauthorizedAccessException ? " --data names another folder for progress and settings." : "";
    Console.Error.WriteLine($"The game can't start: {e.Message}{advice}");
    return 1;
}
