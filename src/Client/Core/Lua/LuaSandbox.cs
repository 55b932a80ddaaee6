using MoonSharp.Interpreter;
using Table = MoonSharp.Interpreter.Table;

namespace Larkfield;

/// <summary>Restricts scripts to safe libraries: strings, tables, maths, dates, pcall, metatables and JSON. They can't
/// access files, start processes or load code. Coroutines are excluded because each would take 2 MB.</summary>
static class LuaSandbox
{
    const CoreModules Modules =
        CoreModules.Preset_HardSandbox | CoreModules.ErrorHandling | CoreModules.Metatables | CoreModules.OS_Time;

    /// <summary>The maximum length, in characters, of a string that one library function may build. `LuaLimits` can't
    /// interrupt such a function.</summary>
    public const double LongestText = 4 << 20;

    static readonly (string Library, string Function, Func<CallbackArguments, double> Size)[] makers =
    [
        ("string", "rep", a => Math.Max(1, Length(a[0]) + Length(a[2])) * a[1].CastToNumber().GetValueOrDefault()),
        ("string", "gsub", a => (Length(a[0]) + 1) * (1 + (a[2].Type == DataType.Table ? Longest(a[2].Table) : Length(a[2])))),
        ("string", "format", a => Enumerable.Range(0, a.Count).Sum(i => Length(a[i]))),
        ("table", "concat", a => a[0].Type == DataType.Table ? a[0].Table.Values.Sum(v => Length(v) + Length(a[1])) : 0),
        ("table", "unpack", Unpacked),
        ("_G", "unpack", Unpacked),
    ];

    public static Script NewState()
    {
        var state = new Script(Modules);
        state.Options.DebugPrint = Log.Info;
        state.Globals.Remove("collectgarbage");
        state.Globals.Get("string").Table.Remove("dump");
        state.Globals["json"] = LuaJson.Library(state);
        foreach (var (library, function, size) in makers)
            Limit(state.Globals.Get(library).Table, function, size);
        return state;
    }

    static void Limit(Table library, string name, Func<CallbackArguments, double> size)
    {
        var function = library.Get(name).Callback.ClrCallback;
        library[name] = DynValue.NewCallback((context, arguments) => size(arguments) <= LongestText ? function(context, arguments)
            : throw new ScriptRuntimeException($"{name} would make too much at once"), name);
    }

    static double Unpacked(CallbackArguments a)
        => a[2].CastToNumber().GetValueOrDefault() - a[1].CastToNumber().GetValueOrDefault();
    // Returns how long a value can be as text. A number never has more than 24 characters.
    static double Length(DynValue value) => value.Type == DataType.String ? value.String.Length : 24;
    static double Longest(Table table) => table.Values.Select(Length).DefaultIfEmpty().Max();
}
