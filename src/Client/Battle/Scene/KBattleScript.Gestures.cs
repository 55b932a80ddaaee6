using System.Numerics;
using static Larkfield.VLInputTouchMouse;

namespace Larkfield;

/// <summary>Detects gestures on the field. Gestures that begin on a widget are ignored.</summary>
public class UserInputAndCameraParam : VLInputTouchMouse
{
    /// <summary>1 once the player has turned or zoomed the camera, 0 before that. Not an id, despite the
    /// name.</summary>
    public int id;

    /// <summary>`Clock.RealTime` of the last tap on empty ground; 0 for none.</summary>
    public double lastBlankPress;

    public void Clear() => lastBlankPress = 0;

    protected override bool IsInvalidPosition(Vector2 pos) => Pointers.ObjectAt(pos).Alive() || !FieldInput.IsOpen;
}

// A tap picks a target, an NPC or a herb; a drag turns the camera; a pinch or the wheel zooms it.
public partial class KBattleScript
{
    // In real seconds: how long further taps are ignored after a tap on an object, and the longest time between the
    // taps of a double tap.
    const double PREVENT_CLICK_ELAPSED = 1, DoubleTapTime = 0.5;

    // How much one notch of the mouse wheel changes the zoom, which ranges from -1 to 1, and how fast the camera
    // follows.
    const float WheelZoom = 0.2f, WheelEasing = 14;

    static readonly RayHit[] tapHits = new RayHit[32];

    public readonly UserInputAndCameraParam userCameraParam = new();

    double lastClicked = double.NegativeInfinity;
    Vector3 lastDiff;
    float wheelZoomLeft;

    public void ProcessInput()
    {
        if (getCurrentUnitObject() is not { } hero || (flyingObject?.camCon ?? camCon) is not { } camera)
            return;
        switch (userCameraParam.Update())
        {
            case MTSTATE.PRESS_END:
                Tap(userCameraParam.pos.AsVector2());
                break;
            case MTSTATE.DRAG_BEGIN:
                BeginDrag(camera);
                break;
            case MTSTATE.DRAGGING when userCameraParam.id == 1 && hero.currentCameraParam is { } speeds:
                Drag(camera, speeds);
                break;
            case MTSTATE.PINCH_BEGIN:
                camera.userBaseZoom = CameraControl.userZoom;
                userCameraParam.id = 1;
                SetMinMaxZoom();
                break;
            case MTSTATE.PINCHING when userCameraParam.id == 1 && hero.currentCameraParam is { } speeds:
                Pinch(camera, speeds);
                break;
            case MTSTATE.PINCH_END:
                ChangeCameraFarPlane();
                break;
        }
        FollowWheel(camera);
        if (FieldInput.WentDown(Key.Tab))
            FindAnotherTarget();
    }

    // --- Camera gestures

    void BeginDrag(CameraControl camera)
    {
        lastDiff = default;
        userCameraParam.id = 1;
        camera.inDraggingCamera = true;
        camera.userBaseRotY = camera.mainCamera.OrNull()?.Transform.Euler.Y ?? camera.userRotY;
        camera.userBaseRotZ = CameraControl.userRotZ;
        SetMinMaxRotZ();
    }

    void Drag(CameraControl camera, ICameraParam speeds)
    {
        var diff = userCameraParam.pos - userCameraParam.originPos;
        var moved = diff - lastDiff;
        lastDiff = diff;
        camera.userBaseRotY += moved.X / Screen.Width * speeds.userDPadHORIZONTAL_SPEED;
        camera.userRotY = camera.userBaseRotY;
        if (!CameraControl.customCamera)
            return;
        var tilt = moved.Y / ((int)Screen.Height / 2) * speeds.userDPadVERTICAL_SPEED;
        camera.userBaseRotZ = CameraControl.userRotZ = Within(camera.userBaseRotZ + tilt, minZ, maxZ);
    }

    void Pinch(CameraControl camera, ICameraParam speeds)
    {
        var spread = (userCameraParam.pos.Length() - userCameraParam.originPos.Length()) / Screen.Size.Length();
        var speed = speeds.userDPadZOOM_SPEED * (LocalSettingScript.s_settings?.PINCH_SPEED_MULTIPLY ?? 1);
        Zoom(camera, camera.userBaseZoom - spread * speed);
    }

    // Zooms the camera with the mouse wheel. Each notch is spread over several frames to make the motion smooth.
    void FollowWheel(CameraControl camera)
    {
        if (FieldInput.Wheel is not 0 and var notches)
        {
            SetMinMaxZoom();
            wheelZoomLeft -= notches * WheelZoom;
        }
        if (MathF.Abs(wheelZoomLeft) < 0.001f)
            return;
        var step = wheelZoomLeft * Math.Min(1, Clock.RealDelta * WheelEasing);
        wheelZoomLeft -= step;
        Zoom(camera, CameraControl.userZoom + step);
        ChangeCameraFarPlane();
    }

    void Zoom(CameraControl camera, float to)
    {
        CameraControl.userZoom = Within(to, minZoom, maxZoom);
        camera.instantSet = true;
    }

    // Like `Math.Clamp`, but doesn't throw if `min` is greater than `max`, which can happen in an asset.
    static float Within(float value, float min, float max) => value < min ? min : value > max ? max : value;

    // --- Taps on units, other objects and the ground

    void Tap(Vector2 pixel)
    {
        var now = Clock.RealTime;
        if (isFlying || now - lastClicked < PREVENT_CLICK_ELAPSED)
            return;
        var objects = ObjectsAt(pixel);
        if (objects.Count == 0)
        {
            TapGround(now);
            return;
        }
        if (objects.Exists(IsNpcHerbOrEnemy))
            // Another player who stands in front of them mustn't catch a tap meant for them.
            objects.RemoveAll(IsFellowPlayer);
        foreach (var hit in objects)
            if (TapObject(hit))
            {
                lastClicked = now;
                return;
            }
    }

    // A double tap on the ground turns the camera back behind the hero.
    void TapGround(double now)
    {
        var previous = userCameraParam.lastBlankPress;
        userCameraParam.lastBlankPress = now;
        if (previous == 0 || now - previous >= DoubleTapTime)
            return;
        userCameraParam.Clear();
        camCon?.SetDefaultAngleY();
    }

    // Returns the field's objects under a pixel, nearest first, without the player's own units.
    List<ObjectIdController> ObjectsAt(Vector2 pixel)
    {
        var found = new List<ObjectIdController>();
        var count = mainCamera.Alive() ? Contacts.RaycastAll(mainCamera.ScreenRay(pixel), tapHits) : 0;
        foreach (var hit in tapHits.AsSpan(0, count))
            // Ignore triggers, such as the zone around a portal. It may reach the camera and would then catch every
            // tap.
            if (!hit.Collider.isTrigger && hit.Collider.GetComponentAbove<ObjectIdController>() is { self: false } marker)
                found.Add(marker);
        Array.Clear(tapHits);
        return found;
    }

    // Handles a tap on an object. Returns false if the tap passes through to what is behind it.
    bool TapObject(ObjectIdController hit)
    {
        if (hit.herbal)
            Gather(hit.id);
        if (hit.npcIdx >= 1)
        {
            WalkToNpc(hit.npcIdx);
            return true;
        }
        ShowPartyMember(hit.playerId);
        if (data.GetDisplayObject(hit.id) is not ZUnitObject unit)
            return true;
        if (unit.isDead || unit.x.Untargetable)
            return false;
        SendTargetToServer(unit);
        return true;
    }

    bool IsNpcHerbOrEnemy(ObjectIdController hit) => hit.npcIdx > 0 || hit.herbal
        || data.GetDisplayObject(hit.id) is ZUnitObject unit && getCurrentUnitObject() is { } hero && IsEnemy(hero, unit);

    // The player id of monsters is 0.
    bool IsFellowPlayer(ObjectIdController hit) => hit.playerId != 0
        && data.playerId2Units.GetValueOrDefault(hit.playerId)?.currentUnitObject?.x.CampIndex == campIndex;

    void Gather(uint herbId)
    {
        var message = KBattleNetConnect.s_msgSetTarget;
        foreach (var unitId in data.myPlayerInfo.units.Keys)
        {
            message.ObjId = unitId;
            message.TargetId = herbId;
            Send(message);
            Log.Info("HERBAL");
        }
    }

    static void WalkToNpc(int npcIdx)
        => TraceUtil.BeginTraceNpc(0, npcIdx, explicitCancel: false, isWithFighting: false, cancelQuest: true, arrived =>
        {
            if (arrived && MainDataProvider.getNpcProvider()?.getInfo(npcIdx) is { } npc)
                PopupManager.showNpcPopup(npc, true, 0);
        });

    // In a stage for parties, opens the user card of a tapped player in the same camp.
    void ShowPartyMember(uint player)
    {
        if (player == playerId || CurrentStage?.REQ_PARTY != "Y")
            return;
        if (data.playerId2Units.GetValueOrDefault(player)?.currentUnitObject?.x is { USER_SEQ: > 0 } other
            && other.CampIndex == campIndex)
            MainDataManager.userInfoMgr?.loadUserInfoBySeq(other.USER_SEQ, 0, ShowUserCard, null);

        static void ShowUserCard() => PopupManager.showPopup("UserDetailPopup");
    }
}
