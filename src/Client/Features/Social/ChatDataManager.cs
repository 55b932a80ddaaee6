using vw;

namespace Larkfield;

/// What was said, the latest lines of it.
public partial class ChatDataManager : DataManager
{
    const int LinesKept = 200;

    readonly Queue<rk.ChatMsg> history = new();

    public event EventManager.VoidDelegate? onChatMsg;

    public IReadOnlyCollection<rk.ChatMsg> History => history;

    public void AddMsg(SessionMessage m) => Add(new()
    {
        CHAT_TYPE = m.Type,
        MESSAGE = m.Msg,
        MESSAGE_URL = m.StringValue,
        CHANNEL = m.StringValue2,
        USER_SEQ = m.IntValue,
        CHAT_EMOTICON_KEY = m.StringValue3,
    });

    /// A notice that was shown on a banner.
    public void AddMsgNoticeOnly(SessionMessage m) => Add(new() { CHAT_TYPE = m.Type, CHANNEL = "NT", MESSAGE = m.StringValue2 });

    void Add(rk.ChatMsg line)
    {
        history.Enqueue(line);
        if (history.Count > LinesKept)
            history.Dequeue();
        onChatMsg.Raise();
    }
}
