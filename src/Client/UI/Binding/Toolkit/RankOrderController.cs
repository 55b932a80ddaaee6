namespace Larkfield;

/// <summary>Shows the number of a row in a list whose rows are added one by one.</summary>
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
