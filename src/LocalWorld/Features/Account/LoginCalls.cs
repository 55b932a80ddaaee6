using RC;

namespace Larkfield.LocalWorld;

/// <summary>Handles logins, and the queue that players wait in while the server is full.</summary>
static class LoginCalls
{
    const int LongestLog = 16_000;

    [Handler(BeforeLogin = true)]
    static user.ready_user_res StartWaiting(Call call)
    {
        call.World.Queue.Join(call.Session);
        return new() { _0 = call.World.Queue.Ahead(call.Session), _1 = 1 };
    }

    [Handler(BeforeLogin = true)]
    static user.get_ready_user_count_res CountAhead(Call call) => new() { _0 = call.World.Queue.Ahead(call.Session) };

    [Handler(BeforeLogin = true)]
    static user.cancel_ready_res StopWaiting(Call call)
    {
        if (call.UserSeq != 0)
            throw new CallError(ERR_CODE_COMMON_WORLD_ALREADY_ENTER_READY_USER);
        call.World.Queue.Leave(call.Session);
        return default;
    }

    // Removes the client from the login queue. The client then closes the connection.
    [Handler(BeforeLogin = true)]
    static user.quit_res Quit(Call call)
    {
        call.World.Queue.Leave(call.Session);
        return default;
    }

    [Handler(BeforeLogin = true)]
    static user.cipher_login_res SignIn(
        Call call, long userSeq, string name, int worldId, string pid, [Longest(LongestLog)] string log, string token)
    {
        PublisherAccount.SignIn(call, pid, token);
        if ((call.FindPlayer(userSeq) ?? call.Find<ReservedName>(userSeq)?.CreatePlayer()) is not { } player
            || call.Find<Doll>(userSeq) != null)   // Nobody may log in as a doll.
            throw new CallError(ERR_CODE_USER_NO_INFO);
        if (player.Pid != pid || player.WorldId != worldId)
            // The same error as for a wrong token, so that nobody can find out another player's account by trying.
            throw new CallError(ERR_CODE_COMMON_INVALID_TOKEN);
        call.World.Api.SignIn(call.Session, player);
        // The client sets its clock by the login time in this profile.
        return new() { _0 = AccountCalls.Profile(player) };
    }

    // Checks that the player has logged in with this token. The client calls this after each login.
    [Handler]
    static user.verify_token_res Verify(Call call, string zone, string pid, string token)
        => PublisherAccount.Of(call, call.Player.Pid)?.HasSpent(token) == true ? default
            : throw new CallError(ERR_CODE_COMMON_INVALID_TOKEN);

    [Handler(BeforeLogin = true)]
    static user.get_lastlogin_user_res TellLastLogin(Call call, string pid)
    {
        if (!call.World.AccountLookups.TryTake(call.Session.Household))
            throw new CallError(ERR_CODE_COMMON_CONTINUE_REQUEST_ERROR);
        return new() { _0 = LastLogin(call, pid) };
    }

    public static rk.UserLastLoginInfo LastLogin(Transaction tx, string pid)
    {
        var last = Player.OfAccount(tx, pid).MaxBy(player => player.LastLoginAt);
        return new()
        {
            WORLD_NAME = Worlds.Find(last?.WorldId ?? 0)?.WORLD_NAME ?? "",
            USER_NAME = last?.Name ?? "",
            LAST_LOGIN_AT = DateTimeOffset.FromUnixTimeSeconds(last?.LastLoginAt ?? 0).UtcDateTime,
        };
    }
}
