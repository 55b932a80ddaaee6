namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class Title
{
    public bool IS_USER_TITLE => false;
}
