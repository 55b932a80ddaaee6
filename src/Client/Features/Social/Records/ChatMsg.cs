using Larkfield;

namespace rk;

// Display properties of a chat line.
public partial class ChatMsg
{
    const string PlayersLine = "M", EmoticonSpace = "        ";

    /// <summary>The channel as the line shows it. It is worked out at the first read and then cached, for it depends on
    /// who is signed in.</summary>
    public string CHANNEL_NAME
    {
        get
        {
            if (channel_name.Length == 0 && NameOfChannel() is { } name)
                channel_name = L.T(name)!;
            return channel_name;
        }
        set => channel_name = value;
    }

    string? NameOfChannel() => CHANNEL switch
    {
        "WD" => "[월드]",
        "W" => USER_SEQ == Session.vsession?.userInfo?.USER_SEQ ? "[FROM]" : "[TO]",
        "CH" => "[지역]",
        "CH_1002" => "[지역:심판자]",
        "CH_1001" => "[지역:구원자]",
        "GD" => "[길드]",
        "PT" => "[파티]",
        "ST" => "[시스템]",
        "ADS" => "[홍보]",
        "BT" => "[전투]",
        "NT" => "[공지]",
        _ => null,
    };

    public string DP_MESSAGE_TEXT
        => CHAT_TYPE == PlayersLine || CHANNEL is "ALL" or "ST" or "NT" or "ADS" or "BT" ? MESSAGE ?? "" : "";

    public string DP_MESSAGE_NO_URL
        => !string.IsNullOrEmpty(MESSAGE_URL) ? $"{CHANNEL_NAME} {LangUtil.FilterUrlex(MESSAGE_URL)}"
            : CHANNEL is "ST" or "NT" ? CHANNEL_NAME : "";

    /// <summary>The text with a link to its player or item.</summary>
    public string DP_MESSAGE_URL => string.IsNullOrEmpty(MESSAGE_URL) ? "" : $"{CHANNEL_NAME} {MESSAGE_URL}";

    /// <summary>The line's whole text, with room for a small emoticon.</summary>
    public string DP_MESSAGE_ONE_ST
        => CHAT_TYPE == PlayersLine || CHANNEL is "ALL" or "ST" or "ADS"
            ? $"{DP_MESSAGE_NO_URL}: {(HasEmoticon ? L.T(EmoticonSpace) : "")}{DP_MESSAGE_TEXT}"
            : CHANNEL switch
            {
                "NT" => $"{CHANNEL_NAME} {MESSAGE}",
                "BT" => DP_MESSAGE_TEXT,
                _ => "",
            };

    bool HasEmoticon => !string.IsNullOrEmpty(CHAT_EMOTICON_KEY);

    public string EMOTICON_THUMB_SPRITE_NAME
    {
        get
        {
            var type = HasEmoticon ? MainDataProvider.getEmoticonProvider()?.getEmoticonByKey(CHAT_EMOTICON_KEY!)?.EMOTICON_TYPE : null;
            return (type != null ? MainDataProvider.getTypeInfoProvider()?.getTypeInfo(type)?.SPRITE_NAME : null) ?? L.T("")!;
        }
    }
}

public partial class Emoticon
{
    /// <summary>The emoticon's key in a chat line.</summary>
    public string KEY => $"{EMOTICON_TYPE}_{EMOTICON_KEY}";

    /// <summary>The emoticons of this one's group, without the group's thumbnail.</summary>
    public List<Emoticon> EMOTICON_LIST => MainDataProvider.getEmoticonProvider()?.getList()
        .FindAll(row => row.THUMB_TYPE != "THUMBNAIL" && row.EMOTICON_TYPE == EMOTICON_TYPE) ?? [];
}
