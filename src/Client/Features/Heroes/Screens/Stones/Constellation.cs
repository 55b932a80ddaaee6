using System.Numerics;

namespace Larkfield;

/// <summary>Arranges the slots of a list like the stars of a constellation, and connects them with lines. Belongs on
/// the object with the list's `UIGrid`.</summary>
public class Constellation : Component
{
    /// <summary>The stars' positions, as alternating x and y values.</summary>
    public float[] places = [];

    /// <summary>The lines between the stars of the constellation. "0-1 1-2" connects the first star with the second,
    /// and the second with the third.</summary>
    public string lines = "";

    /// <summary>The parent object of the lines that connect the constellation's stars.</summary>
    public SceneObject? holder;
    Threads? threads;

    protected override void OnCreated()
    {
        if (Object.GetComponent<UIGrid>() is { } grid)
            grid.onReposition += Arrange;
    }

    Vector3 Place(int star) => new(places[star * 2], places[star * 2 + 1], 0);

    void Arrange()
    {
        var stars = Object.GetComponent<GridMapper>().OrNull()?.getDrawedDataMapperList() ?? [];
        for (var i = 0; i < Math.Min(stars.Count, places.Length / 2); i++)
            stars[i].Transform.LocalPosition = Place(i);
        if (!holder.Alive())
            return;
        threads ??= new(holder);
        threads.Begin();
        foreach (var line in lines.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            if (line.Split('-') is [var a, var b])
                threads.Draw(Place(int.Parse(a)), Place(int.Parse(b)), "ThreadStar");
        threads.End();
    }
}
