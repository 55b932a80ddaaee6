namespace Larkfield;

/// <summary>Shows the rank of its row in a list. The rank is the number of rows that exist when this one appears, so
/// the list must add them in order.</summary>
[UnusedHere]
public class RankOrderController : Component
{
    public Label? RankUI;
    [State] public string RankValue = "";

    protected override void OnEnabled()
    {
        RankValue = ValueText.Write(Object.Parent.Alive() ? Object.Parent.Children.Count : 1);
        Name = "Rank_" + RankValue;
        if (RankUI.Alive())
            RankUI.text = RankValue;
    }
}
