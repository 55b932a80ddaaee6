using System.Text.Json;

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
        ["user.get_user_info_by_user_seq"] = call => ProfileOf(call.Progress.Find(call.Long(0)), hero => hero.HeroIdx == call.Long(1)),
        ["user.get_user_info_by_unit_seq"] = call => ProfileOf(call.Progress.Players.Find(p => p.Heroes.Exists(hero => hero.Seq == call.Long(0))), hero => hero.Seq == call.Long(0)),
        ["user.user_resource_list"] = call => [call.Player.Resources.Select(r => Balance(call.Player, r.Key)).ToArray()],
        ["user.set_game_option"] = SwitchOption,
        ["user.user_achieve_level_up"] = RaiseAchievementLevel,
        ["user.receive_vip_reward"] = TakeVipReward,
        ["user.get_guide_kit_reward"] = call => throw new CallError(Errors.BadArguments),   // the tables have no kits
        ["user.send_advertisement"] = call => [true],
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
        call.World.SignIn(call.Session, userSeq);
        player.IsOnline = true;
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

    static object?[] RaiseAchievementLevel(Call call)
    {
        var player = call.Player;
        var step = call.World.Tables.Of<rk.LevelExp>("LEVEL_EXP").FirstOrDefault(row => row.LVEXP_KEY == "ACHIEVEMENT" && row.LEVEL == player.AchievementLevel);
        if (step == null || player.AchievementExp < step.EXP || player.Resources.GetValueOrDefault(step.COST_TYPE ?? "") < step.COST_VALUE)
            return [false];
        if (step.COST_VALUE > 0)
            Give(call, step.COST_TYPE!, -step.COST_VALUE);
        player.AchievementExp -= step.EXP;
        player.AchievementLevel++;
        return [true, HeroCalls.Power(player.MainHero)];
    }

    /// "VRL" counts the levels whose reward was taken.
    static object?[] TakeVipReward(Call call)
    {
        var player = call.Player;
        if (call.Int(0) > player.VipLevel || call.Int(0) != player.Resources.GetValueOrDefault("VRL") + 1)
            throw new CallError(Errors.BadArguments);
        player.Resources["VRL"] = call.Int(0);
        Give(call, "GEM", 100 * call.Int(0));
        return [true];
    }

    /// Adds to a resource and tells the player's clients.
    public static void Give(Call call, string code, long amount)
    {
        var player = call.Player;
        player.Resources[code] = player.Resources.GetValueOrDefault(code) + amount;
        call.World.Push(new("USER_RESOURCE_CHANGE", JsonSerializer.Serialize(Balance(player, code), Json.Wire)), player.UserSeq);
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
            ACCOUNT_MAX_EXP = player.Level * 100,
            VIP_LV = player.VipLevel,
            ACHIEVE_LV = player.AchievementLevel,
            ACHIEVE_EXP = player.AchievementExp,
            DEBUG_MODE = "N",
            IS_ONLINE = player.IsOnline,
            MAIN_UNIT = player.MainHero is { } hero ? HeroCalls.Record(player, hero) : null,
            REJECT_PARTY = Refuses("REJECT_PARTY"),
            REJECT_GUILD = Refuses("REJECT_GUILD"),
            REJECT_WHISPER = Refuses("REJECT_WHISPER"),
        };
    }

    /// What one player may see of another: not the account behind it.
    static object?[] ProfileOf(Player? player, Predicate<Hero> wanted)
    {
        if (player == null)
            return [];
        var profile = Profile(player);
        profile.PID = null;
        return [profile, (player.Heroes.Find(wanted) ?? player.MainHero) is { } hero ? HeroCalls.Record(player, hero) : null];
    }

    static rk.UserResource Balance(Player player, string code)
    {
        var amount = player.Resources.GetValueOrDefault(code);
        return new() { USER_SEQ = player.UserSeq, RESOURCE_TYPE = code, FREE_AMT = amount, ALL_AMT = amount };
    }
}
