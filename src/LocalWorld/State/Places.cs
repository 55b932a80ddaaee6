using rk;

namespace Larkfield.LocalWorld;

/// Stages and their channels. Each channel of a stage has a battle server of its own.
public sealed class Places(Tables tables)
{
    public const int FirstTown = 1001;

    public int Lobby => tables.Where((Stage stage) => stage.FIELD_TYPE, "LOBBY").FirstOrDefault()?.STAGE_IDX ?? FirstTown;

    /// None when the tables don't know it; without tables every stage is as good as another.
    public Stage? Find(int stageIdx) => tables.All<Stage>().Count == 0
        ? new() { STAGE_IDX = stageIdx, DEFAULT_CHANNEL_COUNT = 1 }
        : tables.Find<Stage>(stageIdx);

    /// Never 0, which means that there is none.
    public static uint BattleServer(int stageIdx, int channel) => (uint)(stageIdx * 100 + channel);

    /// Players who are there now.
    public static int Crowd(Transaction tx, int stageIdx, int channel)
        => tx.All<Player>().Where(p => p.IsOnline && p.Stage == stageIdx && p.Channel == channel).Count();
}
