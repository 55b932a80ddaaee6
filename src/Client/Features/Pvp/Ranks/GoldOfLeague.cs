namespace Larkfield;

/// <summary>Also makes the golden button of a PvP mode blue between two leagues, when nobody can fight. A note on the screen
/// then tells when the mode opens again.</summary>
public class GoldOfLeague : GoldGivesWay
{
    public SceneObject? openNote, closedNote;

    bool IsBetweenLeagues => GetComponentAbove<BattleStartController>() is { IsBetweenLeagues: true };

    protected override bool IsClosed => base.IsClosed || IsBetweenLeagues;

    public override void ChooseColour()
    {
        base.ChooseColour();
        var isClosed = IsBetweenLeagues;
        openNote.OrNull()?.SetActive(!isClosed);
        closedNote.OrNull()?.SetActive(isClosed);
    }
}
