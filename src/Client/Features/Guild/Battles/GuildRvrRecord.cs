using Larkfield;

namespace rk;

public partial class GuildRvrInfo
{
    /// <summary>The record of the player's own guild.</summary>
    internal GuildRvrRecord? OwnRecord
        => GUILD_RVR1?.GUILD_SEQ == Session.vsession?.userInfo?.GUILD_SEQ ? GUILD_RVR1 : GUILD_RVR2;
}

public partial class GuildRvrRecord
{
    public bool IS_DECIDED => STATUS is "WIN" or "LOSE" or "DRAW";

    /// <summary>The reward for this guild's result in the realm battle. Looked up on first use.</summary>
    public List<Reward> GUILD_RVR_REWARD_LIST
    {
        get
        {
            if (guild_rvr_reward_list != null)
                return guild_rvr_reward_list;
            int? key = STATUS switch { "WIN" => 1, "DRAW" => 0, "LOSE" => -1, _ => null };
            var mode = MainDataProvider.getPvpProvider()?.getInfoByType("GUILD_RVR");
            return guild_rvr_reward_list = key == null || mode == null ? []
                : [.. MainDataProvider.getRewardProvider()?.getList("PVP", $"{mode.PVP_IDX}", key.Value) ?? []];
        }
    }
}
