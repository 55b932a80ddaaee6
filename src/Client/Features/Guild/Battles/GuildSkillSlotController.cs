/*
 * Turns two button presses into guild requests that have a price. Both take the same path: Look
 * gathers the held skill, its table row and its buff, then Ask shows the price, and the request
 * goes to the guild data manager only after the player agrees and the cost check passes. The
 * success popup comes from that request's callback. No skill is stored here, as each press reads
 * the bound data again.
 */
namespace Larkfield;

/// <summary>Shows a skill of the guild. One button buys its effect for a limited time, the other raises the skill's
/// level.</summary>
public class GuildSkillSlotController : Component
{
    const string Purchase = "[{0}] 길드 스킬을\n{1:#,0} {2}로 구매하시겠습니까?", Raise = "[{0}] 스킬을 \n{1:#,0} {2}로 레벨업 하시겠습니까?";

    static GuildDataManager? Guilds => MainDataManager.getGuildDataManager();
    static GuildSkillProvider? Rows => MainDataProvider.getGuildSkillProvider();

    public rk.GuildSkillNative? getSlotGuildSkillInfo() => this.Bound<rk.GuildSkillNative>();

    (rk.GuildSkillNative Held, rk.GuildSkill Row, rk.Buff Buff)? Look()
    {
        if (getSlotGuildSkillInfo() is not { } held)
            Log.Warning("data mapper is null");
        else if (held.BUFF_INFO is not { } buff || held.GUILD_SKILL is not { } row)
            Log.Warning("skill is null");
        else
            return (held, row, buff);
        return null;
    }

    public void useGuildSkill()
    {
        if (Look() is not var (held, row, buff))
            return;
        // A duration above 60 seconds is told in whole minutes, so 150 becomes 2, while exactly 60
        // is still told in seconds.
        Ask("길드 스킬 구입", rk.Texts.Fill(Purchase, buff.DP_NAME, row.COST_VALUE, row.USE_COST_DP),
            held.SKILL_IDX, now => CostUtil.checkCost(now.COST_TYPE, now.COST_VALUE),
            () => Guilds?.UseGuildSkill(held.SKILL_IDX, () => PopupManager.showAlertPopup2(L.T("길드 스킬 구입 완료"), buff.DURATION > 60
                ? rk.Texts.Fill("{0}분 동안 유지되는\n[{1}] 길드 스킬을 획득하였습니다.", buff.DURATION / 60, buff.DP_NAME)
                : rk.Texts.Fill("{0}초 동안 유지되는\n[{1}] 길드 스킬을 획득하였습니다.", buff.DURATION, buff.DP_NAME))));
    }

    public void upgradeGuildskill()
    {
        if (Look() is not var (held, row, buff))
            return;
        if (Guilds?.getUserGuild()?.LEVEL < row.OPEN_LEVEL)
        {
            PopupManager.showAlertPopup2(L.T("레벨 미달"), rk.Texts.Fill("길드 레벨 {0} 이상 가능합니다.", row.OPEN_LEVEL));
            return;
        }
        // Looked up before the request, so that the callback can name both values even if the held
        // skill has changed by then. It is null at the last level, and then no success popup
        // appears.
        var next = held.NEXT_GUILD_SKILL is { } level ? MainDataProvider.getBuffProvider()?.getInfo(level.SKILL_IDX) : null;
        Ask("길드 스킬 레벨업",
            rk.Texts.Fill(Raise, buff.DP_NAME, row.LEVELUP_VALUE, row.UPGRADE_COST_DP),
            held.SKILL_IDX, now => CostUtil.checkGuildCost(now.LEVELUP_TYPE, now.LEVELUP_VALUE),
            () => Guilds?.UpgradeGuildSkill(held.SKILL_IDX, () =>
            {
                if (next != null)
                    PopupManager.showAlertPopup2(L.T("스킬 레벨업 완료"), rk.Texts.Fill("[{0}] {1}%에서 {2}%로 레벨업 되었습니다.", buff.DP_NAME,
                        buff.STAT_VALUE, next.STAT_VALUE));
            }));
    }

    // Asks the player to confirm a payment. Then calls `pay`, or tells him that he can't afford it.
    static void Ask(string title, string text, int skillIdx, Func<rk.GuildSkill, bool> canPay, Action pay)
    {
        // Declared ahead of the call because the callback captures the variable to close the very
        // popup that showConfirmPopup returns.
        SceneObject? question = null;
        question = PopupManager.showConfirmPopup(L.T(title), text, () =>
        {
            // Reads the row again on consent. Without one, nothing is paid and the question stays
            // open.
            if (Rows?.getInfo(skillIdx) is not { } now)
                return;
            var isPayable = canPay(now);
            PopupManager.close(question);
            if (isPayable)
                pay();
            else
                PopupManager.showAlertPopup2(L.T("비용 부족"), L.T("비용이 부족합니다."));
        }, noClose: true);
    }
}
