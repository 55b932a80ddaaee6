using System.Numerics;

namespace Larkfield;

/// <summary>Rotates a model when the player drags sideways. Needs a box collider on a layer that the camera
/// renders.</summary>
public class SwipeRotateController : Component
{
    /// <summary>Degrees of rotation for each pixel of the drag.</summary>
    public float speedX = -1;

    /// <summary>The camera that renders the model. Defaults to the camera that receives touches.</summary>
    public Camera? baseCamera;

    /// <summary>The widget that receives the drag, for a model that is shown in a `CameraView`.</summary>
    public SceneObject? picture;
    bool isDragging;
    Vector2 grabbedAt;
    Quaternion grabbedTurn;

    protected override void OnEnabled() => RecoveryRotation();

    void RecoveryRotation()
    {
        Transform.LocalRotation = Quaternion.Identity;
        isDragging = false;
    }

    /// <summary>Turns the model back to face the viewer, and disables dragging.</summary>
    public void RecoverySwipe()
    {
        RecoveryRotation();
        DisableSwipe();
    }

    public void DisableSwipe() => Allow(false);
    public void EnableSwipe() => Allow(true);

    void Allow(bool on)
    {
        if (Object.GetComponent<BoxCollider>() is { } collider)
            collider.Enabled = on;
    }

    protected override void OnUpdate()
    {
        if (!TryGetPointer(out var at))
            isDragging = false;
        else if (isDragging)
            Transform.Rotation = grabbedTurn * Angles.ToRotation(new(0, (at.X - grabbedAt.X) * speedX, 0));
        else if (IsHit(at))
            (isDragging, grabbedAt, grabbedTurn) = (true, at, Transform.Rotation);
    }

    // Reads the position of the first finger, or of the mouse while its left button is down.
    static bool TryGetPointer(out Vector2 position)
    {
        foreach (var touch in Input.Touches)
        {
            position = touch.Position;
            if (touch.FingerId != 1)
                return touch.Phase < TouchPhase.Ended;
        }
        position = default;
        return false;
    }

    bool IsHit(Vector2 position)
    {
        if (picture.Alive())   // The picture isn't hit if something else, such as a popup, covers it.
            return Object.GetComponent<BoxCollider>() is { Enabled: true } && ReferenceEquals(Pointers.Hovered, picture);
        if (PopupManager.isFullSizePopupOn())
            return false;
        var camera = baseCamera.OrNull() ?? Pointers.Camera.OrNull()?.Camera;
        return camera.Alive() && Contacts.Raycast(camera.ScreenRay(position), out var hit, layers: 1 << Object.Layer)
            && ReferenceEquals(hit.Collider.Object, Object);
    }
}
