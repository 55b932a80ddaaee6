using vw;

namespace Larkfield;

/// <summary>Stores chat messages and announcements, and does the flood control. The chat's screen sends the player's
/// messages.</summary>
public partial class ChatDataManager : DataManager
{
    const int LinesKept = 200;

    /// <summary>Keeps the latest entries. `LastIdx` counts all entries ever added, so a reader can remember it to find
    /// the new ones later.</summary>
    public sealed class FixedSizedQueue<T>(int limit)
    {
        readonly Queue<T> entries = new();
        readonly object gate = new();

        public long LastIdx { get; set; }
        public int Limit { get; set; } = limit;

        public void Enqueue(T obj)
        {
            entries.Enqueue(obj);
            LastIdx++;
            lock (gate)
                while (entries.Count > Math.Max(0, Limit))
                    entries.Dequeue();
        }

        /// <summary>Returns a copy of the queue, with the oldest entry first.</summary>
        public T[] ToArray() => [.. entries];
    }

    public FixedSizedQueue<rk.ChatMsg> message_list = new(LinesKept);
    public rk.ChatMsg? LastMsg;

    // The latest whisper to the player, or null if he has whispered since.
    rk.ChatMsg? unanswered;

    // When the player last closed the chat, by `Clock.RealTime`.
    double seenAt;

    public event EventManager.VoidDelegate? onChatMsg, onSelectEmoticon;

    public override void Init()
    {
        message_list = new(LinesKept);
        base.Init();
    }

    // --- Messages from the server

    /// <summary>Adds a player's message, and removes markup tags from its text and name.</summary>
    public void AddMsg(SessionMessage m)
    {
        var line = new rk.ChatMsg
        {
            CHAT_TYPE = m.Type,
            MESSAGE = PlainText.Of(m.Msg),
            MESSAGE_URL = WithPlainName(m.StringValue),
            CHANNEL = m.StringValue2,
            USER_SEQ = m.IntValue,
            CHAT_EMOTICON_KEY = m.StringValue3,
        };
        // Only a whisper counts as an answer: who is talking to others may not even have seen this one.
        if (line.IsWhisper)
            unanswered = line.IsWhisperToPlayer ? line : null;
        Add(line);
    }

    /// <summary>Whether the message is a whisper to the player that has come since he last closed the chat.</summary>
    internal bool IsUnseen(rk.ChatMsg line) => line.IsWhisperToPlayer && line.ReceivedAt > seenAt;

    /// <summary>Called when the player closes the chat: he has seen all that it showed.</summary>
    internal void MarkSeen() => seenAt = Clock.RealTime;

    /// <summary>Returns the latest whisper to the player, and null from then on. Null if he has whispered since.</summary>
    internal rk.ChatMsg? TakeUnanswered()
    {
        var whisper = unanswered;
        unanswered = null;
        return whisper;
    }

    public void AddMsgSystemOnly(SessionMessage m)
    {
        if (Announce(m.IntValue, (m.StringValue ?? "").Split(',')) is { } text)
            Add(new() { CHAT_TYPE = m.Type, CHANNEL = "ST", MESSAGE = text, USER_SEQ = m.IntValue });
    }

    /// <summary>Adds a notice to the chat that was also shown on a banner. A banner may come again and again while it holds true;
    /// the chat then keeps one line.</summary>
    public void AddMsgNoticeOnly(SessionMessage m)
    {
        const double longest = 600;   // Later, it is news again.
        if (Array.FindLast(message_list.ToArray(), line => line.CHANNEL == "NT") is not { } last || last.MESSAGE != m.StringValue2
            || Clock.RealTime - last.ReceivedAt > longest)
            Add(new() { CHAT_TYPE = m.Type, CHANNEL = "NT", MESSAGE = m.StringValue2, CHAT_EMOTICON_KEY = "" });
    }

    /// <summary>Adds an advertisement: a party that seeks members, or a player who seeks a party.</summary>
    public void AddMsgAdsOnly(SessionMessage m)
    {
        var parts = (m.StringValue ?? "").Split(':');
        for (var i = 1; i < parts.Length; i++)
            if (parts[i] == "STAGE_TYPE_NAME")
            {
                var stage = MainDataProvider.getStageProvider()?.getInfo(m.IntValue2);
                parts[i] = $"{stage?.STAGE_TYPE_LT}:{stage?.STAGE_NAME}";
            }
        if (Announce(m.IntValue, parts[1..]) is not { } text)
            return;
        var line = new rk.ChatMsg
        {
            CHAT_TYPE = m.Type, CHANNEL = "ADS", MESSAGE = text, MESSAGE_URL = WithPlainName(parts[0]), USER_SEQ = m.IntValue,
        };
        if (m.StringValue2 is "IV" or "PT")
            line.CHANNEL_NAME = L.T(m.StringValue2 == "IV" ? "[개인홍보]" : "[파티홍보]")!;
        Add(line);
    }

    // Returns the text of an announcement, or null if the code is unknown or values are missing. A value may be a link
    // to an item.
    static string? Announce(int code, string[] values)
    {
        if (!RkMessages.MsgString.TryGetValue(code, out var format))
            return null;
        try
        {
            return string.Format(format, [.. values.Select(WithPlainName)]);
        }
        catch (FormatException)
        {
            return null;
        }
    }

    // Makes a link safe to show. Its target comes from the server, but its text is a player's name, so markup tags are
    // removed from that.
    static string? WithPlainName(string? link)
    {
        const string opening = "[url=", closing = "[/url]";
        if (link == null || !link.StartsWith(opening, StringComparison.Ordinal) || link.IndexOf(']') is not (>= 0 and var end))
            return PlainText.Of(link);
        var name = link[(end + 1)..];
        if (name.EndsWith(closing, StringComparison.Ordinal))
            name = name[..^closing.Length];
        return $"{link[..(end + 1)]}{PlainText.Of(name)}{closing}";
    }

    void Add(rk.ChatMsg line)
    {
        message_list.Enqueue(line);
        LastMsg = line;
        onChatMsg.Raise();
    }

    public rk.ChatMsg? getLastChat() => LastMsg;

    /// <summary>Returns the chat messages that were added after the message with the number `lastIdx`, oldest
    /// first.</summary>
    public List<rk.ChatMsg> getMessageList(long lastIdx)
    {
        List<rk.ChatMsg> all = [.. message_list.ToArray()];
        var newCount = (int)(message_list.LastIdx - lastIdx);
        return newCount < message_list.Limit ? all[Math.Max(0, all.Count - Math.Max(0, newCount))..] : all;
    }
}
