using System.Globalization;
using Larkfield;

namespace rk;

// Display properties for the messenger's screens.

public partial class Talk
{
    static FriendDataManager? Friends => MainDataManager.getFriendDataManager();

    static int Count(string status) => Friends?.getFriendListByStatus(status).Count ?? 0;

    public int NO_READ_TALKROOM_CNT => 0;
    public int ONLINE_FR_CNT => Friends?.getOnlineFriendCnt() ?? 0;
    public string ONLINE_FR_CNT_DP => Texts.Fill("접속인원 : {0}", ONLINE_FR_CNT);
    public string FR_CNT_DP => Texts.Fill("친구 : {0} / {1} 명", Count("BOTH"), SettingProvider.GlobalSetting.FRIEND_MAX_COUNT);
    public int FR_REQUEST_CNT => Count("REQUEST");
    public int FR_REQUESTED_CNT => Count("REQUESTED");
    public int FR_REQUEST_SUM_CNT => FR_REQUESTED_CNT + FR_REQUEST_CNT;
}

public partial class TalkMsg
{
    public string USER_NAME => "";
    public string UNREAD_CNT => "";
    public string FR_UNIT_HERO_FACE => "";
    public string DATE => C_AT.ToString(CultureInfo.InvariantCulture);
    public string MSG_AT => DateTime.UnixEpoch.AddSeconds(C_AT).ToString("yy/MM/dd HH:mm", CultureInfo.InvariantCulture);
}

public partial class TalkRoomMsg
{
    public string FR_UNIT_HERO_FACE => "";
    public string MST_AT => LAST_AT.ToString("yy/MM/dd HH:mm", CultureInfo.InvariantCulture);
}
