namespace Larkfield;

/// What lies in a bundle under an asset key: a link to the template. The content builder makes one for each layout
/// of the folder "res".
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

/// A name whose number the developers' id server knows.
[LayoutData]
public class VLGUIDProperty
{
    public string name = "";

    public int GetGUID() => (int)GlobalUniqueID.GetGUIDX(name.Trim());
}
