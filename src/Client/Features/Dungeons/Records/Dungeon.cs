using Larkfield;

namespace rk;

public partial class Dungeon
{
    public string MODE_TYPE => "DUNGEON";
}
