using vq;

namespace Larkfield;

// Handles the server's messages about casting bars and about the skills, stats and buffs of units.
public partial class KBattleScript
{
    // The cooldown in seconds that a skill gets when it is used. It is long enough to last until the server sends the
    // real one.
    const float UntilFurtherNotice = 10_000_000;

    // --- Skill slots

    ZSkillInfo? FindSkill(uint objId, byte slot) => FindUnit(objId)?.skills?.GetValueOrDefault(slot);

    void CMD_SkillInfo(VMsgSkillInfo m)
    {
        if (FindUnit(m.ObjId) is not { } unit)
            return;
        unit.skills ??= [];
        if (unit.skills.TryGetValue(m.SkillIdx, out var replaced))
            UnregisterUpdateFrame(replaced);
        var skill = unit.skills[m.SkillIdx] = new()
        {
            caster = unit,
            testXB = this,
            sk = m,
            cinfo = BattleProvider.GetSkillInfo(m.SkillGIdx),
            heroSkillInfo = MainDataProvider.getHeroSkillProvider()?.getInfo(m.SkillGIdx),
            disabled = m.Disabled,
        };
        skill.ChangeRemain(m.Remain.toTime);
    }

    void CMD_SkillUpdate(VMsgSkillUpdate m) => SetCooldown(FindSkill(m.ObjId, m.SkillIdx), m.Remain.toTime);
    void CMD_SkillReady(VMsgSkillReady m) => SetCooldown(FindSkill(m.ObjId, m.SkillIdx), 0);
    void CMD_SkillUsed(VMsgSkillUsed m) => SetCooldown(FindSkill(m.ObjId, m.SkillIdx), UntilFurtherNotice);
    void CMD_SkillEnabled(VMsgSkillEnabled m) => SetDisabled(FindSkill(m.ObjId, m.SkillIdx), false);
    void CMD_SkillDisabled(VMsgSkillDisabled m) => SetDisabled(FindSkill(m.ObjId, m.SkillIdx), true);
    void CMD_BlinkChanged(VMsgBlinkChanged m) => FindSkill(m.ObjId, m.SkillId)?.SetBlink(m.Enable);
    void CMD_Skilled(VMsgSkilled m) { }

    static void SetCooldown(ZSkillInfo? skill, float seconds)
    {
        skill?.ChangeRemain(seconds);
        skill?.NotiFy();
    }

    static void SetDisabled(ZSkillInfo? skill, bool disabled)
    {
        skill?.disabled = disabled;
        skill?.NotiFy();
    }

    // Pauses the skill's cooldown until the server sends `VMsgSkillOpened` for this skill.
    void CMD_SkillClosed(VMsgSkillClosed m)
    {
        if (FindSkill(m.ObjId, m.SkillIdx) is not { } skill)
            return;
        if (skill is { sk.Opened: true, heroSkillInfo.SKILL_GROUP: var group })
            (skill.caster.remains ??= [])[group] = (float)(skill.willBeActivatableTime - Clock.GameTime);
        skill.SetOpen(false);
    }

    void CMD_SkillOpened(VMsgSkillOpened m)
    {
        if (FindSkill(m.ObjId, m.SkillIdx) is not { } skill)
            return;
        skill.SetOpen(true);
        if (skill.heroSkillInfo is { } row && skill.caster.remains?.GetValueOrDefault(row.SKILL_GROUP) is > 0 and var left)
            SetCooldown(skill, left);
    }

    void CMD_SkillLevelUpdate(VMsgSkillLevelUpdate m)
        => FindUnit(m.ObjId)?.skills?.Values.FirstOrDefault(skill => skill.sk.SkillGIdx == m.SkillGUID)
            ?.SetLevel(m.SkillLevel);

    // --- New values of stats, and the time left of buffs

    void CMD_StatChanged(VMsgStatChanged m) => FindUnit(m.ObjId)?.SetStatMilliValue(m.StatId, m.Value);
    void CMD_StatChanged_U32(VMsgStatChangedU32 m) => FindUnit(m.ObjId)?.SetStatMilliValue(m.StatId, m.Value);

    void CMD_StatChanged_UInt8(VMsgStatChangedUInt8 m)
        => FindUnit(m.ObjId)?.SetStatMilliValue(m.StatId, m.Value * 1000);

    // The time left of the hero's buffs, by the number of their stat. They go on in the next field, where he is a new unit.
    readonly Dictionary<ushort, ZExpire> heroTags = [];

    // In seconds. The time left that the server reports may be this much shorter than expected.
    const float ReportTolerance = 2;

    void CMD_VMsgTagExpire(VMsgTagExpire m)
    {
        if (FindUnit(m.ObjId) is not { } unit)
            return;
        var now = Clock.GameTime;
        var tag = unit.GetExpireTag(m.StatNo);
        var before = tag;
        if (unit.playerId == playerId)
        {
            before = heroTags.GetValueOrDefault(m.StatNo, tag);
            heroTags[m.StatNo] = tag;
        }
        var (wholeTime, expected) = (before.expireAt - before.startAt, before.expireAt);
        // Integer division, because only whole seconds count.
        tag.expireAt = now + m.RemainMilliSeconds / 1000;
        // The server also reports the time left of a buff that goes on, as after a cut scene. Its bar must not be full
        // again then. If less time is left than expected, a shorter buff has begun.
        var isShorter = tag.expireAt > now && tag.expireAt < expected - ReportTolerance;
        tag.startAt = expected <= now || isShorter ? now : Math.Min(now, tag.expireAt - wholeTime);
    }

    // --- Casting bars

    void CMD_CastingStart(VMsgCastingStart m)
    {
        Log.Info("CASTING...");
        StartCasting(m.EffId, m.CastingTemplate, m.Text, m.Duration);
    }

    void CMD_NpcCastingStart(VMsgNpcCastingStart m)
    {
        if (MainDataProvider.getNpcProvider()?.getInfo(m.NpcIdx) is { } npc)
            StartCasting(m.EffId, m.CastingTemplate, npc.CASTING_MSG, m.Duration);
    }

    void CMD_CastingDone(VMsgCastingDone m) => FinishCasting(m.EffId, m.Text);
    void CMD_NpcCastingDone(VMsgNpcCastingDone m) => FinishCasting(m.EffId, L.T("완료 중..."));
    void CMD_CastingCancel(VMsgCastingCanceled m) => CancelCasting(m.EffId, m.Text);
    void CMD_NpcCastingCancel(VMsgNpcCastingCanceled m) => CancelCasting(m.EffId, L.T("취소 중..."));

    void StartCasting(uint id, ushort template, string? text, MilliSeconds duration)
    {
        if (BattleProvider.GetPivotString(template) is not { Length: > 0 } name)
            return;
        foreach (var bar in uiCache.castings)
            bar.SetCasting(id, name, text, duration.toTime);
    }

    void FinishCasting(uint id, string? text)
    {
        foreach (var bar in uiCache.castings)
            bar.Done(id, text);
    }

    void CancelCasting(uint id, string? text)
    {
        foreach (var bar in uiCache.castings)
            bar.Cancel(id, text);
    }
}
