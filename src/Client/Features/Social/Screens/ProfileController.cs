namespace Larkfield;

/// <summary>Shows the player's own profile, both on the main screen and in the full profile popup.</summary>
public class ProfileController : Component
{
    protected override void OnEnabled() => setUserInfo();

    public void setUserInfo()
    {
        if (MainDataManager.getUserInfoDataManager()?.getUserInfo() is { } player
            && Object.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(player);
    }

    public void LeaveParty() => PartyDataManager.AskToLeave();
    public void CheckRVR() => MainDataManager.getAreaNpcDataManager()?.RVRLevelCorrectCheck();

    public void Open() => PopupManager.showPopup("ProfilePopup", isFirst: true);
}
