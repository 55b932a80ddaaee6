namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: AwStoneLevelupPopup, PvpLevelupPopup

public partial class UnitDataManager
{
    public rk.UnitUniqPassive? getEquippedUniqPassive() => null;

    public void loadUnitUniqPassive(Action? cb)
        => RC.unit.get_all_uniq_passive(Server, OnReply<RC.unit.get_all_uniq_passive_res>(_ => cb?.Invoke()));
}

// Layouts to come: UnitTitleListPopup

public partial class HeroDetailEquipController : Component
{
    public void showOtherUserItemInfo(rk.UserItem ui) => Awaited.Tell();
}
