using System.Collections;
using System.Globalization;
using System.Reflection;
using System.Text.RegularExpressions;
using MoonSharp.Interpreter;

namespace Larkfield;

/// <summary>A compiled script, shared by all script objects that run it.</summary>
public sealed partial class LuaChunk
{
    const BindingFlags Inner = BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public;

    // Each script begins with this, on its own first line. The interpreter's `xpcall` calls the handler before it has left the
    // failed function: on top of the stack that the exception takes, which is more than `LuaLimits` allows.
    const string Start = "do local pcall, select = pcall, select function xpcall(f, handler, ...) local function answer(ok, ...) "
        + "if ok or not handler then return ok, ... end return ok, select(2, pcall(handler, ...)) end "
        + "return answer(pcall(f, ...)) end end ";

    readonly byte[] code;
    readonly int[] lines;

    public string Name { get; }

    /// <summary>Compiles a script. Throws a LuaException with the line number for a syntax error.</summary>
    public LuaChunk(string name, string text)
    {
        Name = name;
        var scratch = new Script(CoreModules.None);
        try
        {
            // Behind other text, the interpreter can only take this one for source. It would run precompiled code unchecked.
            var main = scratch.LoadString(Start + text, codeFriendlyName: name);
            var stream = new MemoryStream();
            scratch.Dump(main, stream);
            code = stream.ToArray();
        }
        catch (SyntaxErrorException e)
        {
            throw new LuaException(name,
                int.Parse(Line().Match(e.DecoratedMessage).Groups[1].Value, CultureInfo.InvariantCulture), e.Message);
        }
        lines = ReadLines(scratch);
    }

    /// <summary>Loads the script's top-level code into a fresh interpreter state.</summary>
    internal DynValue Load(Script state) => state.LoadStream(new MemoryStream(code, writable: false), codeFriendlyName: Name);

    internal int LineOf(int instruction) => instruction >= 0 && instruction < lines.Length ? lines[instruction] : 0;

    // Finds the line number in an interpreter error such as "Name:(12,3-5): what is wrong".
    [GeneratedRegex(@":\((\d+)")]
    private static partial Regex Line();

    // Returns the source line of each instruction. Uses reflection, because the interpreter keeps them in a private
    // field.
    static int[] ReadLines(Script scratch)
    {
        var code = Read(Read(scratch, "m_ByteCode"), "Code") as IEnumerable ?? Array.Empty<object>();
        return [.. code.Cast<object>()
            .Select(instruction => Read(instruction, "SourceCodeRef") is MoonSharp.Interpreter.Debugging.SourceRef place
                ? place.FromLine : 0)];
    }

    internal static object? Read(object? owner, string field) => owner?.GetType().GetField(field, Inner)?.GetValue(owner);
}
