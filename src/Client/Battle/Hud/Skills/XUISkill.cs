namespace Larkfield;

/// <summary>A button that uses a skill. The `XUISkillElement`s below it in the scene show the skill's icon, cooldown
/// and so on.</summary>
public class XUISkill : XUI
{
    internal ZSkillInfo? Skill { get; private set; }

    public void SetSkill(ZSkillInfo s)
    {
        Skill = s;
        foreach (var element in Object.GetComponentsBelow<XUISkillElement>(includeInactive: true))
            element.SetSkill(s);
        var button = Object.GetOrAddComponent<UIButtonHandler>();
        button.pressingMode = s.cinfo?.KEEP_ON_PRESSING == true;
        button.handlerEx = s.ClickEx;
        button.handler = button.pressingMode ? null : () =>
        {
            s.Click();
            s.NotiFy();   // Shows the button as blocked until the server replies.
        };
    }

    public override void Clear()
    {
        foreach (var element in Object.GetComponentsBelow<XUISkillElement>(includeInactive: true))
            element.Clear();
    }
}

/// <summary>A widget that shows one aspect of a skill.</summary>
public abstract class XUISkillElement : XUI
{
    /// <summary>The bound skill; null while there is none.</summary>
    protected ZSkillInfo? x;

    public abstract void SetSkill(ZSkillInfo x);

    /// <summary>Seconds until the skill can be used. Very high while the server hasn't answered a press yet.</summary>
    protected double Remaining => x!.willBeActivatableTime - Clock.GameTime;

    protected float CoolDown => x!.sk.CoolDown.toTime;

    /// <summary>Whether the skill needs a target and its caster has none.</summary>
    protected bool LacksTarget => x!.cinfo?.ON_OUT_RANGE_TARGET == NeedsTarget && x.caster.target == null;

    const byte NeedsTarget = 2;

    /// <summary>Binds this element to the skill, instead of the one that it showed before.</summary>
    protected void Take(ZSkillInfo skill)
    {
        Clear();
        x = skill;
        del += () => x = null;
    }

    /// <summary>Redraws now and whenever the bound skill's state changes.</summary>
    protected void FollowSkill(defaultEvent_t redraw)
    {
        var skill = x!;
        skill.onChanged += redraw;
        del += () => skill.onChanged -= redraw;
        redraw();
    }
}

/// <summary>Marks the HUD elements that `XUISkillActivated` changes when a skill is cast, so that they show this
/// skill.</summary>
public interface XUISKillEmentInstantSet;

/// <summary>Listens for changes of a skill's level. Returning false removes the listener.</summary>
public interface ISKillLevelChanged
{
    bool OnSkillLevelChanged(ZSkillInfo skillInfo);
}
