using System.Numerics;

namespace Larkfield;

/// <summary>Draws the lines between the nodes of talent trees and constellations, as stretched and rotated sprites. The
/// sprites are reused.</summary>
public sealed class Threads(SceneObject holder)
{
    readonly List<Sprite> lines = [];
    int used;

    /// <summary>Begins a redraw. Lines that aren't drawn again before `End` are hidden.</summary>
    public void Begin() => used = 0;

    /// <summary>Draws a line between two points, given relative to the object that holds the lines.</summary>
    public void Draw(Vector3 from, Vector3 to, string sprite)
    {
        if (used == lines.Count)
        {
            var thread = new SceneObject("Thread");
            thread.SetParent(holder);
            thread.Layer = holder.Layer;
            lines.Add(thread.AddComponent<Sprite>());
        }
        var line = lines[used++];
        var way = to - from;
        SpriteUtil.SetSprite(line, sprite, "");
        line.width = (int)way.Length();
        line.Transform.LocalPosition = (from + to) / 2;
        line.Transform.LocalRotation = Angles.ToRotation(new(0, 0, MathF.Atan2(way.Y, way.X) * 180 / MathF.PI));
        line.Object.SetActive(true);
    }

    public void End()
    {
        for (var i = used; i < lines.Count; i++)
            lines[i].Object.SetActive(false);
    }
}
