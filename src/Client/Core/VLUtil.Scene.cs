using System.Drawing;
using System.Numerics;

namespace Larkfield;

/// <summary>A widget that displays a string value: a label shows it as text, a sprite uses it as the image
/// name.</summary>
public interface IStringSetComponent
{
    void SetStringValue(string value);
}

/// <summary>Sets the layers of scene objects and the content of their widgets, and converts positions between cameras
/// or to the minimap.</summary>
public static partial class VLUtil
{
    public sealed class UILableSet(Label label) : IStringSetComponent
    {
        public void SetStringValue(string value) => label.text = value;
    }

    public sealed class UISpriteSet(Sprite sprite) : IStringSetComponent
    {
        public void SetStringValue(string value) => sprite.spriteName = value;
    }

    public sealed class Nop : IStringSetComponent
    {
        public void SetStringValue(string value) { }
    }

    static readonly Nop nop = new();

    // Layers that have their own cameras. `ChangeLayers` doesn't move objects out of them.
    static readonly string[] keptLayers = ["UnitName", "MiniMap"];

    public static nint VLAddOffset(nint p, int offset) => p + offset;

    /// <summary>Returns the first label or sprite on the component's object.</summary>
    public static IStringSetComponent GetStringSetComponent(Component c)
        => c.Object.Components.FirstOrDefault(other => other is Label or Sprite) switch
        {
            Label label => new UILableSet(label),
            Sprite sprite => new UISpriteSet(sprite),
            _ => nop,
        };

    public static T GetOrAddComponent<T>(SceneObject go) where T : Component, new() => go.GetOrAddComponent<T>();
    public static T GetOrAddComponent2<T>(SceneObject go) where T : Component, new() => go.GetOrAddComponent<T>();

    public static string FullPath(Transform tr) => tr.Object.Path;

    /// <summary>Estimates whether a list entry is scrolled out of the panel's view. The larger `top_offset`, the
    /// further above the panel the entry may lie.</summary>
    public static bool CheckOffsetOver(Transform tr, Panel? p, float top_offset)
    {
        if (!p.Alive())
            return false;
        var (h, c, y) = (p.ViewHeight, p.clipOffset.Y, tr.LocalPosition.Y);
        return h + c < y - top_offset || c > y + h / 6 - 60;
    }

    public static void ChangeLayers(SceneObject go, string name) => ChangeLayers(go, Layers.Find(name));
    public static void ChangeLayersRecursively(Transform trans, string name) => ChangeLayers(trans.Object, name);

    /// <summary>Sets the layer of an object and all its descendants, except name labels and minimap markers.</summary>
    public static void ChangeLayers(SceneObject go, int layer)
    {
        if (!keptLayers.Contains(Layers.Names.ElementAtOrDefault(go.Layer)))
            go.Layer = layer;
        foreach (var child in go.Children)
            ChangeLayers(child, layer);
    }

    /// <summary>Converts a position on the stage to a position on its minimap, whose origin is the centre.</summary>
    public static Vector3 ToMinimapPos(vq.SpotPos spot, rk.Stage stage) => ToMinimapPos(spot,
        new(stage.POS_X1, stage.POS_Y1, stage.POS_X2 - stage.POS_X1, stage.POS_Y2 - stage.POS_Y1),
        new(-stage.MAP_WIDTH / 2, -stage.MAP_HEIGHT / 2, stage.MAP_WIDTH, stage.MAP_HEIGHT));

    public static Vector3 ToMinimapPos(vq.SpotPos spot, RectangleF mapRect, RectangleF texRect)
    {
        var at = spot.ToWorldPosition();
        return new(
            texRect.X + texRect.Width / mapRect.Width * (at.X - mapRect.X),
            texRect.Y + texRect.Height / mapRect.Height * (at.Z - mapRect.Y),
            0);
    }

    public static void SafeSet(ProgressBar? slider, float value)
    {
        if (slider.Alive())
            slider.value = value;
    }

    public static void SafeSet(Sprite? sprite, string spriteName)
    {
        if (sprite.Alive())
            sprite.spriteName = spriteName;
    }

    public static void SafeSet(Label? label, string text)
    {
        if (label.Alive())
            label.text = text;
    }

    public static bool HasProperties(Material m, params string[] names) => names.All(m.Has);

    /// <summary>Returns materials that belong to this object alone, so that changing them doesn't affect other
    /// objects.</summary>
    public static IEnumerable<Material> GetAllMaterialsInChildren(SceneObject gameObject)
    {
        foreach (var renderer in gameObject.GetComponentsBelow<ModelRenderer>(includeInactive: true))
            for (var i = 0; i < renderer.Materials.Length; i++)
                if (renderer.OwnMaterial(i) is { } material)
                    yield return material;
    }

    /// <summary>Converts a world position so that it appears at the same screen position in `target` as `pos` does in
    /// `source`.</summary>
    public static Vector3 VLTranslatePosition(Camera target, Camera source, Vector3 pos)
        => target.ViewportToWorld(source.WorldToViewport(pos));

    /// <summary>The square root, rounded down.</summary>
    public static int iSqrt(int num)
    {
        if (num == 0)
            return 0;
        var r = num / 2 + 1;
        for (var next = (r + num / r) / 2; next < r; next = (r + num / r) / 2)
            r = next;
        return r;
    }

    /// <summary>Only for content editors, where it draws a selection list. In the game, it returns an empty
    /// string.</summary>
    public static string Editor_drawOptions(string title, List<string> list, Func<string, bool> check) => "";

    /// <summary>Whether two times match to the second. Ignores `DateTime.Kind`.</summary>
    public static bool Equals2(DateTime date, DateTime t)
        => date.Ticks / TimeSpan.TicksPerSecond == t.Ticks / TimeSpan.TicksPerSecond;
}
