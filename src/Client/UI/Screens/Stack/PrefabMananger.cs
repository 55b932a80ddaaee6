using System.Numerics;

namespace Larkfield;

/// <summary>Creates the slots of lists. `key` is the name of a slot template; the prefix "slot/" is optional.</summary>
public static class PrefabMananger
{
    static readonly Dictionary<string, SceneObject> p_dic = [];

    static string NameOf(string key) => key.StartsWith("slot/", StringComparison.Ordinal) ? key[5..] : key;

    /// <summary>Creates a list's slot from the template named `key`, as a child of `parent`. Keeps the template's local
    /// position.</summary>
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

    /// <summary>Creates an object from a template. All later ones are copies of the first, so a developer can edit the
    /// first in the running game.</summary>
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

    // Does nothing. Lists announce how many slots they will need, but the asset bundles already keep the templates in
    // memory.
    public static void InitPrefab(string key, int default_size) { }
    public static void Clear(bool isAll) { }
    public static void setPrefabProvider() { }
}
