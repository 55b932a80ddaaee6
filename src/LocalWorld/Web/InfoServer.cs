using System.Globalization;
using System.Net;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Answers the client's requests before it connects to the game socket. They are form posts, or queries with
/// the same fields. A reply is a record, or just an error number.</summary>
sealed class InfoServer(Store store, RateLimit lookups, int proxyPort)
{
    delegate object Answer(Request request);

    // Limits how many players one household, that is, one internet connection, can create. A whole school can start
    // together, but a script can't fill the world.
    readonly RateLimit newPlayers = new(atOnce: 100, TimeSpan.FromSeconds(30));

    readonly record struct Request(IReadOnlyDictionary<string, string> Fields, string Host, IPAddress? From)
    {
        public string Text(string field) => Fields.GetValueOrDefault(field, "");
        public int Int(string field)
            => int.TryParse(Text(field), NumberStyles.Integer, CultureInfo.InvariantCulture, out var n) ? n : 0;
    }

    public void Map(WebApplication app)
    {
        var answers = new Dictionary<string, Answer>
        {
            ["getclientinfo"] = AdviseDevice,
            ["prelogin"] = ListWorlds,
            ["checkusername"] = CheckName,
            ["getuserseq"] = ReserveName,
            ["getproxyserver"] = FindProxy,
            ["getlastloginuser"] = FindLastLogin,
        };
        foreach (var (name, answer) in answers)
            app.MapMethods($"/info/{name}", ["GET", "POST"], http => Reply(http, answer));
    }

    static async Task Reply(HttpContext http, Answer answer)
    {
        IEnumerable<KeyValuePair<string, Microsoft.Extensions.Primitives.StringValues>> fields =
            http.Request.HasFormContentType ? await http.Request.ReadFormAsync() : http.Request.Query;
        var request = new Request(fields.ToDictionary(f => f.Key, f => f.Value.ToString()), http.Request.Host.Host,
            http.Connection.RemoteIpAddress);
        try
        {
            await http.Response.WriteAsJsonAsync(answer(request), Json.Wire);
        }
        catch (CallError e)
        {
            await http.Response.WriteAsync(e.Code.ToString());
        }
        catch (DatabaseException e)
        {
            Log.Exception(e);
            await http.Response.WriteAsync(ERR_CODE_COMMON_DB_ERROR.ToString());
        }
    }

    static object AdviseDevice(Request request) => new CheckResultInfo
    {
        GRAPHIC_OPTION = DeviceAdvice.GraphicsLevel(request.Text("deviceName")),
        MAX_GRAPHIC_OPTION_YN = "N",
        INIT_MOVIE_YN = "Y",
        DEVICE_FRAME = 60,
    };

    object ListWorlds(Request request) => LookUp(request, tx => new WorldListInfo
    {
        AllWorldList = Worlds.All,
        UserWorldList = [.. Player.OfAccount(tx, request.Text("id")).Select(player => new UserWorldInfo
        {
            ID = player.Pid,
            WORLD_ID = player.WorldId,
            USER_SEQ = player.UserSeq,
            USER_NAME = player.Name,
        })],
    });

    object LookUp(Request request, Func<Transaction, object> read)
        => lookups.TryTake(Household.Of(request.From)) ? store.Use(read) : throw new CallError(ERR_CODE_COMMON_CONTINUE_REQUEST_ERROR);

    object CheckName(Request request) => store.Use(tx =>
    {
        var (worldId, name) = (request.Int("worldId"), request.Text("name"));
        NewPlayers.CheckName(tx, worldId, name);
        return new UserNameInfo { USER_NAME = name, WORLD_ID = worldId };
    });

    // Returns the id of the new player, whom the first login creates.
    object ReserveName(Request request)
    {
        if (!newPlayers.TryTake(Household.Of(request.From)))
            throw new CallError(ERR_CODE_COMMON_CONTINUE_REQUEST_ERROR);
        return store.Use(tx =>
        {
            var reserved = ReservedName.Add(tx, request.Text("userId"), request.Int("worldId"), request.Text("name"));
            return new UserNameInfo { USER_SEQ = reserved.Seq, USER_NAME = reserved.Name, WORLD_ID = reserved.WorldId };
        });
    }

    object FindProxy(Request request) => Worlds.Find(request.Int("worldId")) switch
    {
        null => throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS),
        { WORLD_STATUS: Worlds.Maintenance } closed => new Result { RESULT = Worlds.Maintenance, DATA = closed.CHECK_MESSAGE },
        var world => new Result
        {
            RESULT = $"{request.Host}:{proxyPort}", DATA = world.STR_WORLD_STATUS == Worlds.Full ? "MAX" : ""
        },
    };

    object FindLastLogin(Request request) => LookUp(request, tx => LoginCalls.LastLogin(tx, request.Text("pid")));
}
