using rk;

namespace Larkfield.LocalWorld;

/// <summary>The worlds that the login screen offers. There is one for each status that it can show, such as full or
/// under maintenance.</summary>
static class Worlds
{
    public const string Maintenance = "CHECK", Full = "포화";

    /// <summary>The world to which all guilds and castles belong. The players of every world share them, because without the
    /// guilds of the dolls, who live in this world, the story can't go on.</summary>
    public const int OfGuilds = 1;

    const int Room = 2000;

    public static readonly WorldInfo[] All =
    [
        Make(1, "종달새 들판", "RECOMMEND", "쾌적", 240),
        Make(2, "등불 언덕", "NORMAL", "보통", 900),
        Make(3, "안개 나루", Maintenance, "점검", 0, @"안개 나루는 점검 중입니다.\n다른 서버를 이용해 주세요."),
        Make(4, "황금 갈대숲", "NORMAL", Full, Room),
    ];

    public static WorldInfo? Find(int id) => Array.Find(All, w => w.WORLD_ID == id);

    // Describes a world. The client shows `\n` in the notice as a line break.
    static WorldInfo Make(int id, string name, string status, string crowd, int players, string notice = "") => new()
    {
        WORLD_ID = id,
        INTEGRATED_WORLD_ID = id,
        WORLD_NAME = name,
        WORLD_STATUS = status,
        STR_WORLD_STATUS = crowd,
        CHECK_MESSAGE = notice,
        WORLD_LIMIT = Room,
        WORLD_CONNECTED_TOTAL = players,
        WORLD_CONNECTED_PLAY = players,
        PERCENT = 100f * players / Room,
    };
}
