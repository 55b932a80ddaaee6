namespace rk;

/// <summary>An exchange offer of an event. The player has used it `RECEIVE_GOAL` of `MAX_GOAL` times. The entries of
/// `REWARD_LIST` with `GOAL` 0 are its price.</summary>
public partial class UserEventItemChange
{
    public long EVENT_SEQ;
    public int RECEIVE_GOAL, MAX_GOAL;
    public List<EventReward>? REWARD_LIST;
}
