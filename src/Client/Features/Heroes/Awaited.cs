namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: AwStoneLevelupPopup, PvpLevelupPopup


public partial class HeroDetailEquipController : Component
{
    public void showOtherUserItemInfo(rk.UserItem ui) => Awaited.Tell();
}
