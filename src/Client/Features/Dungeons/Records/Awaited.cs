namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class Dungeon
{
    public bool IS_OPEN => false;
    public int EXP => 0;
}

public partial class Raid
{
    public bool IS_OPEN => false;
}

public partial class Mode
{
    public int MODE_EXP => 0;
}
