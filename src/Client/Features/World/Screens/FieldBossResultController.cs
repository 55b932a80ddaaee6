namespace Larkfield;

/// <summary>Shows the player's rank among those who killed a boss, and the rewards: for taking part, for the rank, and
/// for the last hit.</summary>
public class FieldBossResultController : Component
{
    public Label? label;

    /// <summary>The format for the player's rank, the damage dealt, and its share in percent.</summary>
    public string labelFormat = "내 순위: {0}위({1:#,0}, {2:0.00}%)";
    public GridMapper? defaultRewardGrid, rankRewardGrid, finRewardGrid;

    [State] public rk.UserDamageInfo? _myInfo;
    [State] public int _rank;
    [State] public long _total;

    public void SetData(int rank, rk.UserDamageInfo? myInfo, long total, Dictionary<string, rk.DiceReward[]>? rewards)
    {
        (_rank, _myInfo, _total) = (rank, myInfo, total);
        SetLabel();
        SetReward(rewards);
    }

    public void SetLabel()
    {
        if (!label.Alive())
            return;
        var damage = _myInfo?.APPLY_DAMAGE ?? 0;
        var share = damage / (_total == 0 ? 1f : _total) * 100;
        label.text = rk.Texts.Fill(labelFormat, _rank, damage, share);
    }

    public void SetReward(Dictionary<string, rk.DiceReward[]>? rewards)
    {
        Fill(defaultRewardGrid, "DEFAULT_REWARD");
        Fill(rankRewardGrid, "RANK_REWARD");
        Fill(finRewardGrid, "FINISH_REWARD");

        void Fill(GridMapper? grid, string key)
        {
            if (rewards?.GetValueOrDefault(key) is { } won)
                grid.OrNull()?.setData(won, false);
        }
    }
}
