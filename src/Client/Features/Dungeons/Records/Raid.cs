using Larkfield;

namespace rk;

public partial class Raid
{
    public string MODE_TYPE => "RAID";
}
