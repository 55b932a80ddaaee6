using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>One of a unit's skills, with its level and cooldown.</summary>
public sealed class Slot(byte index, SkillRow skill)
{
    public byte Index => index;
    public SkillRow Skill => skill;
    public int Level { get; internal set; } = 1;
    public bool IsOpen { get; internal set; } = true;

    /// <summary>When the skill can be used again, measured in the unit's `FightTime`.</summary>
    public long ReadyAt { get; internal set; }

    internal Vector3 Values;
    internal int Uses;
}

// Using skills.
public abstract partial class Unit
{
    const int BannerTime = 1500;

    // Milliseconds for which the motion of a skill may continue after the unit can act again.
    const int FollowThrough = 700;

    long busyUntil, castEndsAt, posedUntil;
    StateId pose;
    uint castId;

    public List<Slot> Slots { get; } = [];

    /// <summary>Whether the unit is currently using a skill.</summary>
    public bool IsBusy => Now < busyUntil;

    private protected bool CanAct => IsAlive && !hasStun && !IsBusy && !isAirborne && gait != Gait.Forced;

    private protected bool IsReady(Slot slot)
        => slot.IsOpen && FightTime >= slot.ReadyAt && !slot.Skill.IsPassive && (!IsSilenced || slot.Skill.AUTO == SkillUse.Basic);

    private protected bool IsInRange(Slot slot, Unit target)
        => slot.Skill.AIM == Side.Self || GapTo(target) <= slot.Skill.RANGE / 1000f;

    private protected bool IsWorthUsing(Slot slot, Unit target)
        => slot.Skill.WHEN == null || Field.Eval(slot.Skill.WHEN, this, target, slot.Values) >= 1;

    private protected void Use(Slot slot, Unit? target, float heading)
    {
        var skill = slot.Skill;
        Halt();
        Face(heading);
        // The skill may have been ready between two of the field's steps. That time counts towards the next cooldown, or
        // a small increase of the attack speed would have no effect.
        var late = FightTime - slot.ReadyAt;
        slot.ReadyAt = FightTime - (late < Field.StepTime ? late : 0) + CooldownOf(skill);
        busyUntil = Now + skill.CAST + Math.Max(skill.BUSY, skill.LOCK);
        if (skill.CAST + skill.LOCK > 0)
            Root(skill.CAST + skill.LOCK);
        if (skill.AIM == Side.Foe)
            StayInBattle();
        TellOwner(Wire.SkillUsed(Id, slot.Index));
        TellOwner(Wire.SkillReadyIn(Id, slot.Index, slot.ReadyAt - FightTime));
        if (skill.ANIM.Length > 0)
            Pose(skill.ANIM[slot.Uses++ % skill.ANIM.Length], busyUntil + FollowThrough);
        ShowToOwner(skill);
        Field.Blows.Begin(skill, slot.Values, this, skill.AIM == Side.Self ? this : target, heading, canBeBroken: true);
    }

    // Whether the unit is sitting. This must also be sent to viewers who arrive later.
    bool IsSeated => Now < posedUntil && pose == Field.Content.State("Sit_Start");

    private protected void Pose(StateId state, long until)
    {
        Tell(Wire.State(Id, state));
        posedUntil = until;
        pose = state;
    }

    /// <summary>Ends the motion of the last skill when the unit starts to walk. Otherwise it would slide across the
    /// ground.</summary>
    private protected void DropPose()
    {
        if (Now >= posedUntil || IsBusy)
            return;
        posedUntil = 0;
        Play("Locomotion");
    }

    private protected long CooldownOf(SkillRow skill) => skill.AUTO == SkillUse.Basic && Stats[Stat.AttackSpeed] > 0
        ? skill.COOLDOWN * 100 / Stats[Stat.AttackSpeed] : skill.COOLDOWN;

    /// <summary>Interrupts the skill that the unit is using.</summary>
    internal virtual void Interrupt()
    {
        Field.Blows.Break(this);
        busyUntil = 0;
        EndCast(isDone: false);
    }

    void ShowToOwner(SkillRow skill)
    {
        if (skill.CAST > 0)
        {
            castId = Field.NewId();
            castEndsAt = Now + skill.CAST;
            TellOwner(Wire.CastBegins(castId, skill.CAST, Field.Content.Look("Cast").TEXT, skill.Shown?.SKILL_NAME));
        }
        if (this is not HeroUnit { Viewer: { } owner } || Field.IsPreview)
            return;
        if (skill.AUTO != SkillUse.Basic)
        {
            var banner = Field.Effects.BeginFor(owner, BannerTime);
            banner.Tell(Wire.Banner(banner.Id, Id, skill.SKILL_IDX));
        }
        if (skill.CAMERA.No != 0)
        {
            var camera = Field.Effects.BeginFor(owner, busyUntil - Now);
            camera.Tell(Wire.Camera(camera.Id, Id, skill.CAMERA, busyUntil - Now));
        }
    }

    void StepCast()
    {
        if (castId != 0 && Now >= castEndsAt)
            EndCast(isDone: true);
    }

    void EndCast(bool isDone)
    {
        if (castId != 0)
            TellOwner(Wire.CastEnds(castId, isDone, isDone ? "" : "끊겼습니다"));
        castId = 0;
    }
}
