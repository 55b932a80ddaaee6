namespace Larkfield;

/// <summary>An object that a layout gives to its script, by name.</summary>
[LayoutData]
public class ObjectLinker
{
    public string ObjectName = "";
    public SceneObject? Object;

    /// <summary>Whether the object is active once the screen is made.</summary>
    public bool Enable;
}

/// <summary>The linked objects, as scripts find them: `ObjectLinker:GetGameObject("Title")`.</summary>
public class ObjectLinkerManager
{
    public readonly Dictionary<string, SceneObject?> obj_dic = [];

    public ObjectLinkerManager(ObjectLinker[] list)
    {
        foreach (var linker in list)
            obj_dic[linker.ObjectName] = linker.Object;
    }

    /// <summary>For a name that isn't linked, a new empty object that the script can go on with. One that was destroyed
    /// is given as it is, so that the script can ask whether it lives.</summary>
    public SceneObject GetGameObject(string obj_nm)
    {
        if (obj_dic.GetValueOrDefault(obj_nm) is { } linked)
            return linked;
        Log.Error("No Linked GameObject");
        return new SceneObject(obj_nm);
    }
}

/// <summary>Holds an object for whoever asks.</summary>
public class VLObjLinker : Component
{
    public SceneObject? go;
}
