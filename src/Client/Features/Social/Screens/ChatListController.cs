namespace Larkfield;

/// <summary>The chat panel, which shows messages and sends the player's own. Used for the large chat and for the short
/// one on the main screen.</summary>
public partial class ChatListController : Component
{
    const string World = "WD", Region = "CH", Party = "PT", Whisper = "W", Battle = "BT", All = "ALL";

    static long USER_SEQ;

    // `PP_KEY` and `CHAT_TAB` are the names of two saved settings: whether the player knows the price of messages to
    // all players, and his last chat channel. `POPUP_OPENED` is the value of the first, "Y" or "N".
    static string PP_KEY = "", CHAT_TAB = "", POPUP_OPENED = "N";

    /// <summary>The list of messages, newest at the bottom.</summary>
    public Table? ChatTable;

    /// <summary>The names of the templates for the lines of the chat, one for each kind of message.</summary>
    public string SlotKey = "ChatMsgSlot2", SlotSystemKey = "ChatSystemSlot", SlotNoticeKey = "ChatSystemSlot",
        SlotAdsKey = "ChatAdsSlot", SlotBattleKey = "ChatBattleSlot";

    /// <summary>`IsBattle`: whether to show only battle messages. `IncludeBattle`: whether to show them among the
    /// others.</summary>
    public bool IsBattle, IncludeBattle;

    /// <summary>Input bars. Only the one for the current channel is shown.</summary>
    public SceneObject? NormalInputLayer, WorldInputLayer, WhisperInputLayer, BattleInputLayer;
    public SceneObject? WhisperSelectButton, InputSelect;
    public Label? WhisperNameLabel;

    /// <summary>Labels that show the channel for the next message.</summary>
    public Label?[]? ChannelLabels;

    /// <summary>Boxes that show the price of a message to the whole world: as an item, or as a currency.</summary>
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
        if (mng.Alive())
            Friends?.TurnToWhisperer();
        NewWhisperCheck();
    }

    protected override void OnDisabled()
    {
        if (popup.Alive())
            PopupManager.close(popup);
        popup = null;
        if (mng.Alive())
            Chat?.MarkSeen();
    }

    static void RememberPlayer()
    {
        var seq = MainDataManager.userInfoMgr?.getUserInfo()?.USER_SEQ ?? 0;
        if (USER_SEQ != seq || PP_KEY == "")
            (USER_SEQ, PP_KEY, CHAT_TAB) = (seq, $"ALL_CHAT_ALARM_{seq}", $"CHAT_TAB_{seq}");
        // "N" until the player has seen the message about the price of the world chat, which is shown only once.
        POPUP_OPENED = KeyValueStore.GetText(PP_KEY, "N");
    }

    // --- Channels

    /// <summary>Selects the channel for the player's next messages, and shows its input bar.</summary>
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
        if (name.Length == 0 || WhisperInputLayer.OrNull()?.GetComponentBelow<InputField>(includeInactive: true) is not { } input)
            return;
        input.defaultText = rk.Texts.Fill("{0}에게", name);   // the whole name, because others may begin like it
        input.value = input.value;   // shows the hint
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
        SelectInput();
    }

    /// <summary>Lets the player type at once, unless a notice is in front. If the button shows only the beginning of a name, the
    /// hint in the empty field must stay.</summary>
    public void SelectInput()
    {
        if (!PopupManager.IsCovered(Object) && (ch != Whisper || target == Friends?.getWhisperName())
            && Array.Find(inputs ?? [], input => input.OrNull() is { IsActiveAndEnabled: true }) is { } input)
            input.isSelected = true;
    }

    /// <summary>Switches to whispering if a new whisper target was chosen.</summary>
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
