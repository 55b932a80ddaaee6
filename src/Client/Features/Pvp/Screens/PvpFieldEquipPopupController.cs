namespace Larkfield;

/// <summary>Lets the player choose which piece of equipment to upgrade. It opens when the player's camp has gained a
/// level on the battlefield.</summary>
public class PvpFieldEquipPopupController : Component
{
    public Label? TeamLevelLabel;

    static PvpDataManager? Manager => MainDataManager.getPvpDataManager();

    protected override void OnEnabled() => ShowLevels();

    /// <summary>Shows the levels to which the player has upgraded his weapon and armour during this PvP
    /// battle.</summary>
    public void ShowLevels()
    {
        if (Object.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(Manager?.PVP_USER_EQUIP ?? new());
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
        if (Manager?.PVP_USER_EQUIP?.IsFull(type) == true)
        {
            MainDataManager.Toast(L.T("더 좋아질 수 없습니다. 다른 장비를 골라 주세요."));
            return;
        }
        Manager?.PvpFieldUpgradeEquip(type);
        PopupManager.close(Object);   // The map may be open before it.
    }
}
