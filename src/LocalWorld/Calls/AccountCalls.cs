namespace Larkfield.LocalWorld;

static class AccountCalls
{
    public static readonly Dictionary<string, CallHandler> Table = new()
    {
        ["user.ready_user"] = StartWaiting,
        ["user.get_ready_user_count"] = call => [call.World.Queue.Ahead(call.Session)],
        ["user.cancel_ready"] = StopWaiting,
        ["user.cipher_login"] = SignIn,
        ["user.get_user_info"] = call => [Profile(call.Player)],
        ["user.user_resource_list"] = call => [call.Player.Resources.Select(r => Balance(call.Player, r.Key, r.Value)).ToArray()],
        ["user.set_game_option"] = SwitchOption,
    };

    static readonly string[] GameOptions = ["REJECT_PARTY", "REJECT_GUILD", "REJECT_WHISPER"];

    static object?[] StartWaiting(Call call)
    {
        call.World.Queue.Join(call.Session);
        return [call.World.Queue.Ahead(call.Session), 1];
    }

    static object?[] StopWaiting(Call call)
    {
        if (call.Session.UserSeq != 0)
            throw new CallError(Errors.AlreadyEntered);
        call.World.Queue.Leave(call.Session);
        return [];
    }

    static object?[] SignIn(Call call)
    {
        var (userSeq, worldId, pid) = (call.Long(0), call.Int(2), call.Text(3));
        var player = call.Progress.Find(userSeq);
        if (player == null || player.Pid != pid || player.WorldId != worldId)
            throw new CallError(Errors.NoSuchPlayer);
        if (call.Session.UserSeq != userSeq)
            call.World.Push(new("DUPLICATE_LOGIN"), userSeq);
        call.Session.UserSeq = userSeq;
        HeroCalls.GiveFirst(call.Progress, player);
        player.LastLoginAt = DateTimeOffset.UtcNow.ToUnixTimeSeconds();   // the client sets its game clock by it
        return [Profile(player)];
    }

    static object?[] SwitchOption(Call call)
    {
        var option = call.Text(0);
        if (!GameOptions.Contains(option))
            throw new CallError(Errors.BadArguments);
        var options = call.Player.Options;
        if (!options.Remove(option))
            options.Add(option);
        return [Profile(call.Player)];
    }

    static rk.UserInfo Profile(Player player)
    {
        string Refuses(string option) => player.Options.Contains(option) ? "Y" : "N";
        return new()
        {
            USER_SEQ = player.UserSeq,
            USER_NAME = player.Name,
            PID = player.Pid,
            WORLD_ID = player.WorldId,
            CREATE_AT = player.CreatedAt,
            LAST_LOGIN_AT = player.LastLoginAt,
            LAST_LOGOUT_AT = player.LastLogoutAt,
            ACCOUNT_LV = player.Level,
            ACCOUNT_EXP = player.Exp,
            ACHIEVE_LV = 1,
            DEBUG_MODE = "N",
            IS_ONLINE = true,
            REJECT_PARTY = Refuses("REJECT_PARTY"),
            REJECT_GUILD = Refuses("REJECT_GUILD"),
            REJECT_WHISPER = Refuses("REJECT_WHISPER"),
        };
    }

    static rk.UserResource Balance(Player player, string code, long amount)
        => new() { USER_SEQ = player.UserSeq, RESOURCE_TYPE = code, FREE_AMT = amount, ALL_AMT = amount };
}
