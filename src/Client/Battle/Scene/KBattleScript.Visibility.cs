using System.Numerics;

namespace Larkfield;

// Limits the number of visible unit models. The most important and nearest units are shown.
public partial class KBattleScript
{
    // The minimum real time in seconds between two updates of which units are visible.
    const double realizeInterval = 1;

    public float REALIZE_RADIUS = 20, SHOW_KEEP_TIME = 3, HIDE_KEEP_TIME = 3;
    public int MAX_SHOW = 3;

    /// <summary>The units that the last visibility update left visible, most important first.</summary>
    public readonly List<ZUnitObject> realizedObjects = [];

    /// <summary>`bookRealize` requests a new choice of the units to show. `bookRecalShowPriority` requests that the
    /// priorities of all units for this choice be computed again.</summary>
    public bool bookRealize, bookRecalShowPriority;

    double lastRealizedTime = double.NegativeInfinity;
    readonly ShowOrder showOrder = new();

    void TakeShowLimits(CBattleCameraConfigPreset config)
    {
        REALIZE_RADIUS = config.REALIZE_RADIUS;
        SHOW_KEEP_TIME = config.SHOW_KEEP_TIME;
        HIDE_KEEP_TIME = config.HIDE_KEEP_TIME;
        SetShowMaxUnit(GraphicOptionSetter.GetOption("DefaultRenderUnitValue").val);
        // Lets the next frame choose the visible units without waiting for `realizeInterval`.
        lastRealizedTime = double.NegativeInfinity;
    }

    public void SetShowMaxUnit(int iPercent)
    {
        if (fieldSetting?.cameraConfig is not { } config)
            return;
        MAX_SHOW = Math.Max(config.MIN_SHOW_UNITS, iPercent * config.MAX_SHOW_UNITS / 100);
        bookRealize = true;
    }

    void StepVisibility()
    {
        if (bookRecalShowPriority)
            DoRecaulateAllUnitsShowProiorty();
        if (!bookRealize || Clock.RealTime - lastRealizedTime <= realizeInterval)
            return;
        lastRealizedTime = Clock.RealTime;
        bookRealize = false;
        if (data.selectedUnitObject is { } hero)
            RealizeRadius2(hero.displayPosition, REALIZE_RADIUS);
    }

    // --- Priorities: how important it is to show a unit

    public void DoRecaulateAllUnitsShowProiorty()
    {
        bookRecalShowPriority = false;
        foreach (var o in data.vobjects.Values)
            if (o is ZUnitObject unit)
                CalcShowPrioirty(unit);
    }

    public void CalcShowPrioirty(ZUnitObject z)
    {
        if (fieldSetting != null)
            bookRealize |= z.SetBaseShowPriority(PriorityOf(z, fieldSetting.cameraConfig));
    }

    int PriorityOf(ZUnitObject unit, CBattleCameraConfigPreset config)
    {
        if (unit.playerId == 0)
            return config.SHOW_MOB_PRIORITY;
        if (unit.playerId == playerId || unit.x.SHOW_ALWAYS)
            return int.MaxValue;
        var isOfOwnCamp = unit.x.CampIndex == data.currentCampId;
        var priority = Math.Max(0, isOfOwnCamp ? config.SHOW_SAME_CAMP_PROIRTY : config.SHOW_ENEMY_CAMP_PRIORITY);
        if (unit.x.PARTY_ID == data.currentPartyId_NoZero)
            priority = Math.Max(priority, config.SHOW_SAME_PARTY_PROIRTY);
        if (unit.target?.playerId == playerId)
            priority = Math.Max(priority, config.SHOW_TARGET_TO_ME);
        return priority;
    }

    // --- Choosing the units to show

    /// <summary>Shows the `MAX_SHOW` most important units and hides the rest. Considers all units within the radius,
    /// and those that are already visible.</summary>
    public void RealizeRadius2(Vector3 pos, float radius)
    {
        if (isFlying)
            return;
        foreach (var o in data.vobjects.Values)
            if (Vector3.DistanceSquared(pos, o.displayPosition) <= radius * radius)
                Consider(o);
        showOrder.center = pos;
        showOrder.recentSince = Clock.GameTime - SHOW_KEEP_TIME;
        realizedObjects.Sort(showOrder.Comparison);
        ShowBest();
    }

    void Consider(IDisplayObject o)
    {
        if (o is not ZUnitObject unit)
        {
            o.mgo2.SetHide(false);
            return;
        }
        if (unit == data.selectedUnitObject || unit.isSimulateObject || unit.x.SHOW_ALWAYS)
            return;
        if (unit == data.selectedUnitObject?.target)
            Show(unit);
        realizedObjects.Add(unit);
    }

    static void Show(ZUnitObject unit)
    {
        unit.showHideStartTime = Clock.GameTime;
        unit.mgoUnit.SetHide(false);
    }

    // Shows the first units of the sorted list, at most `MAX_SHOW`, and hides the rest.
    void ShowBest()
    {
        var shown = 0;
        ZUnitObject? previous = null;
        for (var i = 0; i < realizedObjects.Count; i++)
        {
            var unit = realizedObjects[i];
            if (unit == previous)
                continue;
            previous = unit;
            if (shown >= MAX_SHOW)
            {
                unit.mgoUnit.SetHide(true);
                continue;
            }
            if (unit.mgoUnit.IsHide)
                Show(unit);
            realizedObjects[shown++] = unit;
        }
        realizedObjects.RemoveRange(shown, realizedObjects.Count - shown);
    }

    // Decides which units to show if there are too many. Those shown recently come first, so that they don't flicker.
    sealed class ShowOrder
    {
        // Cached, because passing the method itself would allocate a delegate in each update.
        public Comparison<ZUnitObject> Comparison => field ??= Compare;

        public Vector3 center;
        public double recentSince;

        public int Compare(ZUnitObject? a, ZUnitObject? b) => RankOf(a!).CompareTo(RankOf(b!));

        (bool, long, float, uint) RankOf(ZUnitObject unit) => (unit.showHideStartTime <= recentSince,
            -(long)unit.showPrioirty, Vector3.DistanceSquared(center, unit.displayPosition), unit.x.ObjId);
    }
}
