using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>The screen of the infinite tower. When the list of floors stops scrolling, the floor nearest to the centre
/// snaps there and its details are shown.</summary>
public class TowerChallengeController : Component
{
    // A list that has hardly moved for this many seconds counts as stopped.
    const float DELTA = 0.3f;

    // The squared speed up to which the list counts as nearly still, in world units.
    const float MAXIMUM = 0.0005f;

    public Table? Table;
    public TableMapper? mp_Table;
    public SceneObject? InfoLayer, button;

    /// <summary>After the player has collected the rewards of all lower floors at once, the tower waits
    /// `sweepStartWaitTime` seconds and then scrolls up. A higher `sweepAnimSpeed` scrolls faster.</summary>
    public float sweepAnimSpeed = 4, sweepStartWaitTime = 0.5f;

    [State] public ScrollView? sv;
    [State] public Transform? centerTrs;
    [State] public rk.Challenge? centerChg;
    [State] public Vector3 pickingPoint;
    DataMapper? InfoLayerDm;
    List<rk.Challenge>? chg_list;
    bool getCenter;

    // Whether the list is scrolling to the selected floor by itself. Only after the player has scrolled the list does
    // the floor in the middle become selected.
    bool isAiming;
    float delta;

    static DungeonDataManager? Dungeons => MainDataManager.getDungeonDataManager();

    protected override void OnCreated()
    {
        sv = Table.OrNull()?.GetComponentAbove<ScrollView>();
        if (sv.Alive())
        {
            sv.onEndOfPanel += OnEnd;
            sv.onPositionReset += MoveToMyLayer;
        }
        InfoLayerDm = InfoLayer.OrNull()?.GetComponent<DataMapper>();
        chg_list = MainDataProvider.getChallengeProvider()?.getInfiniteTowerList();
        DrawList();
        if (button.Alive())
            button.GetOrAddComponent<UIButtonHandler>().handler = EnterFloor;
        Dungeons?.LoadInfiniteTowerLayerAllUnits(() =>
        {
            if (!this.Alive())
                return;
            mp_Table.OrNull()?.reloadDrawedData();
            MoveToMyLayer();
        });
    }

    protected override void OnDestroyed()
    {
        if (sv.Alive())
        {
            sv.onEndOfPanel -= OnEnd;
            sv.onPositionReset -= MoveToMyLayer;
        }
        Mark(centerTrs, centerChg, false);
    }

    public void DrawList()
    {
        if (mp_Table.Alive() && chg_list != null)
            mp_Table.setTowerData(chg_list, false, OnTowerLayerClicked);
    }

    protected override void OnStarted()
    {
        if (!sv.Alive())
            return;
        var corners = sv.Panel.WorldCorners;
        var momentum = sv.currentMomentum * sv.momentumAmount;
        pickingPoint = (corners[0] + corners[2]) * 0.5f - Spring.Dampen(ref momentum, 9, 2) * 0.01f;
    }

    protected override void OnUpdate()
    {
        var speed = sv.OrNull()?.currentMomentum.LengthSquared() ?? 0;
        // Scrolling the list by hand cancels its automatic movement to the chosen floor.
        isAiming &= speed == 0;
        if (speed is <= 0 or > MAXIMUM)
            delta = 0;
        else if (!getCenter && delta > DELTA)
        {
            getCenter = true;
            getCenterObject();
        }
        else
            delta += Clock.RealDelta;
    }

    // --- Selecting the floor at the centre when the list stops scrolling

    void OnEnd()
    {
        if (!isAiming)
            getCenterObject();
        isAiming = false;
    }

    public void getCenterObject()
    {
        var nearest = getClosestTarget();
        if (nearest.Alive() && nearest != centerTrs)
            showInfo(nearest);
        (getCenter, delta) = (false, 0);
    }

    public Transform? getClosestTarget()
    {
        if (!sv.Alive() || !Table.Alive())
        {
            Log.Error("return null");
            return null;
        }
        return Table.Object.Children.Where(child => child.ActiveInHierarchy)
            .Select(child => child.Transform).MinBy(child => (child.Position - pickingPoint).LengthSquared());
    }

    /// <summary>Selects a floor of the tower. If `t` is the tower's base or top, the floor next to it is
    /// selected.</summary>
    public void showInfo(Transform t)
    {
        if (t.Object.GetComponent<DataMapper>() == null && t.Object.Parent is { } parent)
        {
            var place = t.Object.SiblingIndex;
            t = parent.Children[place == 0 ? 1 : place - 1].Transform;
        }
        SoftStringIntern.Focus(t);
    }

    public void MoveToMyLayer()
    {
        if (!mp_Table.Alive())
            return;
        isAiming = true;
        SoftStringIntern.Focus(mp_Table.getTowerData(Dungeons?.GetInfiniteFloor() ?? 0));
    }

    public void OnTowerLayerClicked(Transform trs)
    {
        if (!trs.Alive() || !InfoLayer.Alive())
            return;
        var before = centerChg;
        var hadRow = Mark(centerTrs, before, false);
        centerTrs = trs;
        centerChg = RowOf(trs).OrNull()?.getData<rk.Challenge>() ?? centerChg;
        Mark(trs, centerChg, true);
        if (centerChg != null && !(hadRow && before?.DP_ORDER == centerChg.DP_ORDER))
            InfoLayerDm.OrNull()?.setData(centerChg);
    }

    static DataMapper? RowOf(Transform? row)
        => row.Alive() ? row.Object.GetComponentAbove<DataMapper>() : null;

    // Redraws a floor as selected or not. Returns false if the floor isn't visible.
    static bool Mark(Transform? row, rk.Challenge? floor, bool isSelected)
    {
        floor?.IS_TOWER_SELECTED = isSelected;
        var mapper = RowOf(row);
        if (floor == null || !mapper.Alive())
            return false;
        mapper.setData(floor);
        return true;
    }

    // --- Entering the selected floor, and sweeping: collecting the rewards of all floors won so far, without a fight

    void EnterFloor()
    {
        if (centerChg is not { } floor)
            return;
        if (Dungeons?.GetInfiniteFloor() > MainDataProvider.getChallengeProvider()?.INFINITE_END_FLOOR)
        {
            PopupManager.showAlertPopup(L.T("탑의 꼭대기"), L.T("꼭대기까지 모두 올랐습니다.\n소탕은 날마다 할 수 있습니다."));
            return;
        }
        var refusal = (Dungeons?.GetInfiniteFloor() ?? 0).CompareTo(floor.DP_ORDER) switch
        {
            < 0 => RkErrors.ERR_CODE_INFINITE_TOWER_FLOOR_UPPER_ERR,
            > 0 => RkErrors.ERR_CODE_INFINITE_TOWER_FLOOR_LOWER_ERR,
            _ => floor.DP_TRY_COUNT == 0 ? RkErrors.ERR_CODE_MY_TRY_CNT_OVER : 0,
        };
        if (refusal != 0)
            PopupManager.showAlertPopup(L.T("입장 불가"), L.T(RkErrors.ErrString[refusal]));
        else
            AloneGate.Pass(() => MainDataManager.getUserInfoDataManager()?.EnterChallenge(floor, noCheck: false, null));
    }

    public void Sweep()
    {
        if (centerChg is not { } floor
            || floor.INFINITE_FLOOR == SettingProvider.GlobalSetting.UNIT_INFINITE_TOWER_START_FLOOR)
        {
            Log.Error("Can't Sweep in First");
            PopupManager.ToastAlert(L.T("한 층을 오른 뒤부터 소탕할 수 있습니다."), "ToastAlertPopup", 2);
        }
        else if (floor.IS_SWEEEP)
            Dungeons?.InfiniteTowerSweep(() =>
            {
                if (this.Alive())
                    StartRoutine(SweepAnim());
            });
        else
            PopupManager.ToastAlert(L.T("소탕은 하루에 1회만 가능합니다."), "ToastAlertPopup", 2);
    }

    /// <summary>Scrolls slowly from the bottom of the tower to the hero's floor.</summary>
    public IEnumerator SweepAnim()
    {
        sv.OrNull()?.ResetPosition();
        yield return new WaitSeconds(sweepStartWaitTime);
        if (!mp_Table.Alive() || mp_Table.getTowerData(Dungeons?.GetInfiniteFloor() ?? 0) is not { } row)
            yield break;
        if (row.Object.GetComponent<UICenterOnClick>() is { } center)
        {
            var usual = center.panelSpeed;
            center.panelSpeed = sweepAnimSpeed;
            SoftStringIntern.Focus(row);
            center.onSpringFinish(() => center.panelSpeed = usual);
            yield break;
        }
        SoftStringIntern.Focus(row);
    }
}

/// <summary>Moves the background image as the tower is scrolled.</summary>
public class TowerBgController : Component
{
    public Vector3 minPos, maxPos;
    float length;
    TweenPosition? position;

    protected override void OnEnabled()
    {
        length = Vector3.Distance(minPos, maxPos);
        position = GetComponent<TweenPosition>();
    }

    public void OnValueChange(ScrollBar bar)
    {
        if (length == 0 || !position.Alive())
            return;
        var here = Transform.LocalPosition;
        var y = here.Y < minPos.Y ? minPos.Y : here.Y > maxPos.Y ? maxPos.Y : bar.value * length + minPos.Y;
        (position.from, position.to) = (here, here with { Y = y });
        position.ResetToBeginning();
        position.PlayForward();
    }
}
