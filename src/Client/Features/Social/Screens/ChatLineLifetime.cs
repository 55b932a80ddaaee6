namespace Larkfield;

/// <summary>Removes a line of the chat from the field after a while. A whisper stays until the player opens the chat, because he
/// may have been away.</summary>
public class ChatLineLifetime : RowLifetime
{
    protected override bool IsKept => GetComponent<DataMapper>().OrNull()?.getData<rk.ChatMsg>() is { } line
        && MainDataManager.getChatDataManager()?.IsUnanswered(line) == true;
}
