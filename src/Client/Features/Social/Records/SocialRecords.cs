using Larkfield;

namespace rk;

/// <summary>A mail with its attachment. If FROM_USER_SEQ is negative, the sender is the NPC with that index.</summary>
public partial class Message
{
    public long SEQ, FROM_USER_SEQ, TO_USER_SEQ;
    public string? MESSAGE_TYPE, MESSAGE, ATTACH_TYPE;
    public int ATTACH_VALUE, ATTACH_COUNT;
    public DateTime SEND_AT, CLOSE_AT;
    public string? DELETED;
    public DateTime DELETED_AT;
    public string? DELETED_TYPE;
    public long DELETED_KEY;
    public string? REL_KEY;
    public long REL_ID;
    public int BELONG_HERO_IDX;
    public string? FROM_USER_NAME;
}

/// <summary>The mailbox. The class is empty, because no data of this type are ever sent.</summary>
public class Post;

/// <summary>A message in the chat window.</summary>
public partial class ChatMsg
{
    [ClientState] public string? CHAT_TYPE, CHANNEL, MESSAGE, MESSAGE_URL;
    [ClientState] public long USER_SEQ;
    [ClientState] public string? CHAT_EMOTICON_KEY;
    string channel_name = "";
}

/// <summary>A chat emoticon, or the thumbnail of an emoticon group (table EMOTICON).</summary>
public partial class Emoticon
{
    public string? THUMB_TYPE, EMOTICON_TYPE, EMOTICON_KEY;
    public int POS_X, POS_Y, WIDTH, HEIGHT, ANIM_COUNT, ANIM_SPEED;
    public string? EMOTICON_PATH;
}

/// <summary>The player's relation to another player.</summary>
public partial class Friend
{
    public long USER_SEQ, FR_USER_SEQ;
    public string? FR_NAME, ROUTE, STATUS;
    public DateTime C_AT, U_AT, FP_RESET_AT;
    public UserInfo? FR_USER_INFO;
    public UnitInfo? FR_MAIN_UNIT;

    /// <summary>"Y" while the friend is selected for a new group talk, else "N".</summary>
    public string IS_GROUP_TALK_CHECKED { get; set; } = "N";
    public UserInfo? USER_INFO { get; set; }
}

/// <summary>How many friends and friend requests the player has, for the in-game messenger. Computed in
/// `Talk.cs`.</summary>
public partial class Talk;

/// <summary>A text message in a chat room of the in-game messenger.</summary>
public partial class TalkMsg
{
    public string? ROOM_ID;
    public long WRITER_SEQ, C_AT;
    public string? MSG, MSG_TYPE;
}

/// <summary>A member of a talk room, with the room's title and type.</summary>
public class TalkRoom
{
    public long USER_SEQ;
    public string? ROOM_ID, TITLE, ROOM_TYPE;
    public long LAST_AT;
    public string? USER_NAME, USER_HERO_SPRITE;
}

/// <summary>A talk room with its newest message.</summary>
public partial class TalkRoomMsg
{
    public string? ROOM_ID, MSG;
    public long WRITER_SEQ;
    public string? WRITER_HERO_SPRITE;
    public long C_AT;
    public string? TITLE;
    public int NO_READ;
    public string? ROOM_TYPE;
    public DateTime LAST_AT;
}

/// <summary>The player's membership of a chat room.</summary>
public class USER_TALK
{
    public long USER_TALK_SEQ, USER_SEQ;
    public string? ROOM_ID;
    public long LAST_VIEW_INDEX;
    public string? LEAVE_YN;
    public DateTime C_AT, U_AT;
}

/// <summary>A player's name and ids, and the game world in which he plays.</summary>
public class BASIC_USER_INFO
{
    public string? PID;
    public int WORLD_ID;
    public long USER_SEQ;
    public string? USER_NAME, WORLD_NAME;
}

/// <summary>A message of the publisher's messenger. An empty class: only its type is used.</summary>
public class HVTalkMessage;

/// <summary>A room of the publisher's messenger. An empty class: only its type is used.</summary>
public class HVTalkRoom;

/// <summary>A member of a voice room.</summary>
public class VoiceSeat
{
    public long USER_SEQ;
    public bool SPEAK, MAY_SPEAK;
}
