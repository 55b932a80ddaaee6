using System.Globalization;

namespace Larkfield;

/// <summary>The times of day at which field bosses appear, in the server's time zone.</summary>
public class FieldBossProvider() : DataProviderDicInt<rk.FieldBossSetting>(row => row.STAGE_IDX)
{
    Dictionary<int, List<rk.FieldBossSetting>> fieldBossListByStageDic = [];

    public override string RESOURCE_NAME => "FIELDBOSS";

    public override void ThreadInit()
    {
        base.ThreadInit();
        fieldBossListByStageDic = list.Where(row => TableKey.TryParse(row.SPAWN_AT, out _)).GroupBy(row => row.STAGE_IDX)
            .ToDictionary(stage => stage.Key,
            // SPAWN_AT has the format HHMM without leading zeros. Sort it by number, so that "930" comes before "1230".
            stage => stage.OrderBy(row => int.Parse(row.SPAWN_AT!, CultureInfo.InvariantCulture)).ToList());
    }

    /// <summary>Returns the bosses of a stage by spawn time, or null if the stage has none.</summary>
    public List<rk.FieldBossSetting>? getFieldBossListByStage(int stage_idx)
        => fieldBossListByStageDic.GetValueOrDefault(stage_idx);

    /// <summary>Returns whether the boss is in the field now. `seconds` is the time until it leaves or, if it isn't
    /// there, until it appears.</summary>
    public bool getFieldBossSpawnTime(rk.StageMonster boss, out float seconds)
    {
        seconds = 0;
        if (getFieldBossListByStage(boss.STAGE_IDX) is not { } spawns)
            return false;
        var now = TimerUtil.getServerDateTime();
        var today = spawns.ConvertAll(spawn => TimerUtil.getTimeByDateHHMM(now, spawn.SPAWN_AT!));
        // Includes yesterday's last appearance, because that boss may still be there.
        List<DateTime> times = [today[^1].AddDays(-1), .. today, today[0].AddDays(1)];
        var last = times.FindLastIndex(time => time <= now);
        var end = times[last].AddSeconds(boss.STAY);
        seconds = (float)((now <= end ? end : times[last + 1]) - now).TotalSeconds;
        return now < end;
    }
}
