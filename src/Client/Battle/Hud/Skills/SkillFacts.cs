namespace Larkfield;

/// <summary>The skill's icon, in the sprite on this object.</summary>
public class XUISkillSpriteName : XUISkillElement, XUISKillEmentInstantSet
{
    public override void SetSkill(ZSkillInfo x)
    {
        if (x.heroSkillInfo is { } row && GetComponent<Sprite>() is { } sprite)
            SpriteUtil.SetSprite(sprite, row.SKILL_SPRITE ?? "", "");
    }
}

[UnusedHere]
public class XUISkillName : XUISkillElement
{
    public override void SetSkill(ZSkillInfo x) => ShowText(x.heroSkillInfo?.SKILL_NAME);
}

[UnusedHere]
public class XUISkillLevel : XUISkillElement, ISKillLevelChanged
{
    public override void SetSkill(ZSkillInfo x)
    {
        Take(x);
        x.AddOnSkillLevelChanged(this);
        del += () => x.RemoveOnSkillLevelChanged(this);
        OnSkillLevelChanged(x);
    }

    public bool OnSkillLevelChanged(ZSkillInfo skillInfo)
    {
        if (skillInfo == x)
            ShowText(skillInfo.sk.SkillLevel.ToString());
        return skillInfo == x;
    }
}

/// <summary>Marks a skill that a talent has changed: `Focus` for the first variant, `Focus2` for the second.</summary>
public class XUISkillTalented : XUISkillElement, XUISKillEmentInstantSet
{
    public SceneObject? Focus, Focus2;

    public override void SetSkill(ZSkillInfo x)
    {
        Show(Focus, x.heroSkillInfo?.TALENT_ORDER == 1);
        Show(Focus2, x.heroSkillInfo?.TALENT_ORDER == 2);
    }
}

/// <summary>Shows any public field of the skill's table row or, failing that, of its client configuration.</summary>
public class XUISkillVarName : XUISkillElement, XUISKillEmentInstantSet
{
    public string VAR_NAME = "", FORMAT = "{0}";

    public override void SetSkill(ZSkillInfo x)
    {
        if (x.heroSkillInfo is not { } row)
            return;
        if (VAR_NAME == "SKILL_NAME" && row is { TALENT_IDX: >= 1, TALENT: { } talent })
            ShowText(string.Format(FORMAT, talent.TALENT_NAME));
        else if (TryReadField(row, VAR_NAME, out var text) || TryReadField(x.cinfo, VAR_NAME, out text))
            ShowText(string.Format(FORMAT, text));
        else
            ShowText("");
    }
}

/// <summary>When the server reports that the skill was cast, plays the effect `CPRESET` and shows the skill in the HUD
/// element `TARGET_SHORTCUT`.</summary>
public class XUISkillActivated : XUISkillElement
{
    /// <summary>The name of a HUD element, such as a banner, that shows the skill when it is cast.</summary>
    public string TARGET_SHORTCUT = "";
    public CSkillPreset? CPRESET;

    /// <summary>Registers this element to be notified when the skill is cast. `Clear` ends the registration.</summary>
    public override void SetSkill(ZSkillInfo x)
    {
        Take(x);
        x.activatedHandler.Add(this);
        del += () => x.activatedHandler.Remove(this);
    }

    public void OnInvoked(IXShortcutProvider pri, IDisplayObject go, IXContext context)
    {
        if (x != null && TARGET_SHORTCUT != "" && pri.GetShortCut(TARGET_SHORTCUT).OrNull() is { } display)
            foreach (var element in display.Object.GetComponentsBelow<XUISkillElement>(includeInactive: true))
                if (element is XUISKillEmentInstantSet)
                    element.SetSkill(x);
        CPRESET.OrNull()?.OnInvoke(pri, go, context);
    }
}
