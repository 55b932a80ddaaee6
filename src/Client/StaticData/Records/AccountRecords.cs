using Larkfield;

namespace rk;

/// <summary>A player's profile: one's own, or another player's inside friend, guild, party and ranking replies.
/// CREATE_AT, LAST_LOGIN_AT and LAST_LOGOUT_AT are Unix seconds.</summary>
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

/// <summary>What the player holds of one resource.</summary>
public partial class UserResource
{
    public string LT_NAME { get; set; } = "";

    public long USER_SEQ;
    public string? RESOURCE_TYPE;
    public long FREE_AMT, CASH_AMT, ALL_AMT;
    public DateTime LAST_U_AT;
}

/// <summary>A resource: its names, icon and cap (table USER_RESOURCE_TYPE).</summary>
public partial class UserResourceType
{
    public string? RESOURCE_TYPE, RESOURCE_NAME, COOLTIME_KEY, USE_CASH, SPRITE_NAME;
    public int DEFAULT_VALUE;
    public long MAX_VALUE;
    public string? TARGET, DESC;
}

/// <summary>The server's configuration file: versions, switches, addresses and the maintenance notice.</summary>
public partial class ServerInfo
{
    public string? MIN_VERSION, MAX_VERSION, GUEST_YN, TALK_YN, CHANNEL_YN, VOICETALK_YN, STOREKIT_YN;
    public string? FAKEAD_YN, WITHDRAW_TEXT_YN, FLATRATE_YN, APPSTORE_BUILD_YN, NOTIFY_YN, NOTIFY_MESSAGE;
    public string? MARKET_URL, GAME_ZONE, HALVERN_SZONE, HALVERN_SLOG_YN, SERVER_ADDR, MANIFEST_URL;
}

/// <summary>What the info server says about this device: white list and graphics.</summary>
public partial class CheckResultInfo
{
    public int CODE;
    public string? MAX_GRAPHIC_OPTION_YN, GRAPHIC_OPTION, INIT_MOVIE_YN;
    public int DEVICE_FRAME;
}

/// <summary>A maintenance notice.</summary>
public partial class CheckInfo
{
    public bool IS_ENABLE;
    public string? CHECK_TEXT, CHECK_START_AT, CHECK_END_AT;
}

/// <summary>All worlds, and the player's characters on them.</summary>
public partial class WorldListInfo
{
    public WorldInfo[]? AllWorldList;
    public UserWorldInfo[]? UserWorldList;
}

/// <summary>One world of the world list.</summary>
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

/// <summary>The player's character on one world.</summary>
public partial class UserWorldInfo
{
    public string? ID;
    public int WORLD_ID;
    public long USER_SEQ;
    public string? USER_NAME, WORLD_GAME_SERVER;
}

/// <summary>A new or existing character: the reply of the name check.</summary>
public partial class UserNameInfo
{
    public long USER_SEQ;
    public string? USER_NAME;
    public int WORLD_ID;
}

/// <summary>Where the game proxy is: an address, or "CHECK" with a notice.</summary>
public partial class Result
{
    public string? RESULT, DATA;
}

/// <summary>Where a linked account last played.</summary>
public partial class UserLastLoginInfo
{
    public string? WORLD_NAME, USER_NAME;
    public DateTime LAST_LOGIN_AT;
}

/// <summary>Resource names and their hashes.</summary>
public partial class HashKey
{
    public Dictionary<string, string>? HASH_INFO;
}
