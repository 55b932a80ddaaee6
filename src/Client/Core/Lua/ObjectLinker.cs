namespace Larkfield;

/// <summary>A scene object that a layout makes available to its script under a name.</summary>
[LayoutData]
public class ObjectLinker
{
    public string ObjectName = "";
    public SceneObject? Object;

    /// <summary>Whether `Object` is visible when its screen opens.</summary>
    public bool Enable;
}

/// <summary>The scene objects that a layout makes available to its script by name, as in
/// `ObjectLinker:GetGameObject("Title")`.</summary>
public class ObjectLinkerManager
{
    public readonly Dictionary<string, SceneObject?> obj_dic = [];

    public ObjectLinkerManager(ObjectLinker[] list)
    {
        foreach (var linker in list)
            obj_dic[linker.ObjectName] = linker.Object;
    }

    /// <summary>Returns the object that is linked under the name `obj_nm`, even if it was destroyed, so that the script
    /// can check whether it is alive. Returns a new empty object for an unknown name, so that the script doesn't
    /// fail.</summary>
    public SceneObject GetGameObject(string obj_nm)
    {
        if (obj_dic.GetValueOrDefault(obj_nm) is { } linked)
            return linked;
        Log.Error("No Linked GameObject");
        return new SceneObject(obj_nm);
    }
}

/// <summary>Stores a reference from one object of a layout to another.</summary>
[UnusedHere]
public class VLObjLinker : Component
{
    public SceneObject? go;
}
