namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class UnitInfo
{
    public bool HERO_INVEN_FULL => false;
    public bool HERO_COLLECTION_INVEN_FULL => false;
}
