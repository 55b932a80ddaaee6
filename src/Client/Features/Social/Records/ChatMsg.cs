using System.Globalization;
using Larkfield;

namespace rk;

// Display properties of a chat message.
public partial class ChatMsg
{
    const string PlayersLine = "M", EmoticonSpace = "        ", Whisper = "W";

    /// <summary>When the message came, by `Clock.RealTime`.</summary>
    internal double ReceivedAt { get; } = Clock.RealTime;

    // In a whisper, `USER_SEQ` is who receives it; otherwise it is the writer.
    bool NamesPlayer => USER_SEQ == Session.vsession?.userInfo?.USER_SEQ;
    internal bool IsWhisper => CHANNEL == Whisper;
    internal bool IsWhisperToPlayer => IsWhisper && NamesPlayer;

    /// <summary>The other player of a whisper, whoever has written it. Null for other messages.</summary>
    internal (long Seq, string Name)? Partner
        => IsWhisper && MESSAGE_URL?.Split('_', ']') is ["[url=USER", var key, ..]
            && long.TryParse(key, NumberStyles.Integer, CultureInfo.InvariantCulture, out var seq)
                ? (seq, LangUtil.FilterUrlex(MESSAGE_URL)) : null;

    /// <summary>The channel's name as the chat shows it. Computed on first use, because it depends on who is signed in,
    /// and then cached.</summary>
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
        Whisper => NamesPlayer ? "[FROM]" : "[TO]",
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

    /// <summary>The channel's name and the link to a player or item; empty without a link.</summary>
    public string DP_MESSAGE_URL => string.IsNullOrEmpty(MESSAGE_URL) ? "" : $"{CHANNEL_NAME} {MESSAGE_URL}";

    /// <summary>The whole text of the message. If it has an emoticon, spaces in the text leave room for the
    /// picture.</summary>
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
    /// <summary>The key that stands for the emoticon in a chat message.</summary>
    public string KEY => $"{EMOTICON_TYPE}_{EMOTICON_KEY}";

    /// <summary>All emoticons of the group to which this one belongs, without the group's thumbnail.</summary>
    public List<Emoticon> EMOTICON_LIST => MainDataProvider.getEmoticonProvider()?.getList()
        .FindAll(row => row.THUMB_TYPE != "THUMBNAIL" && row.EMOTICON_TYPE == EMOTICON_TYPE) ?? [];
}
