namespace Larkfield;

/// <summary>The asset that a bundle has for an asset key: a link to the template. The content builder makes one for
/// each layout of the folder "res".</summary>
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

/// <summary>A name whose number the developers' id server knows.</summary>
[LayoutData]
public class VLGUIDProperty
{
    public string name = "";

    public int GetGUID() => (int)GlobalUniqueID.GetGUIDX(name.Trim());
}
