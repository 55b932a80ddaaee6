namespace Larkfield;

/// <summary>Numbers the rows of a list. Each new row shows how many rows there are when it appears.</summary>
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
