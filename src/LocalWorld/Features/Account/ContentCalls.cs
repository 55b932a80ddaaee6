using RC;

namespace Larkfield.LocalWorld;

static class ContentCalls
{
    // The world goes on with the build that its newest client gets.
    [Handler(BeforeLogin = true)]
    static resource.get_resource_info2_res NameDatabase(Call call) => new() { _0 = call.Tables.Refresh() };
}
