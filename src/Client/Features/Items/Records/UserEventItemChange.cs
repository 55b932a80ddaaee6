namespace rk;

/// <summary>An offer to exchange items during an event. The items in `REWARD_LIST` with `GOAL` 0 are what the player
/// gives.</summary>
public class UserEventItemChange
{
    public long EVENT_SEQ;
    public int RECEIVE_GOAL, MAX_GOAL;
    public List<EventReward>? REWARD_LIST;
}
