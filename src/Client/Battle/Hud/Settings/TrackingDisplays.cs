namespace Larkfield;

/// <summary>Shows its object while the hero is moved automatically towards a goal.</summary>
public class XUITrackingActive : XUIBattleSetting, IOnTrackingChanged
{
    /// <summary>Shows the object only while the hero isn't moved automatically, instead of only while he is.</summary>
    public bool REVERSE;

    /// <summary>Whether to show the object only while the goal is far away. It appears if the way is at least
    /// `OnDistance` metres long, and disappears when `OffDistance` are left.</summary>
    public bool DISTANCE;
    public int OnDistance = 100, OffDistance = 50;

    // How far the hero still has to walk, in whole metres. NaN if he isn't walking anywhere, so that every comparison
    // is false.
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

/// <summary>Shows the distance to the hero's goal in the label on this object. The first sprite among the child objects
/// is the background.</summary>
public class XUITrackingDistance : XUIBattleSetting
{
    /// <summary>The label's text: {0} is replaced by the distance in metres, {1} by the goal's name.</summary>
    public string format = "{0:n0}m";
    public int minDistance = 10;

    /// <summary>Whether the label is for goals outside quests. If true, it is visible only while the hero follows no
    /// quest; if false, only while he follows one.</summary>
    public bool dpTarget;

    Sprite? bgSprite;
    bool isReady;

    // The values now in the label. The text is rebuilt only when they change.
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
