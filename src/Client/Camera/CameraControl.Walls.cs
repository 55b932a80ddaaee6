using System.Numerics;

namespace Larkfield;

// Keeps the unit visible: large obstacles push the camera in front of them, and small ones fade out.
public partial class CameraControl
{
    /// <summary>The length in metres of the ray that finds walls to fade out.</summary>
    public const float FOCUS_RADIUS = 30;

    const string HideTag = Scenery.FadeTag;

    // Trees and giants fade if they are closer than `SideClearance` metres to the line from the camera to the hero.
    // `NearHalf` is the part of this line that is checked, beginning at the camera.
    const float SideClearance = 1.4f, NearHalf = 0.6f;

    // A giant's hat and arms are wider than his body, so near the camera he fades even at this distance from the line. He
    // doesn't if he is near the hero, who may be fighting him.
    const float GiantClearance = 2.6f, NearCamera = 0.35f;

    // In a fight, scenery also fades if it hides what is this many metres to the left or right of the hero. `NearlyAll` is
    // the part of the way to there that is checked.
    static readonly float[] fightSides = [-5, -3.6f, -2.4f, 2.4f, 3.6f, 5];
    const float NearlyAll = 0.85f;

    // Distances from the camera in metres. Scenery that hides the hero is faint from `FadedFrom` on, and fades to
    // invisible at `GoneWithin`. Very large units become invisible only within `GiantGoneWithin`.
    const float GoneWithin = 4, FadedFrom = 9, GiantGoneWithin = 0.5f;

    // The distance between neighbouring lines of sight that look for scenery close to the camera, in metres at `GoneWithin`.
    const float ColumnWidth = 0.85f, RowHeight = 0.7f;

    // The opacity of a giant in whose body the hero stands. The hero is mostly fighting him, so both have to be visible.
    const float AroundHero = 0.65f;

    // Half the width in metres of a hero's face under his hat or hair.
    const float FaceHalfWidth = 0.3f;

    // How far below the unit's head to look for the floor, as a multiple of the head's height.
    const float FloorReach = 1.4f;

    // The search for obstacles ends this many metres behind the camera.
    const float AroundEye = 5;

    static readonly Vector3 headAboveFeet = new(0, 1.35f, 0);
    static readonly RayHit[] s_raycastHits = new RayHit[20];

    /// <summary>How scenery between the camera and the hero fades. Null in a scene without map settings, where nothing
    /// blocks the camera.</summary>
    public WallHideOption? wallHideOption;

    readonly CameraClearance clearance = new();
    readonly List<ModelRenderer> around = [], aroundEye = [];
    readonly List<MeshRenderer> inTheWay = [], wasInTheWay = [], underFoot = [];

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
        FadeSmallScenery(pose, head, wallHideOption, unit.isBattleMode, unit.focusTarget);
    }

    static void FadeTaggedWalls(Vector3 eye, Vector3 head, WallHideOption option)
    {
        var view = head - eye;
        var origin = eye - view * option.CAMERA_POSITON_REV;
        var (toEye, toHead) = (Vector3.Distance(origin, eye), Vector3.Distance(origin, head));
        var count = Contacts.RaycastAll(new(origin, Vector3.Normalize(view)), s_raycastHits, FOCUS_RADIUS);
        for (var i = 0; i < count && s_raycastHits[i].Distance <= toHead; i++)
            if (s_raycastHits[i].Collider.Object is { Tag: HideTag } wall)
            {
                var isAroundEye = s_raycastHits[i].Distance < toEye + GiantGoneWithin;
                Fade(wall, eye, option, isAroundEye ? 0 : OpacityOf(wall, head, option));
            }
    }

    // Fades out giants beside the line of sight, which would fill much of the screen.
    static void FadeGiantsBeside(in CameraResult pose, Vector3 head, WallHideOption option)
    {
        foreach (var (share, side) in (ReadOnlySpan<(float, float)>)
            [(NearHalf, -SideClearance), (NearHalf, SideClearance), (NearCamera, -GiantClearance), (NearCamera, GiantClearance)])
        {
            var way = (head - pose.pos) * share + Vector3.Transform(new(side, 0, 0), pose.rot);
            var count = Contacts.RaycastAll(new(pose.pos, Vector3.Normalize(way)), s_raycastHits, way.Length());
            for (var i = 0; i < count; i++)
                if (s_raycastHits[i].Collider.Object is { Tag: HideTag } giant && giant.GetComponent<SkinnedMeshRenderer>().Alive())
                    Fade(giant, pose.pos, option, OpacityOf(giant, head, option));
        }
    }

    // Fades out trees, posts and stalls. They have neither a collider nor a tag, so this tests their meshes.
    void FadeSmallScenery(in CameraResult pose, Vector3 head, WallHideOption option, bool isFight, IVObjectForCamera? enemy)
    {
        var eye = pose.pos;
        inTheWay.Clear();

        // Test both sides of the line of sight, because a treetop close beside the camera hides the fight around the
        // unit.
        var (ahead, aside) = (Vector3.Lerp(eye, head, NearHalf), Vector3.Transform(new(SideClearance, 0, 0), pose.rot));
        FindSmallTo(ahead + aside);
        FindSmallTo(ahead - aside);

        FindAllOverView(pose);
        if (isFight)
            foreach (var side in fightSides)
                FindSmallTo(Vector3.Lerp(eye, head + Vector3.Transform(new(side, 0, 0), pose.rot), NearlyAll));
        KeepAway(eye, isFight ? Vector3.Distance(eye, head) * NearlyAll : GoneWithin);
        inTheWay.RemoveAll(static thing => thing.Object.Tag == HideTag);

        FindSmallTo(head);
        FindSmallTo(head + headAboveFeet / 3);   // the hair, which the edge of an arch can hide
        FindSmallTo(head - headAboveFeet / 2);
        if (isFight && enemy != null)
            FindSmallTo(enemy.displayPosition + headAboveFeet);   // A gate behind the hero can hide whom he fights.

        // The lantern of a lamp post is narrow enough to hide half of the unit's face between the rays above.
        var toCheek = Vector3.Transform(new(FaceHalfWidth, 0, 0), pose.rot);
        FindSmallTo(head + headAboveFeet / 6 + toCheek);
        FindSmallTo(head + headAboveFeet / 6 - toCheek);

        // Also find objects between the camera and the unit's feet, except those close to the unit.
        FindSmallTo(Vector3.Lerp(eye, head - headAboveFeet, NearHalf));

        // The unit may stand on a bridge, which must not vanish under its feet.
        underFoot.Clear();
        Scenery.FindBetween(head, head - headAboveFeet * FloorReach, CameraClearance.NarrowestWall, underFoot, around);
        foreach (var thing in inTheWay)
            if (!underFoot.Contains(thing))
                Fade(thing.Object, eye, option, option.alphaHide);
        wasInTheWay.Clear();
        wasInTheWay.AddRange(inTheWay);

        void FindSmallTo(Vector3 point) => Scenery.FindBetween(eye, point, CameraClearance.NarrowestWall, inTheWay, around);
    }

    // Finds whatever is in view close to the camera, where even a lantern fills much of it.
    void FindAllOverView(in CameraResult pose)
    {
        aroundEye.Clear();
        foreach (var thing in around)
            if (thing.WorldBounds.DistanceTo(pose.pos) < GoneWithin)
                aroundEye.Add(thing);
        if (aroundEye.Count == 0)
            return;
        for (var row = -2; row <= 2; row++)
            for (var column = -3; column <= 3; column++)
            {
                var ahead = Vector3.Transform(new(column * ColumnWidth, row * RowHeight, GoneWithin), pose.rot);
                Scenery.FindBetween(pose.pos, pose.pos + ahead, CameraClearance.NarrowestWall, inTheWay, aroundEye);
            }
    }

    // Keeps an object hidden as long as the camera is within this many metres of it. Otherwise, the object would flicker
    // while the camera turns.
    void KeepAway(Vector3 eye, float distance)
    {
        foreach (var thing in wasInTheWay)
            if (thing.Alive() && !inTheWay.Contains(thing) && thing.WorldBounds.DistanceTo(eye) < distance)
                inTheWay.Add(thing);
    }

    static float OpacityOf(SceneObject giant, Vector3 head, WallHideOption option)
    {
        if (giant.GetComponent<CapsuleCollider>() is not { } body)
            return option.alphaHide;
        var offset = giant.Transform.ToLocal(head) - body.center;
        return new Vector2(offset.X, offset.Z).Length() < body.radius ? AroundHero : option.alphaHide;
    }

    // Makes an object that is in the camera's way transparent. The closer scenery is to the camera, the less it is
    // visible. Giants get the opacity `giantAlpha`.
    static void Fade(SceneObject wall, Vector3 eye, WallHideOption option, float giantAlpha)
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
            fading.targetAlpha = giantAlpha;
        }
    }
}
