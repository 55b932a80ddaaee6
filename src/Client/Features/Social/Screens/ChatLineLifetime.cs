namespace Larkfield;

/// <summary>Removes a line of the chat from the field `seconds` of real time after it came, in whatever field that was. A whisper
/// stays until the player has seen the chat, because he may have been away.</summary>
public class ChatLineLifetime : Component
{
    public float seconds;

    protected override void OnUpdate()
    {
        if (this.Bound<rk.ChatMsg>() is not { } line || Clock.RealTime - line.ReceivedAt < seconds
            || MainDataManager.getChatDataManager()?.IsUnseen(line) == true)
            return;
        var table = GetComponentAbove<Table>();
        Object.Destroy();
        table.OrNull()?.repositionNow = true;
    }
}
