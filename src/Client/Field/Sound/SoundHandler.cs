using System.Collections;

namespace Larkfield;

/// <summary>A sound set with a reference count. Its sounds can be played once it has loaded, until the last reference
/// is released.</summary>
public sealed class SoundHandler
{
    static Transform? root;

    public readonly string id;
    public int refCount { get; private set; }
    public SceneObject? go { get; private set; }

    public SoundHandler(string id)
    {
        this.id = id;
        AddRef();
    }

    /// <summary>Sets the parent object for all sound sets.</summary>
    public static void SetRoot(Transform r) => root = r;

    public void AddRef()
    {
        if (refCount++ == 0)
            UnitAsyncLoader.AddJob2(Load());
    }

    IEnumerator Load()
    {
        var request = VLAssetManager.LoadAsync<MarshalObjectLinker>(VLAssetManager.SOUNDSET, id);
        while (!request.isDone)
            yield return null;
        if (refCount > 0 && request.asset is { obj: SceneObject template } && !go.Alive())
            go = template.Instantiate(root.OrNull()?.Object);
    }

    public void Release()
    {
        if (--refCount > 0)
            return;
        refCount = 0;
        go.Destroy();
        go = null;
        if (BattleSoundManager.handlers.GetValueOrDefault(id) == this)
            BattleSoundManager.handlers.Remove(id);
    }
}
