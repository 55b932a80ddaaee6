using System.Text.Json;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;

namespace Larkfield.LocalWorld;

/// <summary>Lets tests in other processes disturb the server, for example by cutting connections. Each switch is a POST
/// with its argument as JSON; only /shuffled is a GET.</summary>
static class ControlServer
{
    public static void Map(WebApplication app, LocalWorldServer world)
    {
        var switches = world.Switches;
        void Switch<T>(string name, Action<T> set) => app.MapPost($"/{name}", http => Take(http, set));

        Switch<AnswerRule>("next", switches.Next);
        Switch<Push>("push", push => world.Push(push));
        Switch<int>("shuffle-replies", switches.ShuffleReplies);
        app.MapGet("/shuffled", http => http.Response.WriteAsync(JsonSerializer.Serialize(switches.Shuffled)));
        Switch<bool>("silent", silent => switches.Silent = silent);
        Switch<bool>("away", away => switches.Away = away);
        Switch<int>("refuse-syn", switches.RefuseSyn);
        Switch<int>("refuse-resyn", switches.RefuseResyn);
        Switch<long>("cut-after-sent", switches.Sent.CutAfter);
        Switch<long>("cut-after-received", switches.Received.CutAfter);
        Switch<JsonElement?>("cut", _ => world.Proxy.CutLinks());
        Switch<byte[]>("raw", world.Proxy.SendRaw);   // Reads the bytes from the request as Base64.
    }

    static async Task Take<T>(HttpContext http, Action<T> set)
    {
        try
        {
            set((await JsonSerializer.DeserializeAsync<T>(http.Request.Body, JsonSerializerOptions.Web))!);
        }
        catch (JsonException e)
        {
            http.Response.StatusCode = StatusCodes.Status400BadRequest;
            await http.Response.WriteAsync(e.Message);
        }
    }
}
