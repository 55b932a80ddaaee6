using Larkfield.Desktop;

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
catch (Exception e) when (e is FormatException or WindowException)
{
    Console.Error.WriteLine(e.Message);
    return e is FormatException ? 2 : 1;
}
