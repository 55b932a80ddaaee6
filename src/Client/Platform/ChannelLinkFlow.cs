using HalvernS;

namespace Larkfield;

/// <summary>Links the player's saved game to a sign-in account, such as Google. If that account already has a saved
/// game, asks the player whether to load it instead.</summary>
public sealed class ChannelLinkFlow(Component owner, ChannelLinkFlow.Variant variant, ChannelLinkFlow.IDialogs dialogs)
{
    const string LOAD = "불러오기", NEW_GAME = "새 게임 시작", CANCEL = "취소", LINK_FAILED = "계정 연동 실패";
    const string KEEP_YOUR_GAME = "[FF0000]현재 게임데이터를 보관하시려면 \n설정메뉴에서 계정을 연결해주세요![-]";
    const string LOAD_TEXT = "연결하신 계정에 플레이 이력이 있습니다.\n {0} " + KEEP_YOUR_GAME;
    const string NEW_GAME_TEXT = "연결하신 계정에 게임 데이터가 없습니다. \n새 게임을 시작하시겠습니까? \n" + KEEP_YOUR_GAME;
    const string SERVER_ERROR = "서버에러", SERVER_ERROR_TEXT = "서버와 통신중 오류가 발생했습니다. 다시시도해주세요.";

    public readonly record struct Alert(string Title, string Text);

    public sealed record Variant(Alert Success, Alert LoadFailed, Alert NewGameFailed)
    {
        /// <summary>The message shown when the player cancels the linking of his account.</summary>
        public Alert? Cancelled { get; init; }

        /// <summary>Whether to tell the player when the server fails while an account is being linked. If false, the
        /// linking ends without a message.</summary>
        public bool TellsServerErrors { get; init; }

        /// <summary>Restarts the game after the player has linked an account, such as Google, and switched to the saved
        /// game that belongs to it.</summary>
        public required Action RestartAfterLoad { get; init; }
        public required Action RestartAfterNewGame { get; init; }

        static readonly Alert ok = new("계정연동 성공", "계정연동에 성공하였습니다. 게임이 재시작됩니다.");
        static readonly Alert failed = new("계정연동 실패", "계정연동에 실패하였습니다. 현재 데이터가 유지됩니다.");
        static readonly Alert failed2 = new(LINK_FAILED, "계정 연동에 실패하였습니다. 현재 데이터가 유지됩니다.");
        static readonly Alert failed3 = new(LINK_FAILED, "계정 연동에 실패하였습니다.\n현재 데이터가 유지됩니다.");

        /// <summary>The messages and actions for linking a sign-in account, such as Google, on the account page of the
        /// options.</summary>
        public static readonly Variant AccountScreen = new(ok, failed, failed)
        {
            RestartAfterLoad = LeaveGame, RestartAfterNewGame = LeaveGame
        };

        /// <summary>The messages and actions for linking a sign-in account, such as Google, on the social tab of the
        /// options.</summary>
        public static readonly Variant SocialTab = new(ok, failed, failed2)
        {
            Cancelled = failed2, RestartAfterLoad = LeaveGame, RestartAfterNewGame = LeaveGame
        };

        /// <summary>The messages and actions for linking a sign-in account, such as Google, on the title
        /// screen.</summary>
        public static readonly Variant ChannelPanel = new(new("계정 연동 성공", "계정 연동에 성공하였습니다.\n게임이 재시작됩니다."), failed3, failed3)
        {
            TellsServerErrors = true,
            RestartAfterLoad = () =>
            {
                Publisher.OrNull()?.ResetSignIn(true);
                VLSceneManager.LoadPatchScene();
            },
            RestartAfterNewGame = () =>
            {
                if (Publisher is { } publisher)
                    // The new game belongs to the newly linked account, so the player must sign in again.
                    publisher.isSigned = false;
                VLSceneManager.LoadPatchScene();
            },
        };

        static void LeaveGame()
        {
            Publisher.OrNull()?.ResetSignIn(true);
            if (MainDataManager.instance.Alive())
                MainDataManager.instance.Disconnect(true);
        }
    }

    /// <summary>The dialogs that a screen provides for linking the player's account to a sign-in channel, such as
    /// Google.</summary>
    public interface IDialogs
    {
        void Confirm(string title, string text, string ok, string cancel, Action onOk, Action onCancel);

        /// <summary>Shows a message. If `waits` is set, waits until other popups have closed.</summary>
        void Tell(string title, string text, Action? onOk = null, bool waits = false);
        void TellWithCode(string title, string text, string code);
    }

    static Halvern? Publisher => SDKManager.instance.OrNull()?.halvernMgr.OrNull();

    /// <summary>Links the player's saved game to his account with `channel`, such as Google. `showLinked` shows on the
    /// screen whether they are linked.</summary>
    public void Connect(Halvern.CHANNEL channel, Action<bool> showLinked)
        => Publisher.OrNull()?.ConnectToChannel(channel, (result, code) =>
    {
        if (!owner.Alive())
            return;
        switch (result)
        {
            case Halvern.RESULT.COMPLETE:
                showLinked(true);
                break;
            case Halvern.RESULT.USED_CHANNELID:
                AskToLoad();
                break;
            case Halvern.RESULT.NEW_CHANNELID:
                Ask(NEW_GAME, L.T(NEW_GAME_TEXT)!, ChannelConnectOptionType.CreateChannelConnection, variant.NewGameFailed,
                    variant.RestartAfterNewGame);
                break;
            case Halvern.RESULT.FAILED:
                showLinked(false);
                dialogs.TellWithCode(L.T(LINK_FAILED)!, L.T("계정 연동에 실패하였습니다.")!,
                    string.Format(" {0} : [{1}]", L.T("에러코드"), code));
                break;
            case Halvern.RESULT.DISABLED:
                showLinked(false);
                dialogs.Tell(L.T("알림")!, Halvern.CHANNEL_CONNECT_DISABLED, waits: variant.Cancelled != null);
                break;
        }
    });

    void AskToLoad()
    {
        var form = new WebForm().Add("pid", Publisher!.GetSelectChannelOptionPID(ChannelConnectOptionType.LoadChannelConnection));
        // Run this on the main object, because the options screen may be closed before the answer arrives.
        var host = MainDataManager.instance.OrNull() ?? owner;
        host.StartRoutine(VLUtil.RequestWWW2IE(UrlManager.GetURLLastLoginUser(KeyValueStore.GetText("SERVER_ADDR")), form,
            (text, error) =>
        {
            if (!string.IsNullOrEmpty(error))
                GiveUp();
            else if (VLUtil.IsWWWError(text) is { Length: > 0 } refusal)
                // Don't cancel the linking of the account here, because the SDK still waits for the player's choice.
                TellServerError(refusal);
            else if (!Guard.Run(() => AskToLoad(VLJson.ToObject<rk.UserLastLoginInfo>(text ?? ""))))
                GiveUp();
        }));
    }

    void AskToLoad(rk.UserLastLoginInfo last)
    {
        var who = string.IsNullOrEmpty(last.USER_NAME) ? "" : $"{last.WORLD_NAME} - {last.USER_NAME}\n{last.DISPLAY_LAST_LOGIN_AT}\n";
        Ask(LOAD, L.T(string.Format(LOAD_TEXT, who))!, ChannelConnectOptionType.LoadChannelConnection, variant.LoadFailed,
            variant.RestartAfterLoad);
    }

    void GiveUp()
    {
        TellServerError(L.T(SERVER_ERROR_TEXT)!);
        Publisher.OrNull()?.SelectChannelConnectOption(ChannelConnectOptionType.Cancel, null);
    }

    void TellServerError(string text)
    {
        if (variant.TellsServerErrors)
            dialogs.Tell(L.T(SERVER_ERROR)!, text);
    }

    void Ask(string title, string text, ChannelConnectOptionType choice, Alert failure, Action restart)
        => dialogs.Confirm(L.T(title)!, text, L.T(title)!, L.T(CANCEL)!,
            () => Publisher.OrNull()?.SelectChannelConnectOption(choice, isDone =>
            {
                if (isDone)
                    Tell(variant.Success, restart);
                else
                    Tell(failure, waits: failure == variant.Cancelled);
            }),
            () =>
            {
                Publisher.OrNull()?.SelectChannelConnectOption(ChannelConnectOptionType.Cancel, null);
                if (variant.Cancelled is { } cancelled)
                    Tell(cancelled, waits: true);
            });

    void Tell(Alert alert, Action? onOk = null, bool waits = false)
        => dialogs.Tell(L.T(alert.Title)!, L.T(alert.Text)!, onOk, waits);

    /// <summary>Dialogs for screens on which the game's normal popups are available.</summary>
    public sealed class Popups : IDialogs
    {
        public void Confirm(string title, string text, string ok, string cancel, Action onOk, Action onCancel)
        {
            if (PopupManager.showConfirmPopup(title, text, onOk, onCancel)
                .OrNull()?.GetComponent<NormalAlertMsg>() is not { } labels)
                return;
            labels.setOkBtn(ok);
            labels.setCancelBtn(cancel);
        }

        public void Tell(string title, string text, Action? onOk, bool waits)
        {
            if (waits)
                PopupManager.showAlertPopup(title, text, onOk);
            else
                PopupManager.showAlertPopup2(title, text, onOk);
        }

        public void TellWithCode(string title, string text, string code) => PopupManager.showAlertPopup3(title, text, code);
    }
}
