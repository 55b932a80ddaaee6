namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class Pvp
{
    public int DP_TRY_COUNT => 0;
    public string IS_FREE_PASS => "";
}
