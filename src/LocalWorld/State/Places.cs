using rk;

namespace Larkfield.LocalWorld;

/// <summary>Finds stages, and channels with room. Clients reach each channel as a battle server of its own.</summary>
public sealed class Places(Tables tables)
{
    public const int FirstTown = 1001;

    public int Lobby => tables.Where((Stage stage) => stage.FIELD_TYPE, "LOBBY").FirstOrDefault()?.STAGE_IDX ?? FirstTown;

    /// <summary>Returns a stage, or null when the tables don't have it. Without tables every stage exists.</summary>
    public Stage? Find(int stageIdx) => tables.All<Stage>().Count == 0
        ? new() { STAGE_IDX = stageIdx, DEFAULT_CHANNEL_COUNT = 1 }
        : tables.Find<Stage>(stageIdx);

    public Stage? FirstOfType(string stageType) => tables.Where((Stage stage) => stage.STAGE_TYPE, stageType).FirstOrDefault();

    /// <summary>Returns the id of a channel's battle server. It is never 0, which stands for none.</summary>
    public static uint BattleServer(int stageIdx, int channel) => (uint)(stageIdx * 100 + channel);

    /// <summary>Returns how many players are in a channel now.</summary>
    public static int Crowd(Transaction tx, int stageIdx, int channel)
        => tx.All<Player>().Where(p => p.IsOnline && p.Stage == stageIdx && p.Channel == channel).Count();

    /// <summary>Whether a channel has room for a player, who may be in it already. A stage without channels always has:
    /// each entry gets a field of its own.</summary>
    public static bool HasRoom(Player player, Stage stage, int channel)
    {
        var own = player.IsOnline && player.Stage == stage.STAGE_IDX && player.Channel == channel ? 1 : 0;
        return stage.DEFAULT_CHANNEL_COUNT == 0 || stage.CHANNEL_MAX_USER == 0
            || Crowd(player.Tx, stage.STAGE_IDX, channel) - own < stage.CHANNEL_MAX_USER;
    }

    /// <summary>Returns the player's present channel number if that channel of the stage has room, else the first with
    /// room; null when all are full.</summary>
    public static int? ChooseChannel(Player player, Stage stage)
        => Enumerable.Range(1, Math.Max(1, stage.DEFAULT_CHANNEL_COUNT)).OrderBy(channel => channel != player.Channel)
            .Cast<int?>().FirstOrDefault(channel => HasRoom(player, stage, channel!.Value));
}
