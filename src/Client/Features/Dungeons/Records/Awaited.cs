namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class PartyUserInfo
{
    public UserInfo? USER_INFO => UserInfo;
    public Hero? LEADER_HERO { get; set; }
}
