namespace Larkfield;

/// A walk without any server: puts the hero into the place that is loaded, and lets the player change what he wears.
/// The slots of outfits and weapons are named as those of the `Wardrobe`.
public sealed class WalkScreen : Component
{
    public const string SceneName = "UI_Walk";
    const string StartSpot = "Start";

    public SceneObject? hero, outfits, weapons;
    Wardrobe? wardrobe;

    /// Loads a place by the name of its scene, with this screen over it. False when there is none.
    public static bool Open(string place)
    {
        if (Bundles.Find("scenes")?.Load<LayoutFile>(place) == null)
            return false;
        Scenes.Load(place);
        Scenes.LoadAdditive(SceneName);
        return true;
    }

    public void GoTo(string place) => Open(place);

    protected override void OnStarted()
    {
        if (!hero.Alive())
            return;
        var figure = hero.Instantiate();
        if (World.Find(StartSpot) is { } start)
            (figure.Transform.Position, figure.Transform.Rotation) = (start.Transform.Position, start.Transform.Rotation);
        Wandering.Begin(figure);
        wardrobe = figure.GetComponent<Wardrobe>();
        if (!wardrobe.Alive())
            return;
        wardrobe.onChanged += ShowChosen;
        ShowChosen();
    }

    public void Wear(string name) => wardrobe.OrNull()?.Wear(name);
    public void Hold(string name) => wardrobe.OrNull()?.Hold(name);

    protected override void OnUpdate()
    {
        if (!wardrobe.Alive() || Screen.TextInput != null)
            return;
        for (var i = 0; i < wardrobe.outfits.Count; i++)
            if (Input.WentDown(Key.D1 + i))
                Wear(wardrobe.outfits[i].name);
        for (var i = 0; i < wardrobe.weapons.Count; i++)
            if (Input.WentDown(Key.D1 + wardrobe.outfits.Count + i))
                Hold(wardrobe.weapons[i].name);
    }

    void ShowChosen()
    {
        Mark(outfits, wardrobe!.wears);
        Mark(weapons, wardrobe.holds);
    }

    static void Mark(SceneObject? slots, string chosen)
    {
        if (!slots.Alive())
            return;
        foreach (var slot in slots.Children)
            slot.Find("Chosen").OrNull()?.SetActive(slot.Name == chosen);
    }
}
