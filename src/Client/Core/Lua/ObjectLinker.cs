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

    /// <summary>Returns the linked object, also a destroyed one, so that the script can ask whether it is alive. For an
    /// unknown name, returns a new empty object, so that the script goes on.</summary>
    public SceneObject GetGameObject(string obj_nm)
    {
        if (obj_dic.GetValueOrDefault(obj_nm) is { } linked)
            return linked;
        Log.Error("No Linked GameObject");
        return new SceneObject(obj_nm);
    }
}

/// <summary>Holds a reference to an object.</summary>
public class VLObjLinker : Component
{
    public SceneObject? go;
}
