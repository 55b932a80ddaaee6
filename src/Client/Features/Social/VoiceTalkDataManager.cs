namespace Larkfield;

/// Rooms in which players speak with each other.
public partial class VoiceTalkDataManager : DataManager
{
    public event EventManager.VoidDelegate? onJoinedEvent, onGetCountEvent;

    public void refreshVoiceTalkProfile()
    {
        onJoinedEvent.Raise();
        onGetCountEvent.Raise();
    }
}
