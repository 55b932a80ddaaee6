using rk;

namespace Larkfield.LocalWorld;

/// Stages and their channels. Each channel of a stage has a battle server of its own.
public sealed class Places(Tables tables)
{
    const int FirstTown = 1001;

    public int Lobby => tables.Of<Stage>("STAGE").FirstOrDefault(stage => stage.FIELD_TYPE == "LOBBY")?.STAGE_IDX ?? FirstTown;

    /// None when the tables don't know it; without tables every stage is as good as another.
    public Stage? Find(int stageIdx)
    {
        var stages = tables.Of<Stage>("STAGE");
        return stages.Count == 0 ? new() { STAGE_IDX = stageIdx, DEFAULT_CHANNEL_COUNT = 1 } : stages.FirstOrDefault(stage => stage.STAGE_IDX == stageIdx);
    }

    /// Never 0, which means that there is none.
    public static uint BattleServer(int stageIdx, int channel) => (uint)(stageIdx * 100 + channel);

    /// Players who are there now.
    public static int Crowd(Progress progress, int stageIdx, int channel)
        => progress.Players.Count(p => p.Stage == stageIdx && p.Channel == channel && p.IsOnline);
}
