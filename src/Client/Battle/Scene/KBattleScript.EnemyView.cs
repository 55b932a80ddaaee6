using System.Numerics;

namespace Larkfield;

// Turns the camera to an enemy whom the player attacks but can't see. A hero who fights from afar doesn't turn to him by walking.
// The camera never turns against the player: it rests while he steers the hero or has just done so, and leaves a fight in the view
// that he has chosen by a drag.
public partial class KBattleScript
{
    // In seconds: about half the time that a turn takes, and half the time that it takes to stop when the enemy has fallen.
    const float HalfTurnTime = 0.8f, HalfStopTime = 0.2f;

    // In seconds: how long the enemy must be out of view, and how long the camera rests after a turn, a step and a drag.
    const float BeforeTurn = 0.2f, AfterTurn = 1.5f, AfterStep = 0.6f, AfterDrag = 4;

    // The angle between the enemy and the middle of the view after a turn, in degrees. The hero would hide a small one straight ahead.
    const float Aside = 12;

    // The enemy to whom the camera turns, or null, and the speed of the turn in degrees per second.
    IVObjectForCamera? turnsTo;
    float turnSpeed;

    // The game time before which no turn begins.
    double turnsAt;

    // The enemy whom the hero fought when the player last dragged the camera.
    IVObjectForCamera? shownByHand;

    void ShowAttackedEnemy(ZUnitObject hero)
    {
        var (camera, enemy) = (camCon!, hero.focusTarget);
        if (camera.inDraggingCamera || enemy != null && enemy != shownByHand)
            shownByHand = camera.inDraggingCamera ? enemy : null;
        var isFree = MayTurn(camera) && shownByHand == null;
        var attacked = isFree && (IsPlayerStriking || s_heldSkill != null) ? enemy : null;
        if (!isFree)
            turnSpeed = 0;

        if (turnsTo != null && attacked != turnsTo)
            EndTurn();
        if (turnsTo == null && (attacked == null || IsInView(attacked.displayPosition)))
            turnsAt = Math.Max(turnsAt, Clock.GameTime + BeforeTurn);
        else if (Clock.GameTime >= turnsAt)
            turnsTo = attacked;
        Turn(camera, hero);
    }

    void Turn(CameraControl camera, ZUnitObject hero)
    {
        const float nearlyThere = 3;
        if (turnsTo == null && Math.Abs(turnSpeed) < 1)
            return;
        // Without an enemy, the goal is where the turn comes to rest by itself.
        var left = turnsTo != null ? AngleTo(turnsTo, camera, hero) : turnSpeed * HalfStopTime / 2;
        camera.userRotY = Damping.Follow(camera.userRotY, ref turnSpeed, camera.userRotY + left,
            turnsTo != null ? HalfTurnTime : HalfStopTime, Clock.GameDelta);
        if (turnsTo != null && Math.Abs(left) < nearlyThere)
            EndTurn();
    }

    void EndTurn() => (turnsTo, turnsAt) = (null, Clock.GameTime + AfterTurn);

    // Whether the player leaves the camera to the game, and nothing else turns it. The view from above keeps its direction.
    bool MayTurn(CameraControl camera) => CameraControl.autoCamera && CameraControl.isBackViewMode && !CameraControl.targetCamera
        && camera is { changeRotYSpeed: 0, currentNPC: null, inDraggingCamera: false } && !userCameraParam.IsPressed
        && Clock.RealTime - CameraControl.lastDraggedTime > AfterDrag && Clock.GameTime - steeredAt > AfterStep
        && !IsLed && autoMode != PlayerAutoMode.AUTO && cutsceneCount == 0;

    // How far the camera has to turn until it shows the enemy beside the hero, in degrees. He stays on his side of the view.
    static float AngleTo(IVObjectForCamera enemy, CameraControl camera, ZUnitObject hero)
    {
        var angle = Damping.Difference(camera.userRotY, CameraInterResult.YawBetween(hero, enemy));
        return angle - Math.Clamp(angle, -Aside, Aside);
    }

    // Whether the point is on the screen, and not below the lists and buttons at its right edge.
    bool IsInView(Vector3 point)
        => mainCamera!.WorldToViewport(point) is { X: > 0.05f and < 0.8f, Y: > 0.03f, Z: > 0 };
}
