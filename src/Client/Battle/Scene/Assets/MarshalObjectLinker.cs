namespace Larkfield;

/// <summary>An asset that only refers to a template. The game loads the template by the name of this asset.</summary>
[LayoutData]
public class MarshalObjectLinker
{
    public SceneObject? obj;
}

[LayoutData]
[UnusedHere]
public class MarshalObjectsLinker
{
    public SceneObject[]? objs;
}

/// <summary>A numeric id that is written as a name in data files.</summary>
[LayoutData]
[UnusedHere]
public class VLGUIDProperty
{
    public string name = "";

    public int GetGUID() => (int)GlobalUniqueID.GetGUIDX(name.Trim());
}
