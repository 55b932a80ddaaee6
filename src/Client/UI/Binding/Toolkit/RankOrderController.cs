namespace Larkfield;

/// <summary>Numbers its row by how many there are when it is shown: rows that are added one by one count up.</summary>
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
