using Larkfield;

namespace rk;

// Properties that the UI displays, for resources, worlds, channels and linked accounts.

public partial class UserResource
{
    const long ShortFrom = 1_000_000_000;

    public string SPRITE_NAME => CostUtil.getCostSprite(RESOURCE_TYPE);
    public string DESC => CostUtil.getCostDesc(RESOURCE_TYPE);
    public string ALL_AMT_DP => ALL_AMT < ShortFrom ? ALL_AMT.ToString("#,0") : (ALL_AMT / 1000).ToString("#,0") + "k";

    /// <summary>"Y" if the player has at least MAX_VALUE of this resource, otherwise "N". Resources without a maximum
    /// have a MAX_VALUE of 0, so they always return "Y".</summary>
    public string IS_OVER
        => MainDataProvider.getUserResourceTypeProvider()?.getInfo(RESOURCE_TYPE) is { } type && ALL_AMT >= type.MAX_VALUE
            ? "Y" : "N";
}

public partial class WorldInfo
{
    /// <summary>"CHECK" while the world is under maintenance, "JOIN" if the player has a character there, else
    /// "EMPTY".</summary>
    public string WORLD_CONDITION => WORLD_STATUS == "CHECK" ? "CHECK" : USER_WORLD_INFO is { USER_SEQ: > 0 } ? "JOIN" : "EMPTY";
}

public partial class UserLastLoginInfo
{
    public string DISPLAY_LAST_LOGIN_AT => LAST_LOGIN_AT.ToString("yyyy-MM-dd HH:mm:ss");
}

public partial class ChannelInfo
{
    public bool IS_CURRENT_CHANNEL => CHANNEL_NUM == MainDataManager.getUserInfoDataManager()?.getCurrentChannel();

    /// <summary>The party members who are in this channel, one of several copies of the same stage. Only their USER_SEQ
    /// is set.</summary>
    public List<UserInfo> PARTY_MEMBER_IN_CHANNEL => [.. (PARTY_USER_LIST ?? []).Select(seq => new UserInfo { USER_SEQ = seq })];

    /// <summary>How full the channel is, from 0 to 1.</summary>
    public float USER_PERCENT
    {
        get
        {
            if (MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is { } stage)
                return (float)USER_COUNT / stage.CHANNEL_MAX_USER;
            Log.Error("No Stage Error");
            return 0;
        }
    }

    /// <summary>How crowded the channel is, from 1 to 4.</summary>
    public int CHANNEL_STATE => USER_PERCENT switch
    {
        < 0.5f => 1,
        < 0.8f => 2,
        < 1 => 3,
        _ => 4,
    };

    public string? CHANNEL_STATE_DP => L.T(CHANNEL_STATE switch
    {
        1 => "쾌적",
        2 => "보통",
        3 => "혼잡",
        _ => "포화",
    });
}
