namespace Larkfield;

/// <summary>The page for skins, pets and rides. Can show the hero's model on the equipped ride.</summary>
public class CollectionController : Component
{
    public DataMapper? RideSlot;
    public SceneObject? RideBtn;
    public SceneObject?[]? collectionPopupLayer;

    /// <summary>Whether the hero's model sits on the equipped mount, not on one that the player is only
    /// previewing.</summary>
    [State] public bool IsRealRide;

    HeroManagedUnitController? HeroManagedUnit => GetComponentAbove<HeroManagedUnitController>();
    rk.UserItem? WornRide => RideSlot.OrNull()?.getData<rk.UserItem>() is { ITEM_SEQ: > 0 } ride ? ride : null;

    protected override void OnCreated() => CheckRideBtnDelegate();

    protected override void OnDisabled()
    {
        collectionPopupLayer.Show(false);
        UnRide();
    }

    public void checkRideBtn() => RideBtn.OrNull()?.SetActive(WornRide != null);

    public void CheckRideBtnDelegate()
    {
        if (RideSlot.Alive())
        {
            RideSlot.onDataChanged -= checkRideBtn;
            RideSlot.onDataChanged += checkRideBtn;
        }
        checkRideBtn();
    }

    /// <summary>Whether a ride is equipped. Shows a message if not.</summary>
    public bool HasRide()
    {
        if (WornRide == null)
            PopupManager.ToastAlert(L.T("탈것을 장착하지 않았습니다."));
        return WornRide != null;
    }

    public void OnClickRide()
    {
        if (HeroManagedUnit.OrNull()?.CurrentRide != null)
            UnRide();
        else
            Ride();
    }

    public void Ride()
    {
        IsRealRide = true;
        if (HasRide())
            HeroManagedUnit.OrNull()?.Mount(WornRide!);
    }

    public void UnRide()
    {
        IsRealRide = false;
        HeroManagedUnit.OrNull()?.Dismount();
    }
}
