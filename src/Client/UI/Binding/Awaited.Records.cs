namespace rk;

// What the records will look up. Each goes when the real one arrives.

public partial class PartyUserInfo
{
    public Hero? LEADER_HERO { get; set; }
}

public partial class UserInfo
{
    public Stage? CURRENT_STAGE { get; set; }
}
