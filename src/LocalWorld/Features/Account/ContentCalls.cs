using RC;

namespace Larkfield.LocalWorld;

static class ContentCalls
{
    // Returns the name of the latest content database. From now on, the server uses this database as well.
    [Handler(BeforeLogin = true)]
    static resource.get_resource_info2_res NameDatabase(Call call) => new() { _0 = call.Tables.Refresh() };
}
