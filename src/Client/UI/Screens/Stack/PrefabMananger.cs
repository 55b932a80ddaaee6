using System.Numerics;

namespace Larkfield;

/// <summary>Makes the slots of lists. A key is a slot template's name; "slot/" before it says the same.</summary>
public static class PrefabMananger
{
    static readonly Dictionary<string, SceneObject> p_dic = [];

    static string NameOf(string key) => key.StartsWith("slot/", StringComparison.Ordinal) ? key[5..] : key;

    /// <summary>Creates a slot below a parent, at the template's local position.</summary>
    public static SceneObject? SlotInstantiateToParent(string key, Transform parent, bool startState = true)
        => Named(NameOf(key),
            name => VLAssetManager.InstantiateXToParent<SceneObject>(VLAssetManager.SLOT, name, parent, startState));

    public static SceneObject? SlotInstantiateToParentLocalZero(string key, Transform parent)
        => Named(NameOf(key),
            name => VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.SLOT, name, parent, true));

    public static SceneObject? SlotInstantiateToParentLocalPos(string key, Transform parent, Vector3 localPosition,
        bool startState)
        => Named(NameOf(key),
            name => VLAssetManager.InstantiateLLToParentLocalPos<SceneObject>(VLAssetManager.SLOT, name, parent,
                localPosition, startState));

    static SceneObject? Named(string name, Func<string, SceneObject?> make)
    {
        var made = make(name);
        if (made.Alive())
            made.Name = name;
        return made;
    }

    /// <summary>Copies a template that is being tried out: the first copy stays in the scene, and the caller gets a
    /// copy of that.</summary>
    public static SceneObject? CreatePrefabTest(string key)
    {
        key = NameOf(key);
        if (!p_dic.TryGetValue(key, out var first) || !first.Alive())
        {
            first = Named(key, name => VLAssetManager.Instantiate(VLAssetManager.SLOT, name, true));
            if (!first.Alive())
                return null;
            p_dic[key] = first;
        }
        return Named(key, _ => first.Instantiate());
    }

    // Does nothing. Lists say how many slots they will need, but bundles keep their templates, so there is nothing to
    // prepare.
    public static void InitPrefab(string key, int default_size) { }
    public static void Clear(bool isAll) { }
    public static void setPrefabProvider() { }
}
