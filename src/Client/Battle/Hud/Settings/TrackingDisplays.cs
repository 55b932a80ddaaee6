namespace Larkfield;

/// <summary>Shows its object while the hero finds his way by himself.</summary>
public class XUITrackingActive : XUIBattleSetting, IOnTrackingChanged
{
    /// <summary>Shows the object while the hero isn't led, instead of while he is.</summary>
    public bool REVERSE;

    /// <summary>Whether it is shown only for far goals in normal stages to which the hero could be taken at once: those at
    /// least `OnDistance` metres away at the start, until `OffDistance` are left.</summary>
    public bool DISTANCE;
    public int OnDistance = 100, OffDistance = 50;

    // NaN while nothing is tracked, which fails every comparison.
    static float WholeMetres => MathF.Truncate(KBattleScript.s_instance.OrNull()?.GetTrackingDistance() ?? float.NaN);

    public override void Init(KBattleScript script)
    {
        Clear();
        script.AddSetTrackingOnOffChanged(this);
        del += () => script.OrNull()?.RemoveSetTrackingOnOffChanged(this);
    }

    public void OnTrackingChanged(bool tracking)
    {
        if (this.Alive())
            Object.SetActive(tracking != REVERSE && (!DISTANCE || IsFarJourney()));
    }

    bool IsFarJourney() => KBattleScript.s_instance.OrNull()?.isFlying != true
        && MainDataManager.getAreaNpcDataManager() is null or { CURRENT_STAGE: { STAGE_IDX: not 0, STAGE_TYPE: "NORMAL" } }
        && WholeMetres >= OnDistance && TraceUtil.HasWarpGoal;

    protected override void OnUpdate()
    {
        if (DISTANCE && KBattleScript.s_instance.Alive())
            Object.SetActive(WholeMetres > OffDistance && TraceUtil.HasWarpGoal);
    }
}

/// <summary>Shows how far the hero's goal is, in the label on this object; the first sprite below is its
/// background.</summary>
public class XUITrackingDistance : XUIBattleSetting
{
    /// <summary>{0} takes the metres, {1} the goal's name.</summary>
    public string format = "{0:n0}m";
    public int minDistance = 10;

    /// <summary>Whether the display is shown while no quest is chased, instead of while one is.</summary>
    public bool dpTarget;

    Sprite? bgSprite;
    bool isReady;

    // The values shown, so that the text is made only when they change.
    (int Metres, string? Goal)? shown;

    public override void Init(KBattleScript script)
    {
        bgSprite = GetComponentBelow<Sprite>(includeInactive: true);
        isReady = true;
    }

    protected override void OnUpdate()
    {
        var distance = isReady && KBattleScript.s_instance.OrNull() is { } scene ? scene.GetTrackingDistance() : float.NaN;
        if (distance >= minDistance && (MainDataManager.questMgr?.IS_CHASE_QUEST() == true) != dpTarget)
            showDistance(distance);
        else
            hideDistance();
    }

    public void showDistance(float dis)
    {
        TraceUtil.GetTargetName();
        if (shown == ((int)dis, TraceUtil.s_targetName))
            return;
        shown = ((int)dis, TraceUtil.s_targetName);
        ShowText(string.Format(format, (int)dis, TraceUtil.s_targetName));
        bgSprite.OrNull()?.Object.SetActive(true);
    }

    public void hideDistance()
    {
        shown = null;
        ShowText("");
        bgSprite.OrNull()?.Object.SetActive(false);
    }
}
