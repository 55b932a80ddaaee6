namespace Larkfield;

/// <summary>A script error, such as "RedIconChecker:12: attempt to index a nil value". The line is 0 when
/// unknown.</summary>
public sealed class LuaException(string script, int line, string text, Exception? inner = null)
    : Exception(line > 0 ? $"{script}:{line}: {text}" : $"{script}: {text}", inner)
{
    public int Line => line;
    public string Text => text;
}
