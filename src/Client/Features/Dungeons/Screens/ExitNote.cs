namespace Larkfield;

/// <summary>Shows what leaving a field costs the player, in the dialog that asks for confirmation.</summary>
public class ExitNote : Component
{
    public Label? label;

    protected override void OnEnabled() => label.OrNull()?.text = L.T(Price);

    /// <summary>Adds that the player also leaves his party.</summary>
    public void TellEndOfParty() => label.OrNull()?.text += " " + L.T("파티에서도 빠집니다.");

    static string Price => MainDataManager.areaNpcMgr switch
    {
        { CURRENT_STAGE.STAGE_TYPE: "PVP" or "PVP2" or "GUILD_WAR" } => "지금 나가면 집니다. 쓴 입장 횟수도 돌아오지 않습니다.",
        { } area when area.IsTotalRewardStage() || area.CURRENT_STAGE?.STAGE_TYPE == "INFINITE"
            => IsInStory(area.CURRENT_STAGE) ? "이야기가 보낸 길이라 입장 횟수는 줄지 않습니다." : "쓴 입장 횟수는 돌아오지 않습니다.",
        { CURRENT_STAGE.STAGE_TYPE: "GUILD_RVR" } when MainDataManager.IsRealmBattleOver
            => "전장이 끝나서 다시 들어올 수 없습니다.",
        { CURRENT_STAGE.STAGE_TYPE: "GUILD_SIEGE" or "GUILD_RVR" or "CLASH_ROYAL" } => "입장 시간 안에는 다시 올 수 있습니다.",
        { CURRENT_STAGE.STAGE_TYPE: "TUTO" or "TUTO_BOSS" } => "마을로는 이 밤이 끝나야 갈 수 있습니다.",
        _ => "언제든 다시 올 수 있습니다.",
    };

    // Whether an open quest of the main story takes place in the stage. If so, the visit doesn't use up one of the
    // player's limited visits.
    static bool IsInStory(rk.Stage? stage)
        => stage?.IN_STAGE_OPEN_QUEST_LIST.Exists(static quest => quest.QUEST_TYPE == "MAIN") == true;
}
