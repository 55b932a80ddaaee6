namespace Larkfield;

/// The notice that a field boss has come.
public partial class FieldBossController : Component
{
    public SceneObject? huntButton;

    public void SetInfo(int mobIdx, bool isAlive)
    {
        if (MainDataProvider.getMonsterProvider()?.getInfo(mobIdx) is { } monster)
            Object.Bind(monster);
        huntButton.OrNull()?.SetActive(isAlive);
    }

    public void Hunt()
    {
        if (MainDataManager.areaNpcMgr is { FIELD_BOSS: { } boss, FIELD_BOSS_STAGE: { } stage })
            TraceUtil.BeginTraceMob(stage.STAGE_IDX, [boss.BOSS_IDX], explicitCancel: true, isWithFighting: false,
                cancelQuest: true);
    }
}

/// The player's place among those who felled a boss, and the rewards for it.
public partial class FieldBossResultController : Component
{
    public Label? rankLabel, damageLabel;
    public ProgressBar? share;
    public GridMapper? rewardGrid;

    public void SetData(int rank, rk.UserDamageInfo? own, long totalDamage, Dictionary<string, rk.DiceReward[]>? rewards)
    {
        var dealt = own?.DamageStat?.ApplyDamage ?? 0;
        rankLabel.OrNull()?.text = rank > 0 ? rk.Texts.Fill("{0}위", rank) : "-";
        damageLabel.OrNull()?.text = rk.Texts.Fill("{0:#,0} / {1:#,0}", dealt, totalDamage);
        share.OrNull()?.value = totalDamage > 0 ? (float)dealt / totalDamage : 0;
        rewardGrid.OrNull()?.setData((rewards ?? []).Values.SelectMany(group => group).Select(won
            => new rk.Reward { REWARD_TYPE = won.REWARD_TYPE, REWARD_VALUE = won.REWARD_VALUE,
                REWARD_CNT = won.REWARD_CNT }), false);
    }
}
