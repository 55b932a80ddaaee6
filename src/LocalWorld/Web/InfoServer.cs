using System.Globalization;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using rk;

namespace Larkfield.LocalWorld;

/// Answers what the client asks before it joins the game socket: form posts, or the same fields as a query.
/// A reply is a record, or the bare number of an error.
sealed class InfoServer(ProgressStore store, NewPlayers newPlayers, int proxyPort)
{
    const int ShortestName = 2, LongestName = 8;

    delegate object Answer(Request request);

    readonly record struct Request(IReadOnlyDictionary<string, string> Fields, string Host)
    {
        public string Text(string field) => Fields.GetValueOrDefault(field, "");
        public int Int(string field) => int.TryParse(Text(field), NumberStyles.Integer, CultureInfo.InvariantCulture, out var n) ? n : 0;
    }

    public void Map(WebApplication app)
    {
        var answers = new Dictionary<string, Answer>
        {
            ["getclientinfo"] = _ => new CheckResultInfo { CODE = 0, GRAPHIC_OPTION = "GOOD", MAX_GRAPHIC_OPTION_YN = "N", INIT_MOVIE_YN = "Y", DEVICE_FRAME = 60 },
            ["prelogin"] = ListWorlds,
            ["checkusername"] = CheckName,
            ["getuserseq"] = CreatePlayer,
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
        var request = new Request(fields.ToDictionary(f => f.Key, f => f.Value.ToString()), http.Request.Host.Host);
        try
        {
            await http.Response.WriteAsJsonAsync(answer(request), Json.Wire);
        }
        catch (CallError e)
        {
            await http.Response.WriteAsync(e.Code.ToString());
        }
    }

    object ListWorlds(Request request)
    {
        var pid = request.Text("id");
        var players = store.Use(progress => progress.Players.Where(p => p.Pid == pid)
            .Select(p => new UserWorldInfo { ID = pid, WORLD_ID = p.WorldId, USER_SEQ = p.UserSeq, USER_NAME = p.Name }).ToArray());
        return new WorldListInfo { AllWorldList = Worlds.All, UserWorldList = players };
    }

    object CheckName(Request request) => store.Use(progress =>
    {
        var (worldId, name) = (request.Int("worldId"), request.Text("name"));
        Demand(progress, worldId, name);
        return new UserNameInfo { USER_NAME = name, WORLD_ID = worldId };
    });

    object CreatePlayer(Request request) => store.Use(progress =>
    {
        var (worldId, name, pid) = (request.Int("worldId"), request.Text("name"), request.Text("userId"));
        Demand(progress, worldId, name);
        if (pid == "")
            throw new CallError(Errors.BadArguments);
        if (progress.Players.Exists(p => p.Pid == pid && p.WorldId == worldId))
            throw new CallError(Errors.AccountExists);
        var player = newPlayers.Make(progress, pid, worldId, name);
        progress.Players.Add(player);
        return new UserNameInfo { USER_SEQ = player.UserSeq, USER_NAME = name, WORLD_ID = worldId };
    });

    object FindProxy(Request request) => Worlds.Find(request.Int("worldId")) switch
    {
        null => throw new CallError(Errors.BadArguments),
        { WORLD_STATUS: Worlds.Maintenance } closed => new Result { RESULT = Worlds.Maintenance, DATA = closed.CHECK_MESSAGE },
        var world => new Result { RESULT = $"{request.Host}:{proxyPort}", DATA = world.STR_WORLD_STATUS == Worlds.Full ? "MAX" : "" },
    };

    object FindLastLogin(Request request) => store.Use(progress =>
    {
        var pid = request.Text("pid");
        var last = progress.Players.Where(p => p.Pid == pid).MaxBy(p => p.LastLoginAt);
        return new UserLastLoginInfo
        {
            WORLD_NAME = Worlds.Find(last?.WorldId ?? 0)?.WORLD_NAME ?? "",
            USER_NAME = last?.Name ?? "",
            LAST_LOGIN_AT = DateTimeOffset.FromUnixTimeSeconds(last?.LastLoginAt ?? 0).UtcDateTime,
        };
    });

    static void Demand(Progress progress, int worldId, string name)
    {
        if (Worlds.Find(worldId) is not { WORLD_STATUS: not Worlds.Maintenance })
            throw new CallError(Errors.BadArguments);
        if (name.Length is < ShortestName or > LongestName)
            throw new CallError(Errors.BadNameLength);
        if (!name.All(char.IsLetterOrDigit))
            throw new CallError(Errors.BadName);
        if (progress.Players.Exists(p => p.WorldId == worldId && p.Name.Equals(name, StringComparison.OrdinalIgnoreCase)))
            throw new CallError(Errors.NameTaken);
    }
}
