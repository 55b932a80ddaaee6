namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: 03_Scene_Select_Hero, AwStoneLevelupPopup, PvpLevelupPopup

public partial class InitHeroController : Component
{
    public SceneObject? m_SelectEffect;
    public HeroSelectController? hsc;
}

public partial class HeroSelectController : Component
{
    public bool _HideEffect;
}

// Layouts to come: UnitTitleListPopup

public partial class HeroDetailEquipController : Component
{
    public void showOtherUserItemInfo(rk.UserItem ui) => Awaited.Tell();
}
