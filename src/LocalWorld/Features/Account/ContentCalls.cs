using RC;

namespace Larkfield.LocalWorld;

static class ContentCalls
{
    // Returns the name of the newest build's database, which the world uses from now on, too.
    [Handler(BeforeLogin = true)]
    static resource.get_resource_info2_res NameDatabase(Call call) => new() { _0 = call.Tables.Refresh() };
}
