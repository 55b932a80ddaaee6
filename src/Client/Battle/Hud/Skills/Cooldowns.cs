namespace Larkfield;

/// <summary>Shows the cooldown in the bars on this object: they fill up until the skill is ready, and stay empty while
/// a press waits for the server.</summary>
public class XUISkillCoolDown : XUISkillElement
{
    ProgressBar[] progressBar = [];

    public override void SetSkill(ZSkillInfo x)
    {
        Take(x);
        progressBar = [.. Object.GetComponents<ProgressBar>()];
        Enabled = true;
        OnUpdate();
    }

    protected override void OnUpdate()
    {
        if (x == null)
        {
            Enabled = false;
            return;
        }
        var share = Remaining <= 0 ? 1 : Remaining > CoolDown ? 0 : 1 - (float)Remaining / CoolDown;
        foreach (var bar in progressBar)
            bar.value = share;
    }
}

/// <summary>Shows the remaining cooldown in the label on this object, in seconds with one decimal.</summary>
public class XUISkillCoolDownLabel : XUISkillElement
{
    const int Unset = -1, Empty = -3;

    // The tenths of a second now in the label. The text is rebuilt only when they change.
    int lastLabelSet = Unset;

    protected override void OnCreated() => ShowText("");

    public override void SetSkill(ZSkillInfo x)
    {
        Take(x);
        lastLabelSet = Unset;
        Enabled = true;
    }

    protected override void OnUpdate()
    {
        if (x == null)
        {
            Enabled = false;
            return;
        }
        var tenths = Remaining > 0 && Remaining <= CoolDown ? (int)(Remaining * 10) : Empty;
        if (tenths != lastLabelSet)
            ShowText(tenths == Empty ? "" : Remaining.ToString("0.0"));
        lastLabelSet = tenths;
    }
}

/// <summary>Shows its object and restarts the animations in it each time a cooldown ends while the button is
/// visible.</summary>
public class XUISkillOnReadyActive : XUISkillElement, IUpdateAtFrame
{
    // Whether the end of the last cooldown has already been shown.
    bool activated;

    public override void SetSkill(ZSkillInfo x)
    {
        Take(x);
        activated = Remaining <= 0;
        del += () => x.testXB.UnregisterUpdateFrame(this);
        FollowSkill(OnChanged);
        Object.SetActive(false);
    }

    void OnChanged()
    {
        if (Remaining > 0)
        {
            Object.SetActive(false);
            activated = false;
        }
        if (!activated)
            x!.testXB.RegisterUpdateFrame(this);
    }

    public bool UpdateFrame()
    {
        if (!this.Alive() || x == null || activated)
            return false;
        if (Remaining > 0)
            return true;
        activated = true;
        if (Object.Parent.OrNull()?.ActiveInHierarchy == true)
            Flash();
        return false;
    }

    void Flash()
    {
        Object.SetActive(false);
        Object.SetActive(true);
        GetComponentBelow<ClipPlayer>().OrNull()?.Play();
        foreach (var tween in Object.GetComponentsBelow<Tween>())
        {
            tween.ResetToBeginning();
            tween.PlayForward();
        }
    }

    /// <summary>Hides the effect, so that it isn't played again when the HUD reappears.</summary>
    protected override void OnDisabled() => Object.SetActive(false);
}

/// <summary>Highlights a skill that is worth using now: one that is ready, and whose formula `Blinks[blinkIndex]` is
/// above 0.</summary>
public class XUISkillBlink : XUISkillElement, IUpdateAtFrame
{
    public int blinkIndex;

    VLExNotify<VLExpression>? eq;

    public override void SetSkill(ZSkillInfo x)
    {
        Take(x);
        if (x.sk.Blinks?.ElementAtOrDefault(blinkIndex) is not { Length: > 0 } formula)
        {
            Object.SetActive(false);
            return;
        }
        eq = Own(x.caster.GetExpression2(formula));
        del += () => x.testXB.UnregisterUpdateFrame(this);
        Follow(eq, Redraw);
        FollowSkill(Redraw);
    }

    void Redraw()
    {
        if (UpdateFrame())
            x!.testXB.RegisterUpdateFrame(this);
    }

    /// <summary>Shows the highlight if the skill is ready and worth using, otherwise hides it. Returns whether to call
    /// this again in the next frame, because the skill is still cooling down.</summary>
    public bool UpdateFrame()
    {
        if (!this.Alive() || x == null || eq == null)
            return false;
        var isWanted = eq.ex.EvalToMiliInt() > 0;
        Object.SetActive(isWanted && Remaining <= 0);
        return isWanted && Remaining > 0;
    }
}
