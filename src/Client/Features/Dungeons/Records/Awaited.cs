using Larkfield;

namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class Challenge
{
    public int DP_TRY_COUNT => 0;
    public bool CAN_CHARGE => false;
    public int CHALLENGE_EXP => 0;
    public bool ADMISSION => false;
    public bool IS_OPEN => false;
    public UserTryCnt USER_TRY_CNT => new();
    public UserTryCnt CHARGE_TRY_CNT_INFO => new();
}

public partial class UserTryCnt
{
    public Product? RETRIEVE_PRODUCT_CASH => cash_prd;
    public Product? RETRIEVE_PRODUCT_GOLD => gold_prd;
}
