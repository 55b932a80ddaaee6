/*
 * Chooses the server addresses and the kind of sign-in. A button bound by addConnectHandler stores
 * the addresses, which LoginController and Connect read back later, and PreConnect then starts the
 * publisher sign-in or the typed-id one and hides the panel.
 */
namespace Larkfield;

// A panel with buttons for the development servers. Players never see it.
public partial class ServerScript
{
    const string WithPublisher = "USE_HVPID";

    internal void initServerBtns()
    {
        // The button handler writes this key only for a non-empty proxy address, so a value kept
        // from an earlier run would otherwise still reach Connect.
        KeyValueStore.Delete("PROXY_SERVER_ADDR");
        btns.OrNull()?.SetActive(true);
        if (!(MarkOf(checkBoxUseHVPID) is { } mark))
            return;
        checkBoxUseHVPID!.SetActive(true);
        mark.value = KeyValueStore.GetInt(WithPublisher) == 1;
    }

    internal void addConnectHandler(SceneObject btn, string server_addr, string proxy_addr, bool is_local)
        => btn.GetOrAddComponent<UIButtonHandler>().handler = () =>
    {
        if (is_local)
        {
            ShowPopup(L.T("로컬서버 접속"), L.T("빌드에서 로컬 서버에 접속 할 수 없습니다."), () => { });
            return;
        }
        KeyValueStore.Set("SERVER_ADDR", server_addr);
        if (proxy_addr != "")
            KeyValueStore.Set("PROXY_SERVER_ADDR", proxy_addr);
        PreConnect();
    };

    void PreConnect()
    {
        // A missing or destroyed check box counts as unticked, which leads to the typed-id
        // sign-in.
        var withPublisher = MarkOf(checkBoxUseHVPID) is { value: true };
        KeyValueStore.Set(WithPublisher, withPublisher ? 1 : 0);
        if (withPublisher)
            PreLoginHV();
        else
            ShowLoginInput();
        btns.OrNull()?.SetActive(false);
        checkBoxUseHVPID.OrNull()?.SetActive(false);
        checkBoxUsePreviousID.OrNull()?.SetActive(false);
    }

    void ShowLoginInput()
    {
        UILogin.OrNull()?.SetActive(true);
        UILogin!.GetComponent<LoginController>()!.MotiveStart();
    }

    static Toggle? MarkOf(SceneObject? box) => box.Alive() ? box.GetComponent<Toggle>().OrNull() : null;
}
