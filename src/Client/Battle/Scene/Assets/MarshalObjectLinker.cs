namespace Larkfield;

/// <summary>A bundle entry that links an asset key to its template. The content builder creates one for each layout in
/// the folder "res".</summary>
[LayoutData]
public class MarshalObjectLinker
{
    public SceneObject? obj;
}

[LayoutData]
public class MarshalObjectsLinker
{
    public SceneObject[]? objs;
}

/// <summary>Stores a name that stands for a numeric id, so that people can write names in data files.</summary>
[LayoutData]
public class VLGUIDProperty
{
    public string name = "";

    public int GetGUID() => (int)GlobalUniqueID.GetGUIDX(name.Trim());
}
