namespace Larkfield;

[LayoutData]
public class KeySkillTemplateItem
{
    public string KEY = "";
    public XUISkill? TEMPLATE;
}

/// <summary>The skill bar. It creates the buttons of all the player's units once and shows those of the selected unit.
/// Each skill's configuration names the button's position and template.</summary>
public class XUISkills : XUIRoot
{
    public KeySkillTemplateItem[]? templates;

    // The skill buttons of each unit, by the unit's object id.
    readonly Dictionary<uint, List<XUISkill>> instances = [];

    public void SetUnits(IEnumerable<ZUnitObject> units)
    {
        Clear();
        foreach (var unit in units)
            SetUnit(unit);
        GetComponent<UIGrid>().OrNull()?.Reposition();
    }

    public void SetUnit(ZUnitObject x)
    {
        foreach (var overlay in Object.GetComponentsBelow<XUISkillLocked>(includeInactive: true))
        {
            overlay.Clear();
            overlay.Object.SetActive(true);
        }
        if (x.skills == null)
            return;
        var buttons = instances[x.x.ObjId] = [.. x.skills.Values.Select(MakeButton).OfType<XUISkill>()];
        foreach (var button in buttons)
            button.GetComponent<ActiveInActiveHandler>().OrNull()?.Check();
    }

    // Creates the button for a skill. Returns null if the layout defines no place or no template for it.
    XUISkill? MakeButton(ZSkillInfo skill)
    {
        if (skill.cinfo is not { } config || skill.testXB.GetShortCut(config.SHORTCUT_AT).OrNull() is not { } point
            || Array.FindLast(templates ?? [], item => item.KEY == config.TEMPLATE_NAME)?.TEMPLATE.OrNull() is not { } template)
            return null;
        var button = template.Instantiate(point.Object);
        if (point.GetComponentBelow<XUISkillLocked>(includeInactive: true) is { } overlay)
        {
            overlay.SetLinked(button.Object);
            foreach (var element in overlay.Object.GetComponentsBelow<XUISkillElement>())
                element.SetSkill(skill);
        }
        button.SetSkill(skill);
        return button;
    }

    /// <summary>Shows the skill buttons of the unit with this object id, and hides those of all other units.</summary>
    public void SetActiveUnit(uint objId)
    {
        foreach (var (id, buttons) in instances)
            foreach (var button in buttons)
                button.OrNull()?.Object.SetActive(id == objId && button.GetComponent<XUISkillOpened>().OrNull()?.isOpen != false);
    }

    public override void Clear()
    {
        foreach (var button in instances.Values.SelectMany(buttons => buttons).Where(button => button.Alive()))
        {
            button.Clear();
            button.Object.Destroy();
        }
        instances.Clear();
    }
}

/// <summary>The lock icon in a slot of the skill bar. Hidden while the slot contains a skill button.</summary>
public class XUISkillLocked : XUI
{
    bool canOverride = true;

    /// <summary>Hides the lock icon if `v` is true, otherwise shows it. If `overridable` is false, later calls have no
    /// effect until `Clear`.</summary>
    public void SetEnabled(bool v, bool overridable)
    {
        if (!this.Alive() || !canOverride)
            return;
        Object.SetActive(!v);
        canOverride = overridable;
    }

    /// <summary>Makes the lock icon disappear while the skill button `i` is shown.</summary>
    public ActiveInActiveHandler SetLinked(SceneObject i)
    {
        var handler = i.GetOrAddComponent<ActiveInActiveHandler>();
        handler.lll = this;
        return handler;
    }

    public override void Clear() => canOverride = true;
}

/// <summary>Hides the lock icon of a skill slot while the slot's skill button is visible.</summary>
public class ActiveInActiveHandler : Component
{
    [State] public XUISkillLocked? lll;

    protected override void OnEnabled() => lll.OrNull()?.SetEnabled(true, true);
    protected override void OnDisabled() => lll.OrNull()?.SetEnabled(false, true);

    /// <summary>Updates the lock icon in the button's slot, which is hidden while this skill button is shown.</summary>
    public void Check() => lll.OrNull()?.SetEnabled(Object.ActiveSelf, !Object.ActiveSelf);
}

/// <summary>Placeholder for a second skill bar, without behaviour.</summary>
public class XUISubSkillRoot : XUIRoot
{
    public XUISkill?[]? ll;

    public void SetHero(ZUnitObject? x) { }
}
