namespace Larkfield;

/// <summary>Shows the objective in one line when the player arrives in a game mode. Modes that introduce themselves
/// differently, such as team matches and raids, have no text here.</summary>
public class StageAims : Component
{
    const float Time = 4;
    const uint Defenders = 1;

    const string Cellar = "방마다 몬스터를 모두 쓰러뜨리면 문이 열립니다. 시간 안에 끝 방의 보스까지 이기세요.";

    static readonly Dictionary<string, string> aims = new()
    {
        ["DUNGEON"] = Cellar,
        ["HERO_DUNGEON"] = Cellar,
        ["ANCIENT"] = Cellar,
        ["WEEKDUNGEON"] = "시간 안에 방마다 몬스터를 모두 쓰러뜨리세요.",
        ["EXPDUNGEON"] = "몰려오는 갓동이를 시간 안에 모두 쓰러뜨리세요.",
        ["GOLDDUNGEON"] = "금빛 옹이뿔이 배에 오르기 전에 쓰러뜨리세요.",
        ["ESCORT2"] = "짐꾼 허수아비 곁에서 숲을 건너세요. 짐꾼이 쓰러지면 집니다.",
        ["SINGLE"] = "방마다 왕이 하나씩 있습니다. 시간 안에 모두 쓰러뜨리세요.",
        ["INFINITE"] = "시간 안에 모두 쓰러뜨리면 다음 층이 열립니다.",
        ["GUILD_RVR"] = "상대와 몬스터를 쓰러뜨려 점수를 모으세요. 시간이 다하면 많이 모은 길드가 이깁니다.",
        ["CLASH_ROYAL"] = "끝 방의 왕을 쓰러뜨리세요. 왕은 쓰러져도 5분 뒤에 돌아옵니다.",
    };

    // The stage whose objective was last shown. Prevents repeating it when the player returns from another screen.
    int toldStage;

    static rk.Stage? Stage => MainDataManager.areaNpcMgr?.CURRENT_STAGE;

    /// <summary>The goal of a siege: one text for the defenders, another for the attackers.</summary>
    public static string OfSiege => KBattleScript.s_instance.OrNull()?.campIndex == Defenders
        ? "시간이 다할 때까지 성문 둘과 성의 등불을 지키세요." : "성문 둘을 부수고 성의 등불을 꺼뜨리세요.";

    bool isNew;

    protected override void OnEnabled() => StageChanged();

    public void StageChanged() => isNew = true;

    // Shows the stage's objective after loading. It may depend on the player's side in the battle, which isn't known
    // earlier.
    protected override void OnUpdate()
    {
        if (!isNew || LoadingController.isLoadingStatus() || LoadingController.GetActiveLoadingController())
            return;
        isNew = false;
        Tell();
    }

    void Tell()
    {
        if (Stage is not { } stage || stage.STAGE_IDX == toldStage)
            return;
        toldStage = stage.STAGE_IDX;
        // Once a siege has begun, other messages announce its objectives.
        var aim = stage.STAGE_TYPE != "GUILD_SIEGE" ? aims.GetValueOrDefault(stage.STAGE_TYPE ?? "")
            : KBattleScript.s_instance.OrNull()?.GetStepCount() > 0 ? null : OfSiege;
        if (aim == null)
            return;
        var toast = PopupManager.ToastAlert(L.T(aim), "StageAimPopup", Time);
        toast.Bind(stage);
        AnnouncementTurn.DropUnless(toast, () => Stage?.STAGE_IDX == stage.STAGE_IDX);
    }
}
