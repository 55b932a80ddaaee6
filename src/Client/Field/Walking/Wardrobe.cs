namespace Larkfield;

/// What a figure can wear: the parts of its model that show, for each level of detail.
[LayoutData]
public sealed class Outfit
{
    public string name = "";
    public Mesh?[] near = [], middle = [], far = [];
}

/// What it can hold: a thing, the bone's point where it is held, and how one moves with it.
[LayoutData]
public sealed class HeldThing
{
    public string name = "";
    public SceneObject? thing;
    public string at = "";
    public AnimationController? bearing;
}

/// Dresses a figure that has bones and no meshes, such as Hero_Bones, in whatever it does at the moment.
public sealed class Wardrobe : Component
{
    static readonly float[] heights = [0.2f, 0.08f, 0.01f];

    public List<Outfit> outfits = [];
    public List<HeldThing> weapons = [];

    /// Names of what it has on at first, and from then on.
    public string wears = "", holds = "";

    /// Shown for a moment with each change.
    public SceneObject? sparkle;

    [State] public Action? onChanged;

    readonly List<SkinnedMeshRenderer>[] skins = [[], [], []];
    SceneObject? held;

    protected override void OnCreated()
    {
        Dress(wears);
        Take(holds);
    }

    public void Wear(string name)
    {
        if (name == wears || !Dress(name))
            return;
        wears = name;
        Tell();
    }

    public void Hold(string name)
    {
        if (name == holds || !Take(name))
            return;
        holds = name;
        Tell();
    }

    void Tell()
    {
        if (sparkle.Alive())
        {
            sparkle.SetActive(false);
            sparkle.SetActive(true);
        }
        onChanged?.Invoke();
    }

    bool Dress(string name)
    {
        if (outfits.Find(o => o.name == name) is not { } outfit)
            return false;
        Show(0, outfit.near);
        Show(1, outfit.middle);
        Show(2, outfit.far);
        var group = Object.GetOrAddComponent<LODGroup>();
        group.Levels = [.. skins.Select((s, i) => new LODLevel { height = heights[i], renderers = [.. s] })];
        group.RecalculateBounds();
        return true;
    }

    void Show(int level, Mesh?[] meshes)
    {
        while (skins[level].Count < meshes.Length)
            skins[level].Add(new SceneObject($"Skin{level}", Object).AddComponent<SkinnedMeshRenderer>());
        for (var i = 0; i < skins[level].Count; i++)
        {
            var skin = skins[level][i];
            skin.Object.SetActive(i < meshes.Length);
            if (i >= meshes.Length)
                continue;
            skin.Mesh = meshes[i];
            skin.Bind(Object);
        }
    }

    /// The empty hand is a thing, too: one without an object.
    bool Take(string name)
    {
        if (weapons.Find(w => w.name == name) is not { } weapon)
            return false;
        held.Destroy();
        held = null;
        if (weapon.thing.Alive() && Object.FindBone(weapon.at) is { } hand)
            held = weapon.thing.Instantiate(hand);
        if (weapon.bearing.Alive() && GetComponent<Animator>() is { } animator)
            animator.ChangeSet(weapon.bearing);
        return true;
    }
}
