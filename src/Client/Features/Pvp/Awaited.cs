namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class PvpDataManager
{
    public bool checkLeagueEnd(string rank_type) => false;
}
