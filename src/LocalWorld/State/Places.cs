using rk;

namespace Larkfield.LocalWorld;

/// <summary>Finds stages, and channels with free space. A channel is one of several copies of a stage.</summary>
public sealed class Places(Tables tables)
{
    public const int FirstTown = 1001;

    public int Lobby => tables.Where((Stage stage) => stage.FIELD_TYPE, "LOBBY").FirstOrDefault()?.STAGE_IDX ?? FirstTown;

    /// <summary>Returns a stage, or null if it doesn't exist. If no tables are loaded, any number is valid.</summary>
    public Stage? Find(int stageIdx) => tables.All<Stage>().Count == 0
        ? new() { STAGE_IDX = stageIdx, DEFAULT_CHANNEL_COUNT = 1 }
        : tables.Find<Stage>(stageIdx);

    public Stage? FirstOfType(string stageType) => tables.Where((Stage stage) => stage.STAGE_TYPE, stageType).FirstOrDefault();

    /// <summary>Returns the id of a channel's battle server. It is never 0, because 0 means that there is
    /// none.</summary>
    public static uint BattleServer(int stageIdx, int channel) => (uint)(stageIdx * 100 + channel);

    /// <summary>Returns the current number of players in a channel.</summary>
    public static int Crowd(Transaction tx, int stageIdx, int channel)
        => tx.All<Player>().Where(p => p.IsOnline && p.Stage == stageIdx && p.Channel == channel).Count();

    /// <summary>Whether a channel has space for a player. If the player is already in it, he isn't counted. A stage
    /// without channels always has space, because each entry creates a new field.</summary>
    public static bool HasRoom(Player player, Stage stage, int channel)
    {
        var own = player.IsOnline && player.Stage == stage.STAGE_IDX && player.Channel == channel ? 1 : 0;
        return stage.DEFAULT_CHANNEL_COUNT == 0 || stage.CHANNEL_MAX_USER == 0
            || Crowd(player.Tx, stage.STAGE_IDX, channel) - own < stage.CHANNEL_MAX_USER;
    }

    /// <summary>Returns the player's current channel number if that channel has space in the new stage, otherwise the
    /// first channel with space. Returns null if all are full.</summary>
    public static int? ChooseChannel(Player player, Stage stage)
        => Enumerable.Range(1, Math.Max(1, stage.DEFAULT_CHANNEL_COUNT)).OrderBy(channel => channel != player.Channel)
            .Cast<int?>().FirstOrDefault(channel => HasRoom(player, stage, channel!.Value));
}
