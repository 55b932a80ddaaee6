using System.Numerics;

namespace Larkfield;

/// <summary>Colours the sprite on this object to show whether the skill is disabled or lacks a target. Despite the
/// class's name, the cooldown plays no part.</summary>
public class XUISkillCoolDownSpriteColor : XUISkillElement
{
    public Vector4 READY_SPRITE_COLOR = Vector4.One, DISABLED_SPRITE_COLOR = new(1, 0, 0, 1);

    public override void SetSkill(ZSkillInfo x)
    {
        Take(x);
        FollowSkill(() => GetComponent<Sprite>().OrNull()?.color
            = x.disabled || LacksTarget ? DISABLED_SPRITE_COLOR : READY_SPRITE_COLOR);
    }
}

/// <summary>Disables the collider on this object while the skill can't be used, so that the skill's button ignores
/// touches.</summary>
public class XUISkillCollider : XUISkillElement
{
    public override void SetSkill(ZSkillInfo x)
    {
        Take(x);
        FollowSkill(Redraw);
    }

    internal bool IsUsable => x == null || !x.disabled && Remaining <= 0 && !LacksTarget;

    void Redraw() => GetComponent<Collider>().OrNull()?.Enabled
        = IsUsable && GetComponent<XUISkillAutoDimmed>().OrNull()?.IsAutomatic != true;
}

/// <summary>Dims and locks a skill's button while the skill is used automatically.</summary>
public class XUISkillAutoDimmed : XUISkillElement, IOnTrackingChanged
{
    // The `ActivateType` of skills that the player uses himself, unless an automatic battle mode does it for him.
    const byte Half = 1;

    public float alphaAuto = 0.3f, alphaManual = 1;

    /// <summary>A picture on the button that is visible while the skill is used automatically.</summary>
    public Sprite? AutoSprite;

    /// <summary>Whether the skill is used automatically in semi-automatic mode. In fully automatic mode, it always
    /// is.</summary>
    public bool dimmedHalfAuto;

    internal bool IsAutomatic => x != null
        && (KBattleScript.s_instance.OrNull()?.IsAutoTracking() == true || IsUsedIn(x.testXB.IsAutoAttack(x.caster)));

    // Whether the skill is used automatically in this mode.
    bool IsUsedIn(PlayerAutoMode mode) => mode == PlayerAutoMode.AUTO || mode == PlayerAutoMode.SEMI_AUTO && dimmedHalfAuto;

    public override void SetSkill(ZSkillInfo x)
    {
        Clear();
        if (x.sk.ActivateType != Half)
            return;
        Take(x);
        KBattleScript.s_instance.OrNull()?.AddSetTrackingOnOffChanged(this);
        del += () => KBattleScript.s_instance.OrNull()?.RemoveSetTrackingOnOffChanged(this);
        FollowSkill(Redraw);
    }

    public void OnTrackingChanged(bool tracking) => Redraw();

    // Updates the button's opacity, and whether it can be clicked.
    void Redraw()
    {
        if (x == null)
            return;
        var isAutomatic = IsAutomatic;
        GetComponent<Widget>().OrNull()?.alpha = isAutomatic ? alphaAuto : alphaManual;
        GetComponent<Collider>().OrNull()?.Enabled = !isAutomatic && GetComponent<XUISkillCollider>().OrNull()?.IsUsable != false;
        AutoSprite.OrNull()?.Enabled = isAutomatic;
    }
}

/// <summary>Shows its object while the server allows the hero to use this skill or, with `IS_NOT`, while it
/// doesn't.</summary>
public class XUISkillOpened : XUISkillElement
{
    public bool IS_NOT;
    [State] public bool isOpen;

    public override void SetSkill(ZSkillInfo x)
    {
        Take(x);
        x.onOpenedChanged += Redraw;
        del += () => x.onOpenedChanged -= Redraw;
        Redraw();
    }

    void Redraw()
    {
        isOpen = x!.sk.Opened;
        Object.SetActive(isOpen != IS_NOT);
    }
}
