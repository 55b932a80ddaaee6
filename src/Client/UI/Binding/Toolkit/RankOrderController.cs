namespace Larkfield;

/// <summary>Shows the rank of a list row. The rank is the number of rows at the time the row appears, so rows that are
/// added one by one are numbered in order.</summary>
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
