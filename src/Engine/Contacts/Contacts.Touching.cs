using System.Runtime.InteropServices;

namespace Larkfield.Engine;

/// <summary>Finds all contacts with triggers once per frame, and notifies the components of both objects.</summary>
public static partial class Contacts
{
    struct Pair
    {
        public int Appearances, SeenIn;
        public bool IsReported;
    }

    static readonly Dictionary<(Collider, Collider), Pair> touching = [];
    static readonly List<(Collider Trigger, Collider Other)> entered = [], left = [];
    static readonly List<(ContactShape Shape, Collider Collider)> solids = [];
    static int step;

    static void FindTouching()
    {
        step++;
        solids.Clear();
        foreach (var collider in colliders)
            if (collider.HasVolume)
                solids.Add((collider.Shape, collider));
        var all = CollectionsMarshal.AsSpan(solids);
        for (var i = 0; i < all.Length; i++)
        {
            if (!all[i].Collider.isTrigger)
                continue;
            for (var j = 0; j < all.Length; j++)
                if (all[i].Shape.IsNear(all[j].Shape) && i != j && (i < j || !all[j].Collider.isTrigger)
                    && all[i].Shape.Touches(all[j].Shape))
                    MarkTouching(all[i].Collider, all[j].Collider);
        }
        foreach (var (pair, state) in touching)
            if (state.SeenIn != step)
            {
                touching.Remove(pair);
                if (state.IsReported)
                    left.Add(pair);
            }
    }

    static void MarkTouching(Collider trigger, Collider other)
    {
        ref var pair = ref CollectionsMarshal.GetValueRefOrAddDefault(touching, (trigger, other), out var isKnown);
        var appearances = trigger.Appearance + other.Appearance;
        if (!isKnown || pair.Appearances != appearances)
        {
            if (pair.IsReported)
                // One of the colliders was disabled in the meantime, so this is a new contact. Report the end of the
                // old one first.
                left.Add((trigger, other));
            pair.IsReported = HasBody(trigger) || HasBody(other);
            if (pair.IsReported)
                entered.Add((trigger, other));
        }
        (pair.Appearances, pair.SeenIn) = (appearances, step);
    }

    static bool HasBody(Collider collider) => collider.GetComponentAbove<Body>().Alive();

    // Called after all contacts have been found, because listeners may enable, create or destroy any object.
    static void TellAll()
    {
        foreach (var (trigger, other) in left)
        {
            Tell(trigger, other, isEnd: true);
            Tell(other, trigger, isEnd: true);
        }
        foreach (var (trigger, other) in entered)
        {
            Tell(trigger, other, isEnd: false);
            Tell(other, trigger, isEnd: false);
        }
        left.Clear();
        entered.Clear();
    }

    static void Tell(Collider listener, Collider other, bool isEnd)
    {
        if (!listener.Alive() || !listener.Object.ActiveInHierarchy)
            return;
        var components = listener.Object.ComponentList;
        for (var i = 0; i < components.Count && other.Alive() && listener.Alive(); i++)
            if (components[i] is IContactListener hears)
                try
                {
                    if (isEnd)
                        hears.OnContactEnd(other);
                    else
                        hears.OnContact(other);
                }
                catch (Exception e)
                {
                    Log.Exception(e);
                }
    }
}
