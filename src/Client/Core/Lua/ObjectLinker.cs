namespace Larkfield;

/// <summary>A scene object that a layout makes available to its script under a name.</summary>
[LayoutData]
public class ObjectLinker
{
    public string ObjectName = "";
    public SceneObject? Object;

    /// <summary>Whether the linked object is visible when its screen opens.</summary>
    public bool Enable;
}

/// <summary>The linked objects of a layout. Scripts access them with `ObjectLinker:GetGameObject("Title")`.</summary>
public class ObjectLinkerManager
{
    public readonly Dictionary<string, SceneObject?> obj_dic = [];

    public ObjectLinkerManager(ObjectLinker[] list)
    {
        foreach (var linker in list)
            obj_dic[linker.ObjectName] = linker.Object;
    }

    /// <summary>Returns the linked object, even if it was destroyed, so that the script can check whether it is alive.
    /// Returns a new empty object for an unknown name, so that the script doesn't fail.</summary>
    public SceneObject GetGameObject(string obj_nm)
    {
        if (obj_dic.GetValueOrDefault(obj_nm) is { } linked)
            return linked;
        Log.Error("No Linked GameObject");
        return new SceneObject(obj_nm);
    }
}

/// <summary>Lets a layout store a reference to another object, for code that needs it.</summary>
public class VLObjLinker : Component
{
    public SceneObject? go;
}
