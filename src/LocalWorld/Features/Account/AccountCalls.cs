using RC;

namespace Larkfield.LocalWorld;

/// <summary>Handles calls for the player's own profile, resources and options, and for other players'
/// profiles.</summary>
static class AccountCalls
{
    static readonly string[] GameOptions = ["REJECT_PARTY", "REJECT_GUILD", "REJECT_WHISPER"];

    [Handler]
    static user.get_user_info_res Describe(Call call) => new() { _0 = Profile(call.Player) };

    [Handler]
    static user.get_user_info_by_user_seq_res DescribeOther(Call call, long userSeq, [Between(-1, int.MaxValue)] long heroIdx)
        => call.FindPlayer(userSeq) is { } other
            ? new()
            {
                _0 = PublicProfile(other), _1 = HeroOf(other, hero => hero.HeroIdx == heroIdx), _2 = other.Guild()?.PublicRecord(),
                _3 = LeagueCalls.RecordOf(other, "ARENA"), _4 = LeagueCalls.RecordOf(other, "FIELD"),
            }
            : default;

    [Handler]
    static user.get_user_info_by_unit_seq_res DescribeOwner(Call call, long heroSeq)
        => Player.OfHero(call, heroSeq) is { } owner
            ? new()
            {
                _0 = PublicProfile(owner), _1 = HeroOf(owner, hero => hero.Seq == heroSeq), _2 = owner.Guild()?.PublicRecord(),
                _3 = LeagueCalls.RecordOf(owner, "ARENA"), _4 = LeagueCalls.RecordOf(owner, "FIELD"),
            }
            : default;

    [Handler]
    static user.user_resource_list_res ListResources(Call call) => new() { _0 = call.Player.Get<Wallet>().Records() };

    [Handler]
    static user.set_game_option_res SwitchOption(Call call, string option)
    {
        if (!GameOptions.Contains(option))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        var options = call.Player.Options;
        if (!options.Remove(option))
            options.Add(option);
        return new() { _0 = Profile(call.Player) };
    }

    [Handler]
    static user.user_achieve_level_up_res RaiseAchievementLevel(Call call)
    {
        var player = call.Player;
        var step = call.Tables.Where((rk.LevelExp row) => (row.LVEXP_KEY, row.LEVEL), ("ACHIEVEMENT", player.AchievementLevel))
            .FirstOrDefault();
        if (step == null || player.AchievementExp < step.EXP || !player.CanPay(new(step.COST_TYPE!, step.COST_VALUE)))
            return default;
        player.Pay(step.COST_TYPE!, step.COST_VALUE);
        player.AchievementExp -= step.EXP;
        player.AchievementLevel++;
        player.RefreshSheet();
        return new() { _0 = true, _1 = HeroCalls.Power(player, player.MainHero) };
    }

    // Grants the reward of a VIP level. The resource "VRL" stores the highest level whose reward was claimed.
    [Handler]
    static user.receive_vip_reward_res TakeVipReward(Call call, int level)
    {
        var (player, origin) = (call.Player, new Origin("VIP", level));
        if (level > player.VipLevel || level != player.Balance("VRL") + 1)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        player.Grant(new("VRL", 1), origin);
        player.Get<VipCard>().SendRewards(level);
        return new() { _0 = true };
    }

    // Always answers that the feature is available, because this server never disables any.
    [Handler]
    static user.check_contents_block_res Check(Call call, string contents) => default;

    public static rk.UserInfo Profile(Player player)
    {
        string Refuses(string option) => player.Options.Contains(option) ? "Y" : "N";
        return new()
        {
            USER_SEQ = player.UserSeq,
            USER_NAME = player.Name,
            PID = player.Pid,
            WORLD_ID = player.WorldId,
            CREATE_AT = player.CreatedAt,
            // Dolls may never have logged in.
            LAST_LOGIN_AT = Math.Max(player.LastLoginAt, player.CreatedAt),
            LAST_LOGOUT_AT = player.LastLogoutAt,
            ACCOUNT_LV = player.Level,
            ACCOUNT_EXP = player.Exp,
            ACCOUNT_MAX_EXP = player.Level * 100,
            VIP_LV = player.VipLevel,
            VIP_EXP = player.Read<VipCard>().Points,
            ACHIEVE_LV = player.AchievementLevel,
            ACHIEVE_EXP = player.AchievementExp,
            DEBUG_MODE = "N",
            IS_ONLINE = player.IsPresent,
            MAIN_UNIT = player.MainHero is { } hero ? HeroCalls.Record(player, hero) : null,
            REJECT_PARTY = Refuses("REJECT_PARTY"),
            REJECT_GUILD = Refuses("REJECT_GUILD"),
            REJECT_WHISPER = Refuses("REJECT_WHISPER"),
            GUILD_SEQ = player.Read<GuildMembership>().GuildSeq,
        };
    }

    /// <summary>Returns the profile that other players may see. It omits the account id.</summary>
    public static rk.UserInfo PublicProfile(Player player)
    {
        var profile = Profile(player);
        profile.PID = null;
        return profile;
    }

    // Describes a hero including its equipped items, because the client can't request another player's items
    // separately.
    static rk.UnitInfo? HeroOf(Player player, Predicate<Hero> wanted)
    {
        if ((player.Heroes.Find(wanted) ?? player.MainHero) is not { } hero)
            return null;
        var (record, bag) = (HeroCalls.Record(player, hero), player.Read<Bag>());
        var worn = bag.WornIn(hero, bag.ActiveSet(hero)).Concat(bag.WornIn(hero, Bag.CollectionSet)).ToList();
        record.ITEM_LIST = BagCalls.Records(player, worn.Concat(worn.SelectMany(bag.HeldBy)));
        record.ITEM_OPT_LIST = BagCalls.SlotRecords(player, worn);
        return record;
    }
}
