namespace rk;

/// <summary>An exchange of an event: the player has made it RECEIVE_GOAL times of MAX_GOAL. Rewards with GOAL 0 are its
/// price.</summary>
public partial class UserEventItemChange
{
    public long EVENT_SEQ;
    public int RECEIVE_GOAL, MAX_GOAL;
    public List<EventReward>? REWARD_LIST;
}
