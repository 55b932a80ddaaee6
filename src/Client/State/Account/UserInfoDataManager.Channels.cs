using RC;

namespace Larkfield;

// The channels of a stage: parallel copies of it, each with different players.
public partial class UserInfoDataManager
{
    int currentChannelNum, channelCount;
    List<rk.ChannelInfo>? ChannelInfoList, PartyChannelInfoList;

    /// <summary>The number of the channel (parallel copy of the stage) in which the player is. 0 in the guild's
    /// town.</summary>
    public int getCurrentChannel() => currentChannelNum;
    public int getChannelCount() => channelCount;

    /// <summary>The channels of the stage: the player's own first, then the others, the emptiest first.</summary>
    public List<rk.ChannelInfo>? getChannelList() => ChannelInfoList;

    /// <summary>The channels in which the player's party members are.</summary>
    public List<rk.ChannelInfo>? getPartyChannelInfo() => PartyChannelInfoList;

    public List<rk.ChannelInfo>? getRecommendChannelInfo()
        => ChannelInfoList?.Count > SettingProvider.GlobalSetting.RECOMMEND_CHANNEL_COUNT
            ? ChannelInfoList[..SettingProvider.GlobalSetting.RECOMMEND_CHANNEL_COUNT]
            : ChannelInfoList;

    public void GetStageChannelList(rk.Stage? stage)
    {
        if (StageProvider.IsNullOrEmpty(stage))
        {
            Log.Error("Stage is null");
            return;
        }
        user.get_recommend_channel_list(Server, stage!.STAGE_IDX, currentChannelNum, (reply, error) =>
        {
            if (error != null)
            {
                Log.Error($"The channels can't be loaded: {error.ErrorCode} {error.ErrorMsg}");
                return;
            }
            var channels = reply.list ?? [];
            ChannelInfoList =
            [
                .. channels.OrderByDescending(c => c.IS_CURRENT_CHANNEL).ThenBy(c => c.USER_COUNT).ThenBy(c => c.CHANNEL_NUM)
            ];
            PartyChannelInfoList = [.. channels.Where(c => c.PARTY_MEMBER_IN_CHANNEL.Count > 0).OrderBy(c => c.CHANNEL_NUM)];
            channelCount = reply.channelCount;
            onChannelListUpdate.Raise();
        });
    }

    /// <summary>Loads the number of players in a channel and passes it to `cb`.</summary>
    public void GetChannelInfo(int stgaeIdx, int channelNum, Action<int>? cb)
        => user.get_channel_info(Server, stgaeIdx, channelNum,
            OnReply<user.get_channel_info_res>(reply => cb?.Invoke(reply.userCount)));

    public void ChangeChannel(int channelNum) => ChangeChannel(channelNum, null);

    /// <summary>Enters another channel of the stage, and then calls `arrived`.</summary>
    internal void ChangeChannel(int channelNum, Action? arrived)
    {
        if (channelNum == currentChannelNum)
        {
            MainDataManager.Toast(L.T("현재 입장 중인 채널입니다."));
            return;
        }
        user.change_channel(Server, NowStage()?.STAGE_IDX ?? 0, channelNum, OnCoveredReply<user.change_channel_res>(reply =>
        {
            UIOnOffManager.SetByTag("SET_NORMAL", true);
            PopupManager.close(isAll: true);
            MainDataManager.questMgr!.CancelQuest(setAuto: false);
            currentChannelNum = reply.currChannelNum;
            MainDataManager.BattleServerId = reply.battleServerId;
            KBattleScript.BeginBattle(no_loading_sprite: false);
            if (arrived != null)
                LoadingController.AddLoadingDoneEvent(arrived);
            last_bg = "";
            onChannelListUpdate.Raise();
        }));
    }
}
