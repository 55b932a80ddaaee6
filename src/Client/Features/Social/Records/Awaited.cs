namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

/// A player in a voice room. TalkState 1 is talking.
public partial class HVVoiceTalkProfile
{
    public string? NickName;
    public int TalkState;
}
