using System.Numerics;

namespace Larkfield;

/// <summary>Keeps a minimap marker at a constant size on screen, whatever the zoom.</summary>
public class MiniMapResizer : Component
{
    static readonly HashSet<MiniMapResizer> resizers = [];

    public static Vector3 resizerLocalScale { get; private set; } = Vector3.One;

    /// <summary>The marker's fixed yaw in world space, in degrees. If infinite, the marker turns with its
    /// parent.</summary>
    public float rotY = float.PositiveInfinity;

    [ResetAt(Moment.Exit)]
    static void Reset()
    {
        resizers.Clear();
        resizerLocalScale = Vector3.One;
    }

    public static void SetResizerScale(Vector3 scale)
    {
        resizerLocalScale = scale;
        foreach (var resizer in resizers)
            resizer.Fit();
    }

    public static void updateRotation(Transform t, float rot)
    {
        if (!float.IsInfinity(rot))
            t.Euler = t.Euler with { Y = rot };
    }

    void Fit()
    {
        Transform.LocalScale = resizerLocalScale;
        updateRotation(Transform, rotY);
    }

    protected override void OnCreated()
    {
        resizers.Add(this);
        Fit();
    }

    /// <summary>Turns the marker back to `rotY`, because its parent unit may have turned in this frame.</summary>
    protected override void OnLateUpdate() => updateRotation(Transform, rotY);
    protected override void OnDestroyed() => resizers.Remove(this);
}

/// <summary>A minimap marker with a name label. The player can hide the labels in the options.</summary>
public class MiniMapMarkerController : Component
{
    static readonly HashSet<SceneObject> markers = [];

    public Label? nameLabel;

    internal static bool AreNamesShown => KeyValueStore.GetInt(MotiveConst.OPT_MINIMAP_NICKNAME, 1) > 0;

    protected override void OnCreated()
    {
        if (nameLabel.Alive())
            markers.Add(nameLabel.Object);
    }

    protected override void OnDestroyed() => markers.RemoveWhere(name => !name.Alive() || name == nameLabel.OrNull()?.Object);

    public void SetName(string? name)
    {
        nameLabel.OrNull()?.text = name ?? "";
        Redraw();
    }

    public void Redraw()
    {
        if (nameLabel.Alive())
            SetDisplay(AreNamesShown);
    }

    public static void SetDisplay(bool flag)
    {
        foreach (var name in markers.ToArray())
            name.OrNull()?.SetActive(flag);
    }
}

/// <summary>Sets the icon of an NPC's minimap marker: the quest mark, or else the icon from the NPC's row.</summary>
public class MiniMapNpcIcon : XUIHeroElement
{
    public FlatPicture? icon;

    rk.Npc? npc;

    // The value of `NPCManager.MarkUpdates` at the last update. Choosing the icon allocates memory, so it is repeated
    // only when quest marks have changed.
    int? seenUpdates;

    public override void OnSetHero(ZUnitObject x)
    {
        npc = MainDataProvider.getNpcProvider()?.getInfo(x.mgoUnit.NpcIdx);
        seenUpdates = null;
    }

    protected override void OnEnabled() => seenUpdates = null;

    protected override void OnUpdate()
    {
        if (npc == null || !icon.Alive() || seenUpdates == NPCManager.MarkUpdates)
            return;
        seenUpdates = NPCManager.MarkUpdates;
        icon.spriteName = (npc.MARKER ?? "").Split(',')[0];
    }
}
