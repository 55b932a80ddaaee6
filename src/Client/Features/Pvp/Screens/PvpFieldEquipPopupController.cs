namespace Larkfield;

/// The player's camp has gained a level on the battlefield: one piece of equipment becomes better.
public class PvpFieldEquipPopupController : Component
{
    public Label? TeamLevelLabel;

    protected override void OnEnabled()
    {
        if (Object.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(MainDataManager.getPvpDataManager()?.PVP_USER_EQUIP ?? new());
    }

    public void SetTeamLevel(int level)
    {
        if (TeamLevelLabel.Alive())
            TeamLevelLabel.text = $"{level}";
    }

    public void UpgradeWeapon() => UpgradeEquip("WEAPON");
    public void UpgradeBody() => UpgradeEquip("BODY");
    public void UpgradeHand() => UpgradeEquip("HAND");
    public void UpgradeLeg() => UpgradeEquip("LEG");

    public void UpgradeEquip(string type)
    {
        MainDataManager.getPvpDataManager()?.PvpFieldUpgradeEquip(type);
        PopupManager.close();
    }
}
