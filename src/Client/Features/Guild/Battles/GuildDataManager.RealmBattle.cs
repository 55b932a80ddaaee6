using RC;

namespace Larkfield;

// The realm battle of two guilds.
public partial class GuildDataManager
{
    /// <summary>Whether the guild has applied for the realm battle. Unknown until `IS_CALL_APPLY_GUILD_RVR` is
    /// true.</summary>
    public bool IS_APPLY_GUILD_RVR { get; set; }
    public bool IS_CALL_APPLY_GUILD_RVR { get; set; }

    /// <summary>Passes to `cb` how many realm battles the player's guild has won, drawn and lost.</summary>
    public void GetGuildRvrInfo(Action<int, int, int>? cb) => guild.load_guild_rvr_info(Server,
        OnReply<guild.load_guild_rvr_info_res>(reply => cb?.Invoke(reply.winCnt, reply.drawCnt, reply.loseCnt)));

    public void GetGuildRvrApplyInfo(Action? cb)
        => guild.load_guild_rvr_apply_info(Server, OnReply<guild.load_guild_rvr_apply_info_res>(reply =>
    {
        (IS_CALL_APPLY_GUILD_RVR, IS_APPLY_GUILD_RVR) = (true, reply.isApply);
        cb?.Invoke();
    }));
}
