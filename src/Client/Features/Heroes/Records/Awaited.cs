namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class UniquePassive
{
    public bool IS_MAKABLE => false;
}
