namespace Larkfield;

/// <summary>A bar that shows the health of a camp's monsters or walls, or the camp's experience.</summary>
public class XUICampHPBar : XUICampElement
{
    public enum HP_FILTER { ALL = 1, BOSS, NAMED, EXP, WALL }

    public HP_FILTER HP_TYPE = HP_FILTER.ALL;

    /// <summary>If above 0, the bar shows only a monster or wall that belongs to this step of the stage. The steps of a
    /// stage are played one after the other.</summary>
    public int STEP;

    uint _campKey;

    public override void OnSetCamp(List<PlayerInfo> players, uint campKey)
    {
        _campKey = campKey;
        OnSetCamp(players);
    }

    public override void OnSetCamp(List<PlayerInfo> players)
    {
        Clear();
        var ratio = HP_TYPE switch
        {
            HP_FILTER.BOSS => BossOf(_campKey)?.hpRatio,
            HP_FILTER.NAMED or HP_FILTER.WALL => players.Select(player => player.units.Values.FirstOrDefault(IsMeant))
                .LastOrDefault(unit => unit != null)?.hpRatio,
            HP_FILTER.EXP when BossOf(_campKey) is { } boss => boss.expRatio ??= ExpRatio(boss),
            _ => null,
        };
        if (ratio != null)
            Follow(ratio, () => ShowShare(ratio.ex.Eval()));
    }

    bool IsMeant(ZUnitObject unit) => unit.playerId == 0 && (_campKey == 0 || unit.x.CampIndex == _campKey)
        && (STEP <= 0 || unit.x.STEP == STEP)
        && (HP_TYPE == HP_FILTER.WALL ? unit.MOB_INFO?.MOB_TYPE == "WALL" : unit.MOB_INFO?.IS_NAMED != false);

    static VLExNotify<VLExpression> ExpRatio(ZUnitObject boss) => new(new("EXP/100", _ => boss.EXP), [boss.EXP]);
}
