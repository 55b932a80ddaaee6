using Larkfield;

namespace rk;

/// <summary>A player's profile. It is used for the player's own profile and for other players in friend, guild, party
/// and ranking replies. CREATE_AT, LAST_LOGIN_AT and LAST_LOGOUT_AT are Unix timestamps in seconds.</summary>
public partial class UserInfo
{
    UnitInfo? leader_unit_info;
    public Guild? SELECT_USER_GUILD_INFO { get; set; }
    public RankInfo? SELECT_USER_ARENA_RANK { get; set; }
    public RankInfo? SELECT_USER_FIELD_RANK { get; set; }
    public string? PARTY_MEMBER_GUILD_NAME { get; set; }
    [ClientState] public int GUILD_RVR_WIN_CNT, GUILD_RVR_DRAW_CNT, GUILD_RVR_LOSE_CNT;

    public string? USER_NAME;
    public long USER_SEQ;
    public string? PID, TOKEN, COMMON_LOG;
    public int OS;
    public string? JOINED_COUNTRY;
    public long CREATE_AT, LAST_LOGIN_AT, LAST_LOGOUT_AT;
    public int WORLD_ID;
    public string? STR_CREATE_AT, STR_LAST_LOGIN_AT, STR_LAST_LOGOUT_AT;
    public int ACCOUNT_LV, ACCOUNT_EXP, ACCOUNT_MAX_EXP, VIP_LV, VIP_EXP, ACHIEVE_LV, ACHIEVE_EXP;
    public string? DEBUG_MODE;
    public long GUILD_SEQ;
    public DateTime GUILD_JOIN_AT;
    public UnitInfo? MAIN_UNIT;
    public bool IS_ONLINE;
    public long PLAY_TIME;
    public string? REJECT_PARTY, REJECT_GUILD, REJECT_WHISPER;
}

/// <summary>The amount of one resource that the player owns.</summary>
public partial class UserResource
{
    public string LT_NAME { get; set; } = "";

    public long USER_SEQ;
    public string? RESOURCE_TYPE;
    public long FREE_AMT, CASH_AMT, ALL_AMT;
    public DateTime LAST_U_AT;
}

/// <summary>A resource such as a currency, with its names, icon and maximum (table USER_RESOURCE_TYPE).</summary>
public class UserResourceType
{
    public string? RESOURCE_TYPE, RESOURCE_NAME, COOLTIME_KEY, USE_CASH, SPRITE_NAME;
    public int DEFAULT_VALUE;
    public long MAX_VALUE;
    public string? TARGET, DESC;
}

/// <summary>The server's configuration file: versions, feature switches, addresses and the maintenance
/// notice.</summary>
public class ServerInfo
{
    public string? MIN_VERSION, MAX_VERSION, GUEST_YN, TALK_YN, CHANNEL_YN, VOICETALK_YN, STOREKIT_YN;
    public string? FAKEAD_YN, WITHDRAW_TEXT_YN, FLATRATE_YN, APPSTORE_BUILD_YN, NOTIFY_YN, NOTIFY_MESSAGE;
    public string? MARKET_URL, GAME_ZONE, HALVERN_SZONE, HALVERN_SLOG_YN, SERVER_ADDR, MANIFEST_URL;
}

/// <summary>The info server's reply about this device: whitelist status and graphics options.</summary>
public class CheckResultInfo
{
    public int CODE;
    public string? MAX_GRAPHIC_OPTION_YN, GRAPHIC_OPTION, INIT_MOVIE_YN;
    public int DEVICE_FRAME;
}

/// <summary>The text, start and end of a server maintenance.</summary>
public class CheckInfo
{
    public bool IS_ENABLE;
    public string? CHECK_TEXT, CHECK_START_AT, CHECK_END_AT;
}

/// <summary>All game worlds, and the player's characters in them.</summary>
public class WorldListInfo
{
    public WorldInfo[]? AllWorldList;
    public UserWorldInfo[]? UserWorldList;
}

/// <summary>A game world in the world list.</summary>
public partial class WorldInfo
{
    public UserWorldInfo? USER_WORLD_INFO { get; set; }
    public bool SELECTED_WORLD { get; set; }

    public int WORLD_ID;
    public string? WORLD_NAME;
    public int WORLD_LIMIT, INTEGRATED_WORLD_ID;
    public string? WORLD_STATUS, CHECK_MESSAGE;
    public int WORLD_CONNECTED_TOTAL, WORLD_CONNECTED_PLAY, WORLD_CONNECTED_READY;
    public string? WORLD_GAME_SERVER, WORLD_REDIS_DATA_SERVER, WORLD_REDIS_DATA_SERVER_MASTERNAME;
    public string? WORLD_REDIS_BROADCAST_SERVER, WORLD_REDIS_BROADCAST_SERVER_MASTERNAME, STR_WORLD_STATUS;
    public float PERCENT;
}

/// <summary>The player's character in a game world.</summary>
public class UserWorldInfo
{
    public string? ID;
    public int WORLD_ID;
    public long USER_SEQ;
    public string? USER_NAME, WORLD_GAME_SERVER;
}

/// <summary>The name and id of a character. The server replies with them when the player checks a name or creates a
/// character.</summary>
public class UserNameInfo
{
    public long USER_SEQ;
    public string? USER_NAME;
    public int WORLD_ID;
}

/// <summary>The reply with the game server's address. RESULT is "CHECK" during maintenance, and DATA is then a
/// notice.</summary>
public class Result
{
    public string? RESULT, DATA;
}

/// <summary>The game world in which a linked account last played.</summary>
public partial class UserLastLoginInfo
{
    public string? WORLD_NAME, USER_NAME;
    public DateTime LAST_LOGIN_AT;
}

/// <summary>The names of resource files with their hashes.</summary>
public class HashKey
{
    public Dictionary<string, string>? HASH_INFO;
}
