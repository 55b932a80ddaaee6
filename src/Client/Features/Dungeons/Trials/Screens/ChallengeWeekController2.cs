using System.Collections;

namespace Larkfield;

/// <summary>The panel of the weekday dungeon, which offers different challenges each weekday. The server sends their
/// opening times.</summary>
public class ChallengeWeekController2 : ChallengeInfoController2
{
    public GridMapper? WeekGrid;

    // The challenges of the weekday dungeon, by weekday and then by difficulty.
    Dictionary<int, Dictionary<int, rk.Challenge>>? dic;

    /// <summary>The chosen weekday, from 1 (Sunday) to 7 (Saturday); -1 before one is chosen.</summary>
    [State] public int nowWeek = -1;

    rk.Challenge? today;

    bool IsYesterdays => today?.IsInWindow(0) == false;

    protected override void OnEnabled() => StartRoutine(FollowDays());

    // Switches to the next day's challenges at 05:00 while the panel is open.
    IEnumerator FollowDays()
    {
        while (true)
        {
            MainDataManager.getDungeonDataManager()?.LoadTimeDungeonList(() =>
            {
                if (!this.Alive())
                    return;
                if (IsYesterdays)
                    (isInit, dic, nowWeek) = (false, null, -1);
                setData();
            });
            do
                yield return new WaitSeconds(1);
            while (!IsYesterdays);
        }
    }

    public override void init()
    {
        isInit = true;
        if (!FindType())
            return;
        if (dic == null && MainDataManager.getDungeonDataManager()?.getTimeDungeonDic() is { } times)
        {
            dic = [];
            var rows = times.Values.Where(row => row.CHALLENGE_TYPE == "WEEK_DUNGEON").ToList();
            foreach (var row in rows)
            {
                if (!dic.TryGetValue(row.DP_ORDER, out var day))
                    dic[row.DP_ORDER] = day = [];
                day[row.DIFFICULTY] = row;
                if (nowWeek == -1 && row.IsInWindow(0))
                    (nowWeek, today) = (row.DP_ORDER, row);
            }
            WeekGrid.OrNull()?.setData(rows.FindAll(row => row.DIFFICULTY == 1), false);
        }
        if (SELECTED_CHALLENGE is { } selected)
            (nowWeek, difficulty) = (DayOf(selected), selected.DIFFICULTY);
        else
            difficulty = DefaultDifficulty;
        SELECTED_CHALLENGE = null;
        difficultyList.OrNull()?.drawList();
    }

    // Returns the weekday of a challenge. If several weekdays have the same stage, returns the one that is open now.
    int DayOf(rk.Challenge selected)
        => dic?.Values.Select(day => day.GetValueOrDefault(selected.DIFFICULTY))
            .FirstOrDefault(row => row?.STAGE_IDX == selected.STAGE_IDX && row.IsInWindow(0))?.DP_ORDER ?? selected.DP_ORDER;

    public override void setData()
    {
        if (!dm.Alive())
            return;
        if (!isInit)
            init();
        if (dic?.GetValueOrDefault(nowWeek)?.GetValueOrDefault(difficulty) is { } row)
            dm.setData(row);
    }

    public void setData(rk.Challenge? c)
    {
        if (c == null || !dm.Alive())
            return;
        nowWeek = c.DP_ORDER;
        setData();
    }
}

/// <summary>A weekday in the list. Touching it shows that day's challenges.</summary>
public class ChallengeWeekListSlotController2 : Component
{
    DataMapper? dm;
    ChallengeWeekController2? ctrl;

    protected override void OnCreated()
    {
        dm = GetComponent<DataMapper>();
        ctrl = GetComponentAbove<ChallengeWeekController2>();
    }

    public void setWeekday()
    {
        if (dm.Alive() && ctrl.Alive())
            ctrl.setData(dm.getData<rk.Challenge>());
    }
}
