using System.Numerics;

namespace Larkfield;

/// <summary>Owns the preview models, which are shared by all hero screens below this object.</summary>
public class HeroManagedUnitController : Component
{
    // The model's scale while riding, so that hero and ride fit the view.
    static readonly Vector3 RIDE_SCALE = new(0.8f);

    [State] public ZManagedUnitGameObject? managedUnitGO, managedPetUnitGO;
    [State] public rk.UserItem? CurrentPet, CurrentRide;

    /// <summary>The hero whose models are shown.</summary>
    [State] public rk.UnitInfo? drawedUnit;

    protected override void OnDestroyed() => DestroyModels();

    internal static void PutOnScreenLayer(ZManagedUnitGameObject display)
    {
        if (display.gameObject.Alive())
            VLUtil.ChangeLayersRecursively(display.gameObject.Transform, "Unit (UI)");
    }

    /// <summary>Removes the previous hero's models, so that `hero` can be shown below `stand`.</summary>
    internal void Begin(rk.UnitInfo hero, SceneObject stand)
    {
        DestroyModels();
        stand.DestroyChildren();
        drawedUnit = hero;
    }

    void DestroyModels()
    {
        managedUnitGO?.Destroy();
        managedPetUnitGO?.Destroy();
        (managedUnitGO, managedPetUnitGO, CurrentPet, CurrentRide) = (null, null, null, null);
    }

    internal void Mount(rk.UserItem ride)
    {
        if (managedUnitGO is not { } model || CurrentRide?.ITEM_IDX == ride.ITEM_IDX)
            return;
        Dismount();
        CurrentRide = ride;
        model.SetRideAsync(ride.Row.USE_IDX, () =>
        {
            if (CurrentRide != ride)
                return;   // The hero has dismounted while the ride was loading.
            model.SetScale(RIDE_SCALE);
            PutOnScreenLayer(model);
        });
    }

    internal void Dismount()
    {
        if (managedUnitGO is not { } model || CurrentRide == null)
            return;
        CurrentRide = null;
        model.SetRideAsync(0, null);
        model.SetScale(Vector3.One);
        model.SetBlendAnim("Vertical", 0);
    }

    public void AwakeOffAlert() => PopupManager.showAlertPopup2(L.T("각성 조건 미달"),
        L.T("최고 레벨에 도달한 영웅은 각성을 합니다.\n각성을 통해 영웅은 한계를 넘어 성장하며\n각성레벨이 오를때 마다 원하는 능력을 강화할 수 있습니다."));
}
