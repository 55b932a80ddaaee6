using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Something in a source file that has to be mended: says where and how.</summary>
public sealed class Problem(string file, int line, string message) : Exception(message)
{
    public string File { get; } = file;
    public int Line { get; } = line;

    public override string ToString() => $"{File}({Line}): {Message}";

    /// <summary>Any error that reading or building `path` can end in.</summary>
    public static Problem From(Exception e, string path) => e switch
    {
        Problem p => p,
        LayoutException l => new(l.File, l.Line, l.Message[(l.Message.IndexOf("): ", StringComparison.Ordinal) + 3)..]),
        LuaException l => new(path, l.Line, l.Text),
        _ => new(path, 1, e.Message),
    };
}
