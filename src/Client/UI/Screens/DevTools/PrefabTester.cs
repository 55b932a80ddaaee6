using System.Diagnostics;

namespace Larkfield;

/// <summary>For developers: measures how long it takes to create the slots of a full inventory.</summary>
[UnusedHere]
public sealed class PrefabTester : Component
{
    const string Slot = "InvenItemSlot";
    const int SlotCount = 600;

    /// <summary>Whether to create each slot from the template, instead of copying the first slot.</summary>
    public bool p = true;

    /// <summary>The parent object of the slots.</summary>
    public SceneObject? t;

    /// <summary>The labels that show how long it took to create all slots: `cl` by copying the first slot, `pl` by
    /// creating each one from the template.</summary>
    public Label? cl, pl;

    protected override void OnStarted()
    {
        if (p)
            start2();
        else
            start3();
    }

    public void start1()
        => Measure("Clone Prefab ", null, SlotCount / 2,
            () => PrefabMananger.CreatePrefabTest(Slot).OrNull()?.SetParent(Object));

    public void start2() => Measure("Prefab ", pl, SlotCount, () => PrefabMananger.SlotInstantiateToParent(Slot, t!.Transform));

    public void start3()
    {
        SceneObject? first = null;
        Measure("Clone ", cl, SlotCount,
            () => first = first.Alive()
                ? first.Instantiate(t) : PrefabMananger.SlotInstantiateToParent(Slot + "_C", t!.Transform));
    }

    public void clear() => t.OrNull()?.DestroyChildren();

    static void Measure(string what, Label? label, int count, Action make)
    {
        var start = Stopwatch.GetTimestamp();
        for (var i = 0; i < count; i++)
            make();
        var elapsed = Stopwatch.GetElapsedTime(start).ToString();
        Log.Error(what + elapsed);
        VLUtil.SafeSet(label, elapsed);
    }
}
