/*
 * Gives a character a name plate for as long as the component is enabled. Enabling creates the
 * plate below a root shared by all plates, fills its labels and hands `OverWorld` the transform
 * and height; disabling destroys it.
 */
namespace Larkfield;

/// Shows who somebody is above his head, as long as he is near.
public sealed class NamePlate : Component
{
    const string Layout = "NamePlate", Root = "NamePlates";

    /// <summary>
    /// Read only on enabling, so later changes don't reach an existing plate.
    /// </summary>
    public string shownName = "", job = "";

    /// Of the plate, above his feet.
    public float height = 2.05f;

    SceneObject? plate;

    protected override void OnEnabled()
    {
        var root = World.Find(Root).OrNull() ?? VLAssetManager.Instantiate(VLAssetManager.PREFAB, Root, true);
        if (!root.Alive())
            return;
        // `World.Find` looks for this name, so the next plate reuses the root.
        root.Name = Root;
        plate = VLAssetManager.InstantiateXToParent<SceneObject>(VLAssetManager.PREFAB, Layout, root.Transform, true);
        if (!plate.Alive())
            return;
        SetText("Name", shownName);
        SetText("Job", job);
        if (plate.GetComponent<OverWorld>() is { } place)
            (place.target, place.above) = (Transform, new(0, height, 0));
    }

    void SetText(string part, string text)
    {
        if (plate!.Find(part) is { } found && found.GetComponent<Label>() is { } label)
            label.text = text;
    }

    protected override void OnDisabled()
    {
        plate.Destroy();
        plate = null;
    }
}
