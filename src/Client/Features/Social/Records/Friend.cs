using System.Globalization;
using Larkfield;

namespace rk;

// Display properties of a friend.
public partial class Friend
{
    public Hero? MAIN_HERO => FR_MAIN_UNIT?.HERO is { } hero ? MainDataProvider.getHeroProvider()?.getInfo(hero.HERO_IDX) : null;
    public string? LAST_LOGIN_DP => USER_INFO?.LAST_LOGIN_AT_DP;
    public bool CAN_SEND_FRIENDSHIP_POINT => FP_RESET_AT < TimerUtil.getServerDateTime();

    public bool IN_PARTY => MainDataManager.getPartyDataManager()?.getPartyMemberList()
        ?.Exists(member => member.USER_INFO?.USER_SEQ == FR_USER_SEQ) == true;

    public int FRIEND_LIST_SORT_IDX => USER_INFO?.USER_LIST_SORT_IDX ?? 0;
    public string DP_C_AT => string.Format(CultureInfo.InvariantCulture, L.T("{0:yyyy-MM-dd H:mm:ss}")!, C_AT);
    public int FRIEND_MAIN_UNIT_LV => USER_INFO?.LEADER_UNIT_INFO?.LEVEL ?? 0;
}
