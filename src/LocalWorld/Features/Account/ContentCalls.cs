namespace Larkfield.LocalWorld;

static class ContentCalls
{
    public static readonly Dictionary<string, CallHandler> Table = new()
    {
        ["resource.get_resource_info2"] = call => [call.World.Content.Database],
        ["lua.call_server"] = call => [new rk.LuaCall { CallUrl = call.Record<rk.LuaCall>(0)?.CallUrl, Data = "{}" }],
    };
}
