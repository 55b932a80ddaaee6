namespace Larkfield;

using Fields = Dictionary<string, object?>;

// Asks for the name of a new hero and creates the hero.
public partial class LoginController
{
    // The server's error code if the account already has a hero in this world.
    const string NameAgain = "1025";

    public void ShowUserNameLayer()
    {
        if (selectedWorld is { } world && !HasHero(world))
            _ShowUserNameLayer(world);
    }

    void _ShowUserNameLayer(rk.WorldInfo world)
    {
        (isMaxUser, worldId) = (world.STR_WORLD_STATUS == Full, world.WORLD_ID);
        if (UserNameInputPopupObject.Alive())
        {
            // The popup already exists. It was only hidden while the player was creating a hero.
            UserNameInputPopupObject.SetActive(true);
            return;
        }
        UserNameInputPopupObject = PrefabMananger.SlotInstantiateToParent("UserNameInputPopup", Transform, startState: false);
        if (!UserNameInputPopupObject.Alive())
            return;
        UserNameInputPopupObject.Transform.LocalPosition = Transform.LocalPosition with { Y = -Transform.LocalPosition.Y };
        UserNameInputPopupObject.SetActive(true);
        Server.SetUserNamePopup(UserNameInputPopupObject);
    }

    /// <summary>Checks a name's length here and then asks the server whether the name is allowed.</summary>
    public void CheckUserName(string userName)
    {
        if (userName.Length is < MIN_USER_NAME_LENGTH or > MAX_USER_NAME_LENGTH)
        {
            ShowPopup(null, $"닉네임은 최소 {MIN_USER_NAME_LENGTH}글자 최대 {MAX_USER_NAME_LENGTH}글자까지 만들 수 있습니다.",
                isClose: false, EditName);
            return;
        }
        var form = new WebForm().Add("worldId", Decimal(worldId)).Add("name", userName);
        Ask<rk.UserNameInfo>(UrlManager.GetURLCheckUserName(InfoServer), form, "3",
            (refusal, _) => ShowPopup(null, refusal, isClose: false, EditName), _ => AskToMake(userName));
    }

    void AskToMake(string userName)
    {
        if (!UserNameInputPopupObject.Alive() || !UserNameInputPopupObject.ActiveSelf)
            return;   // Ignore the reply to a second click, which arrives after the dialog was closed.
        showConfirmPopup("알림", "입력하신 닉네임으로 생성하시겠습니까?", "확인", "취소", () => GetUserSeq(userName), EditName,
            $"[ {userName} ]");
    }

    void EditName()
    {
        if (!UserNameInputPopupObject.Alive())
            return;
        UserNameInputPopupObject.SetActive(true);
        UserNameInputPopupObject.GetComponent<UserNameInputPopupController>().OrNull()?.Edit();
    }

    void GetUserSeq(string userName)
    {
        setActiveLoginStep(LOGIN_STEP.LOGIN);
        UserNameInputPopupObject.OrNull()?.SetActive(false);
        var form = new WebForm().Add("where", login_type).Add("worldId", Decimal(worldId)).Add("name", userName)
            .Add("userId", PlayerId)
            .Add("model", Platform.DeviceModel).Add("os", Environment.OSVersion.VersionString);
        Ask<rk.UserNameInfo>(UrlManager.GetURLGetUserSeq(InfoServer), form, "3",
            (refusal, code) => ShowPopup(null, refusal, isClose: false,
                code == NameAgain ? VLSceneManager.LoadPatchScene : EditName), hero => EnterWithNewHero(hero, userName));
    }

    void EnterWithNewHero(rk.UserNameInfo hero, string userName)
    {
        Publisher.OrNull()?.SetWorld(Decimal(worldId), null);
        if (selectedWorld?.WORLD_ID == worldId)   // Store the new hero, so that a retry after a failed login uses it.
            selectedWorld.USER_WORLD_INFO = new()
            {
                ID = PlayerId, WORLD_ID = worldId, USER_SEQ = hero.USER_SEQ, USER_NAME = userName
            };
        setWorldText();
        VLLogUtil.SendLogToHalvern(1, 31, Decimal(hero.USER_SEQ),
            new Fields { ["Now"] = VLLogUtil.GetDateTime(), ["UserSeq"] = hero.USER_SEQ });
        Login(isMaxUser, hero.USER_SEQ, worldId, userName, "");
    }
}

/// <summary>The popup that asks for a new hero's name.</summary>
public class UserNameInputPopupController : Component
{
    public InputField? input;

    protected override void OnStarted()
    {
        VLLogUtil.SendLogToHalvern(1, 30, "", new Fields { ["Now"] = VLLogUtil.GetDateTime() });
        VLLogUtil.SendCheckFunnelLog("MAKE_NICKNAME");
        var handler = GetComponent<PopupConfirmHandler>()!;
        handler.SetAll(null, null, Submit, () =>
        {
            Object.SetActive(false);
            Object.Destroy();
        });
        Edit();
    }

    public void Submit() => GetComponentAbove<LoginController>().OrNull()?.CheckUserName(input.OrNull()?.value ?? "");

    public void Edit()
    {
        if (input.Alive())
            input.isSelected = true;
    }
}
