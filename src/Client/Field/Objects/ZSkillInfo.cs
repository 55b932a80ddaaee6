namespace Larkfield;

/// <summary>A skill slot of a unit: the skill's data from the server, and the state of its button. It is updated each
/// frame only while the cooldown runs.</summary>
public class ZSkillInfo : IUpdateAtFrame
{
    public required ZUnitObject caster;
    public required IKBattleScript testXB;
    public required vq.VMsgSkillInfo sk;
    public vq.UnitSkillCInfo? cinfo;
    public rk.HeroSkill? heroSkillInfo;
    public bool disabled;

    /// <summary>HUD elements that react when the unit uses this skill. They register themselves here.</summary>
    public readonly List<XUISkillActivated> activatedHandler = [];

    readonly Listeners<ISKillLevelChanged> onSkillLevelChanged = new();

    public event defaultEvent_t? onChanged, onOpenedChanged;

    /// <summary>Whether only the player uses this skill, and never the hero by himself. Using it therefore doesn't end
    /// the hero's automatic movement.</summary>
    internal bool IsUsedByHandOnly => sk.ActivateType == 2;

    /// <summary>The game time at which the cooldown ends.</summary>
    public double willBeActivatableTime { get; set; }
    public bool blink { get; set; }
    public bool ready { get; set; }
    public bool isEnd => false;

    /// <summary>Sets the remaining cooldown to `t` seconds. Raises no event; call `NotiFy` afterwards.</summary>
    public void ChangeRemain(float t)
    {
        willBeActivatableTime = Clock.GameTime + t;
        ready = willBeActivatableTime <= Clock.GameTime;
        if (!ready)
            testXB.RegisterUpdateFrame(this);
    }

    public bool UpdateFrame()
    {
        if (ready || caster.isEnd)
            return false;
        if (Clock.GameTime < willBeActivatableTime)
            return true;
        ready = true;
        NotiFy();
        return false;
    }

    public void NotiFy() => onChanged?.Invoke();

    public void SetBlink(bool on)
    {
        if (blink == on)
            return;
        blink = on;
        NotiFy();
    }

    public void SetOpen(bool open)
    {
        sk.Opened = open;
        onOpenedChanged?.Invoke();
    }

    public void SetLevel(uint level)
    {
        if (sk.SkillLevel == level)
            return;
        sk.SkillLevel = level;
        foreach (var listener in onSkillLevelChanged.Snapshot)
            if (!listener.OnSkillLevelChanged(this))
                onSkillLevelChanged.Remove(listener);
    }

    public void AddOnSkillLevelChanged(ISKillLevelChanged listener) => onSkillLevelChanged.Add(listener);
    public void RemoveOnSkillLevelChanged(ISKillLevelChanged listener) => onSkillLevelChanged.Remove(listener);

    /// <summary>Handles a press of a skill that can't be held. The button appears as pending until the server
    /// replies.</summary>
    public void Click()
    {
        willBeActivatableTime = float.MaxValue;
        KBattleScript.s_IsPlayerCommand = true;
        testXB.SendAttack(caster, this);
    }

    /// <summary>Handles the press or release of a skill that can be held. Some of these root the hero until the server
    /// confirms the release.</summary>
    public void ClickEx(bool pressing)
    {
        KBattleScript.s_heldSkill = pressing ? this : null;
        KBattleScript.s_lastCommandTime = Clock.GameTime;
        if (pressing && cinfo?.SKILL_KEEP_TYPE is 0 or 3)
            KBattleScript.s_immovableFlag = KBattleScript.s_IsPlayerCommand = true;
        testXB.SendAttack(caster, this, pressing);
        if (pressing || !KBattleScript.s_immovableFlag)
            return;
        testXB.Send(new vq.CMsgImmovableClient());
        KBattleScript.s_immovableCount++;
        KBattleScript.s_immovableFlag = false;
        Log.Info($"immov {KBattleScript.s_immovableCount} {KBattleScript.s_immovableFlag}");
    }
}
