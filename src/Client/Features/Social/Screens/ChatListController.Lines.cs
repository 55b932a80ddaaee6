namespace Larkfield;

// The chat messages that the panel shows.
public partial class ChatListController
{
    // How far outside the view a chat message still counts as visible, in UI units: `FollowMargin` when new messages
    // arrive, `FilterMargin` when the player selects another channel.
    const float FollowMargin = 110, FilterMargin = 60;
    const int FewLines = 10;

    List<rk.ChatMsg> msg_list = [];
    Panel? p;
    long lastIdx;
    string show_key = All;
    string popup_nm = "";
    SceneObject? popup;

    ScrollView? View => ChatTable.Alive() ? ChatTable.GetComponentAbove<ScrollView>() : null;

    /// <summary>Adds new messages to the list. If the player has scrolled up, the view doesn't move.</summary>
    public void drawChatList()
    {
        if (Chat is not { } chat)
            return;
        msg_list = chat.getMessageList(lastIdx);
        lastIdx = chat.message_list.LastIdx;
        if (!ChatTable.Alive())
            return;
        var first = lastIdx - msg_list.Count + 1;
        var lines = msg_list.Select((line, i) => (Line: line, Number: first + i, Template: TemplateOf(line)))
            .Where(entry => entry.Template != null).ToList();
        var before = ChatTable.Object.Children.Count > 0 ? ChatTable.Object.Children[^1] : null;
        SceneObject? shown = null;
        // The list keeps only the last `SlotLimit` messages, so skip the older ones.
        foreach (var (line, number, template) in lines.Skip(lines.Count - SlotLimit))
        {
            if (PrefabMananger.SlotInstantiateToParentLocalZero(template!, ChatTable.Transform) is not { } slot)
                continue;
            slot.Name = $"MSG_{10000000000 - number:00000000}_{line.CHANNEL}";
            slot.Bind(line);
            slot.SetActive(IsShown(line.CHANNEL ?? "", show_key));
            if (slot.ActiveSelf)
                shown = slot;
        }
        var rows = ChatTable.Object.Children.ToArray();
        foreach (var old in rows.Take(rows.Length - SlotLimit))
            old.Destroy();
        if (SlotLimit < FewLines || shown.Alive() && !VLUtil.CheckOffsetOver(shown.Transform, p, FollowMargin))
        {
            ChatTable.Reposition();
            VLUtil.ResetPosition(ChatTable);
        }
        else if (shown.Alive())
            LayOutInPlace(before);
    }

    // Lays out the messages after new ones were added, and scrolls so that the visible ones stay in place.
    void LayOutInPlace(SceneObject? seen)
    {
        var height = seen.Alive() ? seen.Transform.LocalPosition.Y : 0;
        ChatTable!.Reposition();
        if (seen.Alive() && View is { } view)
            view.MoveRelative(new(0, height - seen.Transform.LocalPosition.Y, 0));
    }

    // Returns the name of the template that displays a chat message, or null if this panel doesn't show the message.
    string? TemplateOf(rk.ChatMsg line) => line.CHANNEL switch
    {
        Battle => IsBattle || IncludeBattle ? SlotBattleKey : null,
        _ when IsBattle => null,
        "ST" => SlotSystemKey,
        "ADS" => SlotAdsKey,
        "NT" => SlotNoticeKey,
        _ => SlotKey,
    };

    static bool IsShown(string channel, string key)
        => channel == key || key == Region && channel.Contains(Region) || key == All && channel != Battle;

    /// <summary>Shows only one channel. "ALL" shows every channel except for battle messages.</summary>
    public void SetFilter(string value)
    {
        if (value == show_key)
            return;
        show_key = value;
        if (!ChatTable.Alive())
            return;
        foreach (var slot in ChatTable.Object.Children.ToArray())
            slot.SetActive(IsShown(ChannelOf(slot), value));
        ChatTable.Reposition();
        if (!ChatTable.Object.Children.Any(slot => slot.ActiveSelf && !VLUtil.CheckOffsetOver(slot.Transform, p, FilterMargin)))
            View.OrNull()?.ResetPosition();
    }

    // Returns a slot's chat channel from its name "MSG_number_channel". The channel can contain another "_", as in
    // "CH_1".
    static string ChannelOf(SceneObject slot) => slot.Name.Split('_', 3) is [_, _, var channel] ? channel : "";

    // --- Showing the item that the player has clicked in a chat message

    public void ShowPopup(rk.Item it)
    {
        popup_nm = it.ITEM_CATEGORY2 switch
        {
            "EQUIP" => "ItemProvPopup_E",
            "COLLECTION" => "ItemProvPopup_C",
            _ => popup_nm,
        };
        if (popup.Alive() && popup.Name == popup_nm)
        {
            if (popup.Transform.Bound<rk.Item>()?.ITEM_IDX != it.ITEM_IDX)
                popup.Bind(it);
            return;
        }
        if (popup.Alive())
            PopupManager.close(popup);
        popup = popup_nm == "" ? null : PopupManager.showPopup(popup_nm, isFirst: true);
        popup.OrNull()?.Bind(it);
    }
}
