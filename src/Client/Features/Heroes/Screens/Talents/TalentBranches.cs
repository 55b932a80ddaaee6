using System.Numerics;

namespace Larkfield;

/// <summary>Spreads the tiers of the talent tree like branches and draws the lines between them: faint lines along
/// each row of talents, and gold lines between the chosen ones.</summary>
public class TalentBranches : Component
{
    // For how many frames the lines are redrawn after a change, because the list positions new slots with a delay.
    const int Settling = 4;

    /// <summary>The hero's emblem, where the lines of the talent tree start, and the parent object of these
    /// lines.</summary>
    public SceneObject? start, holder;

    /// <summary>The distance between the talents of the first tier, and how much it grows with each further
    /// tier.</summary>
    public float spread = 100, growth = 8;

    Threads? threads;
    int seen, framesLeft;

    protected override void OnEnabled() => framesLeft = Settling;

    protected override void OnLateUpdate()
    {
        if (GetComponentAbove<HeroTalentController2>() is not { } tree || !start.Alive() || !holder.Alive())
            return;
        if (seen != tree.Revision)
            (seen, framesLeft) = (tree.Revision, Settling);
        if (framesLeft == 0 || !tree.TalentCondiGrid.Alive())
            return;
        framesLeft--;
        Draw(tree.TalentCondiGrid.getDrawedDataMapperList(), start, holder.Transform);
    }

    void Draw(List<DataMapper> tiers, SceneObject start, Transform holder)
    {
        threads ??= new(holder.Object);
        threads.Begin();
        var root = holder.ToLocal(start.Transform.Position);
        var (before, taken) = (new[] { root, root, root }, new List<Vector3> { root });
        var isUnbroken = true;
        foreach (var (depth, tier) in tiers.Index())
        {
            var slots = tier.Object.GetComponentsBelow<HeroTalentSlotController>();
            for (var row = 0; row < slots.Count && row < before.Length; row++)
            {
                var place = slots[row].Transform;
                place.LocalPosition = new(0, (1 - row) * (spread + growth * depth), 0);
                var at = holder.ToLocal(place.Position);
                threads.Draw(before[row], at, "ThreadOff");
                before[row] = at;
            }
            var chosen = slots.FindIndex(slot => slot.Bound<rk.UnitTalent>() is { LEVEL: > 0 });
            isUnbroken &= chosen >= 0;
            if (isUnbroken)
                taken.Add(before[chosen]);
        }
        for (var i = 1; i < taken.Count; i++)
            threads.Draw(taken[i - 1], taken[i], "ThreadOn");
        threads.End();
    }
}
