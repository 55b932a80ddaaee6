namespace Larkfield;

/// <summary>Shows something on the panel of the player's own camp only.</summary>
public class XUIOwnCamp : XUICampElement
{
    public SceneObject? mark;

    public override void OnSetCamp(List<PlayerInfo> players) { }

    public override void OnSetCamp(List<PlayerInfo> players, uint campKey)
        => mark.OrNull()?.SetActive(campKey == KBattleScript.s_instance.OrNull()?.campIndex);
}
