using System.Text;

namespace Larkfield.Desktop;

/// <summary>Writes to the console, and drops what can't be written. The console may be a file on a full disk, or a terminal
/// that is gone, as under `nohup`: the game and its world must go on.</summary>
sealed class GuardedConsole(TextWriter console) : TextWriter
{
    public static void Install()
    {
        Console.SetOut(new GuardedConsole(Console.Out));
        Console.SetError(new GuardedConsole(Console.Error));
    }

    public override Encoding Encoding => console.Encoding;
    public override void Write(char value) => Try(() => console.Write(value));
    public override void Write(string? value) => Try(() => console.Write(value));
    public override void WriteLine(string? value) => Try(() => console.WriteLine(value));

    static void Try(Action write)
    {
        try
        {
            write();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)   // the latter if it was closed by `>&-`
        {
        }
    }
}
