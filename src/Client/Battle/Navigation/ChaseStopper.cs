namespace Larkfield;

/// Stops the automatic quest run and any automatic walk whenever it is enabled.
public class ChaseStopper : Component
{
    protected override void OnEnabled()
    {
        MainDataManager.getQuestDataManager()?.CancelQuest(false);
        TraceUtil.StopTrace(true, false);
    }
}
