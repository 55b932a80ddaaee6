namespace Larkfield;

/// <summary>Shows `mark` only on the panel of the player's own camp, which is his team in the battle.</summary>
public class XUIOwnCamp : XUICampElement
{
    public SceneObject? mark;

    public override void OnSetCamp(List<PlayerInfo> players) { }

    public override void OnSetCamp(List<PlayerInfo> players, uint campKey)
        => mark.OrNull()?.SetActive(campKey == KBattleScript.s_instance.OrNull()?.campIndex);
}
