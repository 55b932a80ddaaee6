using System.Numerics;

namespace Larkfield;

// Keeps the unit in sight: the camera stays in front of what is solid, and what is small fades.
public partial class CameraControl
{
    /// <summary>The length of the ray that looks for walls to fade.</summary>
    public const float FOCUS_RADIUS = 30;

    const string HideTag = Scenery.FadeTag;

    // Metres to either side of the line of sight in which trees and giants fade, and the part of the line that counts.
    const float SideClearance = 1.4f, NearHalf = 0.6f;

    // Metres from the camera within which a thing in the way vanishes wholly, and from which on it shows faintly. A giant
    // stays to be seen unless the camera is in it.
    const float GoneWithin = 4, FadedFrom = 9, GiantGoneWithin = 0.5f;

    // Metres beyond the camera in which scenery counts at all: no ray below goes farther.
    const float AroundEye = 5;

    static readonly Vector3 headAboveFeet = new(0, 1.35f, 0);
    static readonly RayHit[] s_raycastHits = new RayHit[20];

    /// <summary>How scenery between the camera and the hero fades. Null in a scene without map settings: then nothing
    /// stops the camera.</summary>
    public WallHideOption? wallHideOption;

    readonly CameraClearance clearance = new();
    readonly List<ModelRenderer> around = [];
    readonly List<MeshRenderer> inTheWay = [], wasInTheWay = [];

    void KeepUnitInSight(IVObjectForCameraEx unit, ref CameraResult pose, bool snaps)
    {
        if (wallHideOption == null)
            return;
        var head = unit.displayPosition + headAboveFeet;
        var wanted = pose.pos;
        if (wanted == head)
            return;
        around.Clear();
        Scenery.FindNear(head, Vector3.Distance(wanted, head) + AroundEye, around);
        clearance.Apply(head, ref pose, MapSettingController.instance.OrNull()?.TerrainCamToward ?? 1, snaps, around);
        FadeTaggedWalls(wanted, head, wallHideOption);
        FadeGiantsBeside(pose, head, wallHideOption);
        FadeSmallScenery(pose, head, wallHideOption);
    }

    static void FadeTaggedWalls(Vector3 eye, Vector3 head, WallHideOption option)
    {
        var view = head - eye;
        var origin = eye - view * option.CAMERA_POSITON_REV;
        var (toEye, toHead) = (Vector3.Distance(origin, eye), Vector3.Distance(origin, head));
        var count = Contacts.RaycastAll(new(origin, Vector3.Normalize(view)), s_raycastHits, FOCUS_RADIUS);
        for (var i = 0; i < count && s_raycastHits[i].Distance <= toHead; i++)
            if (s_raycastHits[i].Collider.Object is { Tag: HideTag } wall)
                Fade(wall, eye, option, isAroundEye: s_raycastHits[i].Distance < toEye + GiantGoneWithin);
    }

    // A giant who stands half way to the unit and a little aside would fill much of the picture.
    static void FadeGiantsBeside(in CameraResult pose, Vector3 head, WallHideOption option)
    {
        var (halfWay, aside) = (Vector3.Lerp(pose.pos, head, NearHalf), Vector3.Transform(new(SideClearance, 0, 0), pose.rot));
        foreach (var to in (ReadOnlySpan<Vector3>)[halfWay - aside, halfWay + aside])
        {
            var way = to - pose.pos;
            var count = Contacts.RaycastAll(new(pose.pos, Vector3.Normalize(way)), s_raycastHits, way.Length());
            for (var i = 0; i < count; i++)
                if (s_raycastHits[i].Collider.Object is { Tag: HideTag } giant && giant.GetComponent<SkinnedMeshRenderer>().Alive())
                    Fade(giant, pose.pos, option);
        }
    }

    // Fades trees, posts and stalls. They have neither collider nor tag, so their meshes are tested.
    void FadeSmallScenery(in CameraResult pose, Vector3 head, WallHideOption option)
    {
        var eye = pose.pos;
        inTheWay.Clear();

        // A crown close beside the camera hides the fight around the unit. A house beside it only frames the street.
        var (ahead, aside) = (Vector3.Lerp(eye, head, NearHalf), Vector3.Transform(new(SideClearance, 0, 0), pose.rot));
        FindSmallTo(ahead + aside);
        FindSmallTo(ahead - aside);

        // A post, a statue or a hanging lantern within three metres would fill a corner.
        foreach (var corner in (ReadOnlySpan<Vector3>)
            [new(-1.35f, -0.75f, 3), new(1.35f, -0.75f, 3), new(-1.35f, 0.75f, 3), new(1.35f, 0.75f, 3)])
            FindSmallTo(eye + Vector3.Transform(corner, pose.rot));
        KeepAway(eye);
        inTheWay.RemoveAll(static thing => thing.Object.Tag == HideTag);

        FindSmallTo(head);
        FindSmallTo(head - headAboveFeet / 2);

        // A roof below the line of sight would cut off the unit's legs. What stands at its feet may hide them.
        FindSmallTo(Vector3.Lerp(eye, head - headAboveFeet, NearHalf));
        foreach (var thing in inTheWay)
            Fade(thing.Object, eye, option);
        wasInTheWay.Clear();
        wasInTheWay.AddRange(inTheWay);

        void FindSmallTo(Vector3 point) => Scenery.FindBetween(eye, point, CameraClearance.NarrowestWall, inTheWay, around);
    }

    // What has vanished right before the camera stays away until the camera has passed. While that turns, rays hit a statue
    // or a post, miss it, and hit it again, so it would flicker.
    void KeepAway(Vector3 eye)
    {
        foreach (var thing in wasInTheWay)
            if (thing.Alive() && !inTheWay.Contains(thing) && thing.WorldBounds.DistanceTo(eye) < GoneWithin)
                inTheWay.Add(thing);
    }

    // Fades a thing by its distance from the camera: close to it, a half faded house would lie over everything as a
    // grey film. A figure's box is much larger than the figure.
    static void Fade(SceneObject wall, Vector3 eye, WallHideOption option, bool isAroundEye = false)
    {
        var fading = wall.GetOrAddComponent<WallHideController2>();
        fading.SetHide(option);
        if (wall.GetComponent<MeshRenderer>() is { } thing and not SkinnedMeshRenderer)
        {
            var nearness = (thing.WorldBounds.DistanceTo(eye) - GoneWithin) / (FadedFrom - GoneWithin);
            fading.targetAlpha = option.alphaHide * Math.Clamp(nearness, 0, 1);
        }
        else
        {
            fading.targetAlpha = isAroundEye ? 0 : option.alphaHide;
        }
    }
}
