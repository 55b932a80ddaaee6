using System.Collections;
using System.Numerics;
using vq;

namespace Larkfield;

// Flights of the hero to another field, and his arrival there.
public partial class KBattleScript
{
    // For how many seconds the warp effect and the mount remain visible after the arrival.
    const float WarpTail = 1, RestAfterLanding = 2;

    // The mount has landed once it is this close to the place where the hero arrives, in metres.
    const float LandedWithin = 1;

    // True from the start of a battle until the hero has arrived in the field.
    static bool landing;

    /// <summary>The current flight of the player's hero; null when not flying.</summary>
    public FlyingObject? flyingObject;

    public bool isFlying => flyingObject != null;

    public static bool GetLandingStatus() => landing;

    public void ReturnToDeadPos() => deadPos = default;

    void CMD_Fly(VMsgFly x)
    {
        if (data.GetDisplayObject(x.ObjId) is not ZUnitObject { mgoUnit.IsRealized: true } unit)
            return;
        unit.mgoUnit.SetRideAsync(x.PegasusId, () =>
        {
            // The mount was loaded in the background. The unit may have left the field in the meantime.
            if (this.Alive() && !unit.isEnd && unit.mgoUnit.IsRealized)
                TakeOff(unit, x.PrefabName ?? "");
        });
    }

    void TakeOff(ZUnitObject unit, string template)
    {
        var controller = VLAssetManager.Instantiate2<FlyController>(VLAssetManager.QUEST_SCENE, template, true);
        if (!controller.Alive())
            return;
        PlaceAt(controller, unit);
        var flight = new FlyingObject(unit, controller, camCon);
        controller.oo = flight;
        controller.unit = unit;
        if (unit.playerId != playerId)
        {
            controller.onFlyDone = (_, _, _, _) => flight.Destroy();
            return;
        }
        controller.onFlyDone = OnRideDone;
        if (UIOnOffManager.getCurrentTag() == WorldmapController.Tag)
            UIOnOffManager.SetByTag("SET_NORMAL", true);   // The map has turned off the camera that the flight copies.
        camCon?.SetCurrentUnit(flight);
        camCon?.SetMainCamera(SwitchToFlightCamera(flight.riding!));
        flyingObject = flight;
        NPCFactory.UpdateCarriers();
        UIOnOffManager.SetEventMode(true);
        SetHoldLoading(false);
    }

    // Moves a flight path to the unit. Paths are relative to the unit's position and rotation, so they fit any level.
    static FlyController PlaceAt(FlyController path, ZUnitObject unit)
    {
        path.Transform.LocalPosition = unit.displayPosition;
        path.Transform.LocalRotation = unit.displayRotation;
        return path;
    }

    // Switches to a copy of the level's camera, because the original is unloaded with the level during the flight.
    Camera? SwitchToFlightCamera(SceneObject riding)
    {
        if (!mainCamera.Alive())
            return null;
        var copy = mainCamera.Instantiate(riding);
        copy.Name = "FlyingCamera";
        copy.Object.Tag = "Untagged";
        copy.Depth++;   // The next level's camera is on long before the hero lands there. It must not cover the flight.
        copy.Object.AddComponent<FakePanel>();
        copy.CullingMask &= ~MotiveConst.MASK_LAYER_UNIT_NAME;
        mainCamera.Enabled = false;
        return copy;
    }

    void FollowFlight(FlyingObject flight)
    {
        ToUnitAngle();
        flight.camCon?.instantSet = true;
    }

    public void OnRideDone(FlyController controller, ZUnitObject? unit, string levelName, string spotName)
    {
        flyingObject?.Warp();
        Send(new CMsgFlyDone { LEVEL_NAME = levelName, SPOT_NAME = spotName });
    }

    // Called when the hero can't enter the flight's destination, for example because it is full. Enters the field of the
    // take-off again, where he lands as after any flight.
    static void FlyBack()
    {
        if (MainDataManager.userInfoMgr is not { } user)
            return;
        LoadingController.AddLoadingDoneEvent(() => MainDataManager.Toast(L.T("지금은 그곳에 내릴 수 없어 돌아왔습니다.")));
        user.ClearEnterFieldStageIdx();   // Otherwise, `EnterField` would refuse to enter the same stage twice in a row.
        user.EnterField(user.NowStage(), null, ignoreMenuChecker: false, 0);
        // If the server refuses even this, nothing else would end the flight.
        CheckHold(() => user.AddAfterEnterField(() =>
        {
            if (!landing)
                GiveUp(NoNextField);
        }));
    }

    /// <summary>Lands the hero if he is flying, and hides the loading screen.</summary>
    public IEnumerator IterToLanding()
    {
        if (flyingObject is { } flight)
        {
            yield return Land(flight);
            flight.Destroy();
            flyingObject = null;
            Guard.Run(NPCFactory.UpdateCarriers);
        }
        mainCamera.OrNull()?.Enabled = true;
        Guard.Run(onCampUpdate);
        if (currentTracking != null)
            camCon?.startCameraParam = null;
        Guard.Run(TellTrackingOfNewStage);
        LoadingController.SetLoadingNowBG(false);
        landing = false;
    }

    IEnumerator Land(FlyingObject flight)
    {
        for (var end = Clock.GameTime + WarpTail; Clock.GameTime <= end;)
        {
            mainCamera.OrNull()?.Enabled = false;
            yield return null;
        }
        var hero = getCurrentUnitObject();
        hero?.mgoUnit.SetHide(true);
        flight.Stop();
        if (hero != null && flight.flyController.OrNull()?.LANDING_PREFAB.OrNull() is { } path)
            yield return FlyLandingPath(flight, PlaceAt(path.Instantiate(flight.riding), hero));
        flight.StopWarp(camCon);
        UIOnOffManager.SetEventMode(false);
        flight.Arrive();
        if (hero != null)
            yield return Descend(flight, hero);
        yield return new WaitSeconds(RestAfterLanding);
        hero?.mgoUnit.SetHide(false);
        if (flight.camCon != null)
            camCon?.GetCIR(flight.camCon);
    }

    IEnumerator FlyLandingPath(FlyingObject flight, FlyController path)
    {
        var warpAngle = flight.angle;
        var isWarping = true;
        var isDone = false;
        path.oo = flight;
        path.onFlyDone = (_, _, _, _) => isDone = true;
        while (!isDone && path.Alive())
        {
            if (isWarping && path.HasMoved)
            {
                isWarping = false;
                flight.camCon?.userRotY -= warpAngle - flight.angle;
                flight.StopWarp(camCon);
            }
            if (!isWarping)
                flight.camCon?.ToUnitAngle();
            flight.camCon?.instantSet = true;
            flight.camCon?.UpdateCamera();
            yield return null;
        }
    }

    static IEnumerator Descend(FlyingObject flight, ZUnitObject hero)
    {
        while (!hero.isEnd && flight.Model is { } model)
        {
            var way = hero.displayPosition - model.LocalPosition;
            var step = flight.landingSpeed * Clock.GameDelta;
            if (way.Length() - step < LandedWithin)
                yield break;
            model.LocalPosition += Vector3.Normalize(way) * step;
            flight.camCon?.ToUnitAngle();
            flight.camCon?.UpdateCamera();
            yield return null;
        }
    }
}
