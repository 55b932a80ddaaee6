using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>An error in a source file. The message says how to fix it.</summary>
public sealed class Problem(string file, int line, string message) : Exception(message)
{
    public string File { get; } = file;
    public int Line { get; } = line;

    public override string ToString() => $"{File}({Line}): {Message}";

    /// <summary>Converts any exception from reading or building the file `path` to a `Problem`.</summary>
    public static Problem From(Exception e, string path) => e switch
    {
        Problem p => p,
        LayoutException l => new(l.File, l.Line, l.Message[(l.Message.IndexOf("): ", StringComparison.Ordinal) + 3)..]),
        LuaException l => new(path, l.Line, l.Text),
        _ => new(path, 1, e.Message),
    };
}
