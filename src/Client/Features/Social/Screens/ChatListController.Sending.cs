using System.Collections;
using RC;

namespace Larkfield;

// Sends the player's messages, and shows what they cost.
public partial class ChatListController
{
    const string Megaphone = "MEGAPHONE", ChatPopup = "ChatRoot";

    rk.UserResource? allCost_res;
    rk.UserItem? allCost_item;
    List<rk.Item>? provList;

    static ItemDataManager? Items => MainDataManager.itemMgr;

    /// <summary>Sends a message. The chat shows it only when the server sends it back.</summary>
    public void SendChat(InputField input)
    {
        var text = input.value;
        var emoticon = Chat?.GetSelectEmoticon()?.KEY ?? "";
        if (emoticon == "" && text.Trim() == "")
            return;
        input.value = "";
        if (input.IsActiveAndEnabled)
            // Enter has ended the editing. Select the field again at once, so that the next letter isn't lost.
            input.isSelected = true;
        if (emoticon == "" && Font.Default.OrNull()?.Shows(text) == false)
        {
            Toast(L.T("글꼴에 없는 글자라서 보낼 수 없습니다."));   // The others would see an empty line.
            return;
        }
        if (text.Length > MAX_LENGTH)
            text = text[..MAX_LENGTH];
        var to = ch == Whisper ? Friends?.getWhisperUser() ?? 0 : 0;
        if (ch == Whisper && to == 0)
            Toast(L.T("귓속말 대상이 없습니다."));
        else if (ch == Party && MainDataManager.partyMgr?.CURRENT_PARTY == null)
            Toast(L.T(RkErrors.ErrString[RkErrors.ERR_CODE_PARTY_NO_PARTY]));
        else if (MaySpeak(to) && (ch != World || PaysForWorld()))
            Send(to, text, emoticon, input);
    }

    bool MaySpeak(long to)
    {
        var setting = SettingProvider.GlobalSetting;
        if (Chat!.CheckChatCountAdd($"{ch}_{to}", (int)Clock.RealTime, setting.CHAT_PERMISSION_DENIED_SEC,
            setting.CHAT_PAINTED_COUNT, out var left))
            return true;
        Toast(left < 1 ? rk.Texts.Fill("채팅 도배로 인해 {0}초 간 채팅이 금지됩니다.", setting.CHAT_PERMISSION_DENIED_SEC)
            : rk.Texts.Fill("{0}초 후에 채팅을 이용할 수 있습니다.", left));
        PutEmoticonAway();
        return false;
    }

    void Send(long to, string text, string emoticon, InputField input)
    {
        var channel = ch == Region && MainDataManager.areaNpcMgr?.CURRENT_STAGE?.STAGE_TYPE == "RVR"
            ? $"{Region}_{KBattleScript.campId()}" : ch;
        PutEmoticonAway();
        var use = MainDataManager.OnReply<user.send_chat_msg_res>(reply =>
        {
            if (reply.useItem)
                Items?.loadItemList(() =>
                {
                    if (this.Alive())
                        SetAllChannelLabel();
                }, true, true);
            else if (this.Alive())
                SetAllChannelLabel();
        });
        user.send_chat_msg(Session.vsession!, channel, to, text, emoticon, (reply, error) =>
        {
            use(reply, error);
            if (error == null || !this.Alive() || !input.Alive() || input.value != "")
                return;
            input.isSelected = false;   // Enter then closes the error's dialog
            StartRoutine(SelectInputLater());
        });
    }

    void PutEmoticonAway()
    {
        Chat?.SelectEmoticonClear();
        EmoticonLayer.OrNull()?.SetActive(false);
    }

    static void Toast(string? text) => PopupManager.ToastAlert(text, "ToastAlertPopup", 2);

    // --- The price of a message in the world channel

    // Checks the price of a message to the whole world. A megaphone is used first. Without one, the player pays, or is
    // led to the shop and back. Returns whether the message can be sent.
    bool PaysForWorld()
    {
        setProviderIfNull();
        if (allCost_item == null || allCost_res == null)
            return true;
        var left = Items?.getUserItemCount(allCost_item.ITEM_IDX) ?? 0;
        if (left == 1)
            Toast(rk.Texts.Fill("{0}를 모두 사용하였습니다. 다음 월드 채팅 이용 시, {1} {2}개가 소모됩니다.",
                provList![0].ITEM_NAME, allCost_res.LT_NAME, allCost_res.ALL_AMT));
        return left > 0 || CostUtil.checkCostAndGo(allCost_res.RESOURCE_TYPE, allCost_res.ALL_AMT, closePopup: false,
            afterCloseAll: true, () => MainSceneItem.AddOnHomeEvent(() => PopupManager.showPopup(ChatPopup)), null);
    }

    void setProviderIfNull()
    {
        provList ??= MainDataProvider.getItemProvider()?.getInfoByItemType(Megaphone);
        if (provList is not { Count: > 0 })
            return;
        allCost_item ??= new() { ITEM_IDX = provList[0].ITEM_IDX };
        getAllCostResource();
    }

    public rk.UserResource getAllCostResource()
    {
        var setting = SettingProvider.GlobalSetting;
        return allCost_res ??= new()
        {
            RESOURCE_TYPE = setting.ALL_CHAT_COST_TYPE, ALL_AMT = setting.ALL_CHAT_COST_VALUE,
            LT_NAME = MainDataProvider.getUserResourceTypeProvider()?.getResourceTypeName(setting.ALL_CHAT_COST_TYPE) ?? "",
        };
    }

    // The notice about the price of a world message. It stays open when a scene hides the chat for a while.
    SceneObject? priceNotice;

    // Tells the player the price of a world message, then switches to the world channel.
    void setAllChannel()
    {
        setProviderIfNull();
        if (provList is not { Count: > 0 } || allCost_res == null || priceNotice.Alive())
            return;
        priceNotice = PopupManager.showAlertPopup2(L.T("월드 채팅 이용료"), rk.Texts.Fill("월드 채팅 이용 시,\n{0} {1}개(혹은, {2} {3}개)가\n소모됩니다.",
            provList[0].ITEM_NAME, 1, allCost_res.LT_NAME, allCost_res.ALL_AMT), () =>
        {
            KeyValueStore.Set(PP_KEY, POPUP_OPENED = "Y");
            if (!this.Alive())
                return;
            ch = World;
            showWorld();
            StartRoutine(SelectInputLater());
        });
    }

    // Lets the player type as soon as the notice in front has closed.
    IEnumerator SelectInputLater()
    {
        while (PopupManager.IsCovered(Object))
            yield return null;
        SelectInput();
    }

    public void SetAllChannelLabel()
    {
        if (ch == World)
            SetComboBoxActivate("ITEM");
    }

    // Shows how many megaphones are left or, without any, the price of a message.
    void SetComboBoxActivate(string type)
    {
        if (!ComboBox_allObj_item.Alive() || !ComboBox_allObj_res.Alive())
            return;
        setProviderIfNull();
        if (allCost_item != null)
            allCost_item.ITEM_CNT = Items?.getUserItemCountByInvenType(allCost_item.ITEM_IDX, "") ?? 0;
        var isItem = type == "ITEM" && allCost_item is { ITEM_CNT: > 0 };
        ComboBox_allObj_item.SetActive(isItem);
        ComboBox_allObj_res.SetActive(!isItem);
        (isItem ? ComboBox_allObj_item : ComboBox_allObj_res).GetComponent<DataMapper>()
            .OrNull()?.setDataObject(isItem ? allCost_item : allCost_res);
    }
}
