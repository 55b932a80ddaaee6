namespace Larkfield;

/// <summary>Creates instances of one template and takes them back when they are no longer needed.</summary>
public interface IBattlePrefabMgr
{
    bool isUILayer { get; }
    string GetPivotAt(string defaultPivotAt);

    /// <summary>Requests an instance. The callback runs before this method returns, or never if the template was
    /// destroyed. The caller must set the instance's parent and position.</summary>
    void GetInstantiated(Action<SceneObject> callback);
    void ReleaseInstantiated(SceneObject? go);
}

public class BaseBattlePrefabMgr(SceneObject prefab)
{
    public readonly SceneObject prefab = prefab;

    public virtual bool isUILayer => prefab.Alive() && MotiveConst.isUILayer(prefab.Layer);

    public virtual string GetPivotAt(string defaultPivotAt)
        => prefab.Alive() ? PivotAt.GetPivot(prefab, defaultPivotAt) : defaultPivotAt;

    /// <summary>Hides a projectile with a trail and destroys it later, so that the trail can fade out. Returns false
    /// for all other objects.</summary>
    protected static bool ReleaseLater(SceneObject go)
    {
        if (go.GetComponentBelow<DelayedBullet>(includeInactive: true) is not { } bullet)
            return false;
        if (bullet.GetComponent<ModelRenderer>() is { } renderer)
            renderer.Enabled = false;
        go.SetParent(null, keepWorldTransform: true);
        go.DestroyAfter(bullet.delay);
        return true;
    }
}

/// <summary>Creates a new instance for each request, and destroys it on release.</summary>
public class NormalBattlePrefabMgr(SceneObject prefab, bool isMine) : BaseBattlePrefabMgr(prefab), IBattlePrefabMgr
{
    public readonly bool isMine = isMine;

    public virtual void GetInstantiated(Action<SceneObject> callback)
    {
        if (!prefab.Alive())
            return;
        var parent = isUILayer ? HudRoot(prefab.Layer) : null;
        VLHalfTexture.isMine = isMine;
        callback(prefab.Instantiate(parent));
    }

    static SceneObject? HudRoot(int layer)
    {
        MGOBaseX.CreateHUDRoot(layer);
        return ZManagedGameObjectBase.hudRoot;
    }

    public virtual void ReleaseInstantiated(SceneObject? go)
    {
        if (go.Alive() && !ReleaseLater(go))
            go.Destroy();
    }
}

/// <summary>Keeps released instances under one inactive root object and reuses them. All managers of the same template
/// share one pool.</summary>
public class PooledBattlePrefabMgr(SceneObject prefab, bool isMine) : BaseBattlePrefabMgr(prefab), IBattlePrefabMgr
{
    static readonly Dictionary<SceneObject, Queue<SceneObject>> pooled = [];
    static SceneObject? root;

    public readonly bool isMine = isMine;

    public virtual void GetInstantiated(Action<SceneObject> callback)
    {
        if (!prefab.Alive())
            return;
        VLHalfTexture.isMine = isMine;
        callback(TakeIdle().OrNull() ?? prefab.Instantiate());
    }

    SceneObject? TakeIdle()
    {
        if (!pooled.TryGetValue(prefab, out var queue))
            return null;
        while (queue.TryDequeue(out var idle))
            if (idle.Alive())
            {
                // Activate the copy. It stays invisible until the caller moves it, because its parent is inactive.
                idle.SetActive(true);
                return idle;
            }
        return null;
    }

    public virtual void ReleaseInstantiated(SceneObject? go)
    {
        if (!go.Alive())
            return;
        if (MotiveConst.isUILayer(go.Layer) || go.Layer == MotiveConst.LAYER_UI_UNIT)
            go.Destroy();
        else if (!ReleaseLater(go))
            Keep(go);
    }

    void Keep(SceneObject go)
    {
        if (!root.Alive())
        {
            root = new("POOLING", active: false);
            pooled.Clear();   // The pool's root has been destroyed, and the pooled instances with it.
        }
        go.SetActive(false);
        go.SetParent(root);
        if (!pooled.TryGetValue(prefab, out var queue))
            pooled[prefab] = queue = new();
        queue.Enqueue(go);
    }

    public static void ReleasePool()
    {
        pooled.Clear();
        root.Destroy();
        root = null;
    }
}
