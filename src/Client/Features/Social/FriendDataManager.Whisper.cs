namespace Larkfield;

// Stores to which player the user whispers in the chat.
public partial class FriendDataManager
{
    long whisper_user_seq;
    string whisper_name = "";
    bool is_new_whisper;

    public long getWhisperUser() => whisper_user_seq;
    public string getWhisperName() => whisper_name;

    /// <summary>Returns whether another whisper target was chosen since the last call.</summary>
    public bool isNewWhisper()
    {
        var isNew = is_new_whisper;
        is_new_whisper = false;
        return isNew;
    }

    /// <summary>Makes the last player who has whispered to this one the target, unless this one has whispered since.
    /// Called when the chat opens: he may want to answer, and that must not reach everybody nearby.</summary>
    internal void TurnToWhisperer()
    {
        if (!is_new_whisper && MainDataManager.getChatDataManager()?.TakeUnanswered()?.Partner is var (seq, name))
            (whisper_user_seq, whisper_name, is_new_whisper) = (seq, name, true);
    }

    /// <summary>Opens the chat for whispering to this player, in front of other popups.</summary>
    public void setWhisperUser(long user_seq, string? name)
    {
        (whisper_user_seq, whisper_name, is_new_whisper) = (user_seq, name ?? "", true);
        var front = PopupManager.list.Find(popup => popup.Alive());
        var chat = front.Alive() && front.Name == "ChatRoot" ? front : PopupManager.showPopup("ChatRoot", isFirst: true);
        if (!chat.Alive())
            return;
        if (!chat.ActiveInHierarchy)
            chat.SetActive(true);
        chat.GetComponentBelow<ChatListController>().OrNull()?.NewWhisperCheck();
    }
}
