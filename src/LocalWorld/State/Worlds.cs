namespace Larkfield.LocalWorld;

/// One entry of the world list, named as the client's record.
sealed record World(int WORLD_ID, string WORLD_NAME, string WORLD_STATUS, string STR_WORLD_STATUS, int WORLD_CONNECTED_TOTAL, string CHECK_MESSAGE = "")
{
    public const string Maintenance = "CHECK", Full = "포화";
    const int Room = 2000;

    public int WORLD_LIMIT => Room;
    public int INTEGRATED_WORLD_ID => WORLD_ID;
    public float PERCENT => 100f * WORLD_CONNECTED_TOTAL / Room;

    /// One of each kind that the login screen knows. Line breaks of messages travel as "\n" in two characters.
    public static readonly World[] All =
    [
        new(1, "종달새 들판", "RECOMMEND", "원활", 240),
        new(2, "등불 언덕", "NORMAL", "보통", 900),
        new(3, "안개 나루", Maintenance, "점검", 0, @"안개 나루는 점검 중입니다.\n다른 월드를 이용해 주세요."),
        new(4, "황금 갈대숲", "NORMAL", Full, 2000),
    ];

    public static World? Find(int id) => Array.Find(All, w => w.WORLD_ID == id);
}
