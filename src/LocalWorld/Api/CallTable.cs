using System.Collections.Frozen;

namespace Larkfield.LocalWorld;

/// The calls that are answered with more than an empty reply. Each theme has a table of its own under Calls;
/// to answer another call, add a line there.
static class CallTable
{
    static readonly Dictionary<string, CallHandler>[] Themes =
    [
        AccountCalls.Table,
        HeroCalls.Table,
        MailCalls.Table,
        PlaceCalls.Table,
        ContentCalls.Table,
        ScriptCalls.Table,
    ];

    public static readonly FrozenDictionary<string, CallHandler> Handlers = Themes.SelectMany(theme => theme).ToFrozenDictionary();
}
