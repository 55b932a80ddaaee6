using System.Numerics;

namespace Larkfield;

/// <summary>Holds the preview models that the hero screens below it share.</summary>
public class HeroManagedUnitController : Component
{
    // The size of a rider, who is made smaller to fit the picture with its ride.
    static readonly Vector3 RIDE_SCALE = new(0.6f);

    [State] public ZManagedUnitGameObject? managedUnitGO, managedPetUnitGO;
    [State] public rk.UserItem? CurrentPet, CurrentRide;

    /// <summary>The hero that the models were made for.</summary>
    [State] public rk.UnitInfo? drawedUnit;

    protected override void OnDestroyed() => DestroyModels();

    internal static void PutOnScreenLayer(ZManagedUnitGameObject display)
    {
        if (display.gameObject.Alive())
            VLUtil.ChangeLayersRecursively(display.gameObject.Transform, "Unit (UI)");
    }

    /// <summary>Clears the stand for another hero.</summary>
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
                return;   // the hero has got off again while the ride was loading
            model.gameObject.OrNull()?.Transform.LocalScale = RIDE_SCALE;
            PutOnScreenLayer(model);
        });
    }

    internal void Dismount()
    {
        if (managedUnitGO is not { } model || CurrentRide == null)
            return;
        CurrentRide = null;
        model.SetRideAsync(0, null);
        model.gameObject.OrNull()?.Transform.LocalScale = Vector3.One;
        model.SetBlendAnim("Vertical", 0);
    }

    public void AwakeOffAlert() => PopupManager.showAlertPopup2(L.T("각성 조건 미달"),
        L.T("최고 레벨에 도달한 영웅은 각성을 합니다.\n각성을 통해 영웅은 한계를 넘어 성장하며\n각성레벨이 오를때 마다 원하는 능력을 강화할 수 있습니다."));
}
