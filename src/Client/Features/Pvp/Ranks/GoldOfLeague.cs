namespace Larkfield;

/// <summary>Makes the golden button of a PvP mode also blue between two leagues, when nobody can fight. The screen then shows
/// another note, which tells when the mode opens again.</summary>
public class GoldOfLeague : GoldGivesWay
{
    public SceneObject? openNote, closedNote;

    bool IsBetweenLeagues => GetComponentAbove<BattleStartController>() is { IsBetweenLeagues: true };

    protected override bool IsClosed => base.IsClosed || IsBetweenLeagues;

    public override void ChooseColour()
    {
        base.ChooseColour();
        openNote.OrNull()?.SetActive(!IsBetweenLeagues);
        closedNote.OrNull()?.SetActive(IsBetweenLeagues);
    }
}
