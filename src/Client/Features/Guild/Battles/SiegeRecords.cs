using Larkfield;

namespace rk;

// Display properties of sieges and the phases of a siege round. Computed from the game's clock at each read.

public partial class GuildCastle
{
    static GuildDataManager? Guilds => MainDataManager.getGuildDataManager();

    public bool IS_SELECTED => Guilds?.SELECTED_CASTLE_IDX == CASTLE_IDX;
    public GuildSiegeCastleInfo SIEGE_CASTLE_INFO => Guilds?.GetSiegeCastleInfo(CASTLE_IDX) ?? new() { CASTLE_IDX = CASTLE_IDX };
}

public partial class GuildSiege
{
    /// <summary>Whether the siege is running, so that players can enter it.</summary>
    public bool UUID_DP => !string.IsNullOrEmpty(UUID) && string.IsNullOrEmpty(RESULT);
    public string EMBLEM_SPRITE_NAME => Emblem.SpriteOf(EMBLEM_IDX);

    /// <summary>The result of the siege as text. A guild that has no result when the siege is over counts as the
    /// loser.</summary>
    public string RESULT_DP => RESULT switch
    {
        "WIN" => L.T("[47FF8CFF][승][-]") ?? "",
        "LOSE" => L.T("[FF4747FF][패][-]") ?? "",
        null or "" when IsOver => L.T("[FF4747FF][패][-]") ?? "",
        _ => "",
    };

    static bool IsOver
    {
        get
        {
            var end = DateTime.MaxValue;
            MainDataManager.getGuildDataManager()?.GetSiegeTime(out _, out end, out _);
            return TimerUtil.getServerDateTime() > end;
        }
    }
}

public partial class GuildSiegeBidInfo
{
    static GuildDataManager? Guilds => MainDataManager.getGuildDataManager();

    public GuildCastle? CASTLE => MainDataProvider.getGuildCastleProvider()?.getInfo(CASTLE_IDX);

    /// <summary>The player's own guild.</summary>
    public Guild? GUILD => Guilds?.getUserGuild();
    public bool IS_BIDDED => BID_VALUE > 0;
    public bool IS_BID_CASTLE => CASTLE_IDX == Guilds?.SELECTED_CASTLE_IDX;
    public bool IS_BID_PERIOD => Guilds?.IsBidTime() == true;
    public bool ALREADY_BID_RESULT => !IS_BID_PERIOD && TimerUtil.getServerDateTime() > Guilds?.GetBidResultTime();

    /// <summary>Whether the player's guild owns a castle.</summary>
    public bool IS_ONWER => Guilds?.GetCastleIdxBySiegeGuild(Session.vsession?.userInfo?.GUILD_SEQ ?? 0) is > 0;

    /// <summary>Whether the guild may bid. It may not if it has already bid or owns a castle.</summary>
    public bool MAY_BID => !IS_BIDDED && !IS_ONWER;

    /// <summary>Whether today's siege is over, and guilds can't bid for the next one yet.</summary>
    public bool IS_WAIT_NEXT_BID
    {
        get
        {
            if (IS_BID_PERIOD || Guilds is not { } guilds)
                return false;
            guilds.GetTodaySiegeTime(out _, out var end, out _);
            return TimerUtil.getServerDateTime() > end;
        }
    }
}

public partial class GuildSiegeCastleInfo
{
    static GuildDataManager? Guilds => MainDataManager.getGuildDataManager();
    static long Unix(DateTime time) => VLUtil.ToUnixTime(time.ToUniversalTime());

    public GuildCastle? CASTLE => castle ??= MainDataProvider.getGuildCastleProvider()?.getInfo(CASTLE_IDX);
    public string DP_GUILD_MASTER_NAME
        => GUILD_SEQ <= 0 || string.IsNullOrEmpty(MASTER_NAME) ? "" : Texts.Fill("성주 : {0}", MASTER_NAME);
    public string DP_GUILD_NAME => GUILD_SEQ > 0 ? GUILD_NAME ?? "" : "";
    public string DP_CASTLE_EFFECT => CASTLE is { } row ? Texts.Fill("고대 왕의 던전 {0} 지역 입장", row.REGION_NAME) : "";
    public string EMBLEM_SPRITE => Emblem.SpriteOf(EMBLEM_IDX);
    public bool IS_SIEGE_TIME => Guilds?.IsSiegeTime() == true;

    /// <summary>Whether the player can enter the siege: the guild takes part in it, entry is open, and the castle
    /// hasn't changed owner since entry opened.</summary>
    public bool IS_ENTER_AVAIL
    {
        get
        {
            if (Guilds is not { } guilds)
                return false;
            guilds.GetSiegeTime(out _, out var end, out var enter);
            var now = TimerUtil.getServerDateTime();
            return enter <= now && now <= end && U_AT <= Unix(enter) && guilds.GetMySiegeInfo()?.CASTLE_IDX == CASTLE_IDX;
        }
    }

    /// <summary>Whether the siege period is running, but the castle has no attackers or has already been
    /// taken.</summary>
    public bool ALREADY_SIEGE_END
    {
        get
        {
            if (!IS_SIEGE_TIME || Guilds is not { } guilds)
                return false;
            guilds.GetSiegeTime(out var start, out _, out _);
            return guilds.GetSiegeGuildList(guilds.SELECTED_CASTLE_IDX) is null or [] or [{ CAMP: 1 }] || U_AT > Unix(start);
        }
    }
}
