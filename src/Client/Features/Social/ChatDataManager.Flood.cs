namespace Larkfield;

// Flood control: temporarily blocks players who send too many chat messages. Times are in seconds since the program's
// start.
public partial class ChatDataManager
{
    /// <summary>Whether the player is blocked now because he has sent too many messages. Each channel, and each
    /// recipient of private messages, has its own entry.</summary>
    public readonly Dictionary<string, bool> ChatFBTypeDic = [];
    public readonly Dictionary<string, int> ChatFBStartTimeDic = [];
    public readonly Dictionary<string, List<int>> ChatFBTimeListDic = [];

    /// <summary>Returns whether the player can send a chat message now, and counts it if so. `key` stands for the
    /// channel and recipient. If the player is already blocked, `LeftTime` receives the remaining seconds.</summary>
    public bool CheckChatCountAdd(string key, int time, int forbidden_time, int be_forbidden_cnt, out int LeftTime)
    {
        LeftTime = 0;
        ChatFBStartTimeDic.TryAdd(key, 0);
        if (ChatFBTypeDic.TryGetValue(key, out var isBlocked))
        {
            if (isBlocked)
            {
                LeftTime = forbidden_time - Math.Abs(ChatFBStartTimeDic[key] - time);
                if (LeftTime > 0)
                    return false;
                (ChatFBTypeDic[key], ChatFBStartTimeDic[key], LeftTime) = (false, 0, 0);
                ChatFBTimeListDic.Clear();
            }
            else if (ChatFBTimeListDic.TryGetValue(key, out var sent))
            {
                sent.RemoveAll(at => Math.Abs(at - time) > forbidden_time);
                if (sent.Count >= be_forbidden_cnt)
                {
                    if (be_forbidden_cnt >= 2)
                        (ChatFBTypeDic[key], ChatFBStartTimeDic[key]) = (true, time);
                    return false;
                }
            }
        }
        ChatFBTypeDic.TryAdd(key, false);
        VLUtil.AddDicList(ChatFBTimeListDic, key, time);
        return true;
    }

    /// <summary>Whether enough time has passed since the player's last advertisement to send another one. If so, stores
    /// `time` as the time of the new one.</summary>
    public bool CheckAdsCountAdd(string key, int time, int forbidden_time, out int LeftTime)
    {
        LeftTime = ChatFBStartTimeDic.TryGetValue(key, out var last) ? forbidden_time - Math.Abs(last - time) : 0;
        if (LeftTime > 0)
            return false;
        ChatFBStartTimeDic[key] = time;
        return true;
    }
}
