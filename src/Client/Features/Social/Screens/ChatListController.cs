using RC;

namespace Larkfield;

/// <summary>The chat's panel: its lines, and what the player says. The big chat and the few lines on the main screen
/// both are one.</summary>
public partial class ChatListController : Component
{
    const string World = "WD", Region = "CH", Party = "PT", Whisper = "W", Battle = "BT", All = "ALL";

    static long USER_SEQ;

    // The key of a setting, the player's last channel, and whether the price of the world channel was shown.
    static string PP_KEY = "", CHAT_TAB = "", POPUP_OPENED = "N";

    /// <summary>The table of the lines, the newest at the bottom.</summary>
    public Table? ChatTable;

    /// <summary>Templates of the kinds of lines.</summary>
    public string SlotKey = "ChatMsgSlot2", SlotSystemKey = "ChatSystemSlot", SlotNoticeKey = "ChatSystemSlot",
        SlotAdsKey = "ChatAdsSlot", SlotBattleKey = "ChatBattleSlot";

    /// <summary>Whether only the lines of battles are shown, and whether these are shown among the others.</summary>
    public bool IsBattle, IncludeBattle;

    /// <summary>Input rows, of which the one for the channel is shown.</summary>
    public SceneObject? NormalInputLayer, WorldInputLayer, WhisperInputLayer, BattleInputLayer;
    public SceneObject? WhisperSelectButton, InputSelect;
    public Label? WhisperNameLabel;

    /// <summary>Labels that show the channel of the next line.</summary>
    public Label?[]? ChannelLabels;

    /// <summary>Boxes with the price of a line to the whole world: an item, or a currency.</summary>
    public SceneObject? ComboBox_allObj_item, ComboBox_allObj_res;
    public InputField?[]? inputs;
    public SceneObject? EmoticonLayer;
    public int SlotLimit = 50;

    string ch = Region, ch_name = "", target = "";
    VLTabManager? mng;
    int MAX_LENGTH;

    static ChatDataManager? Chat => MainDataManager.getChatDataManager();
    static FriendDataManager? Friends => MainDataManager.getFriendDataManager();

    protected override void OnCreated()
    {
        MAX_LENGTH = SettingProvider.GlobalSetting.CHAT_MAX_LENGTH;
        foreach (var input in inputs ?? [])
            if (input.Alive())
                input.characterLimit = MAX_LENGTH;
        if (ChatTable.Alive())
        {
            VLUtil.DestroyAllChildren(ChatTable);
            p = ChatTable.Object.Parent.OrNull()?.GetComponent<Panel>();
        }
        setProviderIfNull();
        mng = Object.GetComponentAbove<VLTabManager>();
        Chat?.SelectEmoticonClear();
    }

    protected override void OnEnabled()
    {
        RememberPlayer();
        if (IsBattle)
            show_key = Battle;
        if (mng.Alive())
            mng.setTab2(KeyValueStore.GetText(CHAT_TAB, ch));
        InputSelect.OrNull()?.SetActive(false);
        drawChatList();
        NewWhisperCheck();
    }

    protected override void OnDisabled()
    {
        if (popup.Alive())
            PopupManager.close(popup);
        popup = null;
    }

    static void RememberPlayer()
    {
        var seq = MainDataManager.userInfoMgr?.getUserInfo()?.USER_SEQ ?? 0;
        if (USER_SEQ != seq || PP_KEY == "")
            (USER_SEQ, PP_KEY, CHAT_TAB) = (seq, $"ALL_CHAT_ALARM_{seq}", $"CHAT_TAB_{seq}");
        POPUP_OPENED = KeyValueStore.GetText(PP_KEY, "N");   // another player may not have been told yet
    }

    // --- Channels

    /// <summary>Chooses the channel for the player's next lines, and the input bar that belongs to it.</summary>
    public void SetChannelByType(string channel_type)
    {
        KeyValueStore.Set(CHAT_TAB, channel_type);
        switch (channel_type)
        {
            case World:
                if (POPUP_OPENED == "N")
                    setAllChannel();
                Choose("월드");
                break;
            case Region: Choose("지역"); break;
            case "GD": Choose("길드"); break;
            case Party: Choose("파티"); break;
            case Whisper:
                Choose("귓속말");
                ShowTarget();
                break;
            case Battle: ch_name = L.T("전투")!; break;
        }
        if (InputSelect.Alive() && InputSelect.ActiveSelf)
            onClickComboBox();
        ShowBar(channel_type);
        foreach (var label in ChannelLabels ?? [])
            VLUtil.SafeSet(label, ch_name.Length > 0 ? ch_name : L.T("지역")!);
        SetAllChannelLabel();

        void Choose(string name) => (ch, ch_name) = (channel_type, L.T(name)!);
    }

    void ShowBar(string channel_type)
    {
        switch (channel_type)
        {
            case Battle or All: showBattle(); break;
            case Whisper: showWhisper(); break;
            case World: showWorld(); break;
            default: showNormal(); break;
        }
    }

    void ShowTarget()
    {
        var name = Friends?.getWhisperName() ?? "";
        target = name.Length > 5 ? name[..4] + "..." : name;
        VLUtil.SafeSet(WhisperNameLabel, target.Length > 0 ? target : L.T("대상없음")!);
    }

    public void showNormal() => showLayer(true, false, false, false);
    public void showWorld() => showLayer(false, true, false, false);
    public void showWhisper() => showLayer(false, false, true, false);
    public void showBattle() => showLayer(false, false, false, true);

    public void showLayer(bool normal, bool world, bool whisper, bool battle)
    {
        NormalInputLayer.OrNull()?.SetActive(normal);
        WorldInputLayer.OrNull()?.SetActive(world);
        WhisperInputLayer.OrNull()?.SetActive(whisper);
        BattleInputLayer.OrNull()?.SetActive(battle);
        WhisperSelectButton.OrNull()?.SetActive(whisper);
    }

    /// <summary>Changes to whispering after a player was chosen for that.</summary>
    public void NewWhisperCheck()
    {
        if (!mng.Alive() || Friends?.isNewWhisper() != true)
            return;
        mng.setTab2(Whisper);
        ShowTarget();
    }

    public void OpenWhisperSelectPopup() => PopupManager.showPopup("WhisperSelectPopup", isFirst: true);

    public void onClickComboBox()
    {
        if (InputSelect.Alive())
            InputSelect.SetActive(!InputSelect.ActiveSelf);
        EmoticonLayer.OrNull()?.SetActive(false);
    }

    public void onClickInput() => InputSelect.OrNull()?.SetActive(false);

    /// <summary>Opens or closes the list of emoticons.</summary>
    public void toggleEmoticonList()
    {
        InputSelect.OrNull()?.SetActive(false);
        if (!EmoticonLayer.Alive())
            return;
        EmoticonLayer.SetActive(!EmoticonLayer.ActiveSelf);
        if (!EmoticonLayer.ActiveSelf)
        {
            Chat?.SelectEmoticonClear();
            return;
        }
        if (Chat?.getDefaultThumbnail() is { } first)
        {
            EmoticonLayer.GetComponent<DataMapper>().OrNull()?.setData(first);
            EmoticonLayer.GetComponent<EmoticonThumbController>().OrNull()?.SetThumbnail();
        }
        if (EmoticonLayer.GetComponentAbove<Table>() is { } table)
            VLUtil.ResetPosition(table);
    }
}
