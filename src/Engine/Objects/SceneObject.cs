namespace Larkfield.Engine;

/// <summary>An object of a scene: a node of the tree, with ordered children and ordered components. `SetActive`,
/// `AddComponent`, `Destroy` and copying run their hooks before they return; hooks may do any of these again.</summary>
public sealed partial class SceneObject : EngineObject
{
    readonly List<SceneObject> children = [];
    readonly List<Component> components = [];
    bool activeSelf = true;

    /// <summary>Increases whenever an object gets another parent or sibling index, so that sorted lists know to sort
    /// anew.</summary>
    internal static int TreeVersion;

    internal bool dying;
    internal Scene? scene;

    public SceneObject(string name = "", SceneObject? parent = null, bool active = true)
    {
        Name = name;
        activeSelf = active;
        Transform = new Transform { Object = this };
        components.Add(Transform);
        if (parent.Alive())
        {
            Parent = parent;
            parent.children.Add(this);
            IsAsset = parent.IsAsset;
            Layer = parent.Layer;
        }
        else
        {
            World.ActiveScene.Add(this);
        }
        ActiveInHierarchy = activeSelf && ParentIsActive;
    }

    /// <summary>Begins a template: a tree outside of all scenes whose components run no hook, but can be read and
    /// called.</summary>
    internal SceneObject(string name, bool asset)
    {
        Name = name;
        IsAsset = asset;
        Transform = new Transform { Object = this };
        components.Add(Transform);
    }

    public Transform Transform { get; }
    public int Layer { get; set; }
    public string Tag { get; set; } = "";
    public SceneObject? Parent { get; private set; }
    public IReadOnlyList<SceneObject> Children => children;
    public IReadOnlyList<Component> Components => components;
    internal List<SceneObject> ChildList => children;
    internal List<Component> ComponentList => components;

    /// <summary>Part of a template: never in a scene, never runs a hook.</summary>
    public bool IsAsset { get; internal set; }

    public SceneObject Root
    {
        get
        {
            var top = this;
            while (!ReferenceEquals(top.Parent, null))
                top = top.Parent;
            return top;
        }
    }

    /// <summary>The scene this belongs to; the one named "DontDestroy" for objects kept across loads; none for
    /// templates.</summary>
    public Scene? Scene => Root.scene;

    public bool ActiveSelf => activeSelf;
    public bool ActiveInHierarchy { get; internal set; }
    bool ParentIsActive => !IsAsset && (ReferenceEquals(Parent, null) || Parent.ActiveInHierarchy);

    public void SetActive(bool active)
    {
        MainThread.Check();
        if (activeSelf == active || IsDestroyed)
            return;
        activeSelf = active;
        if (!dying)
            Activation.Refresh(this, active && ParentIsActive);
    }

    /// <summary>Sets the flag without running hooks, for trees that are still being built.</summary>
    internal void SetActiveSilently(bool active) => activeSelf = active;

    /// <summary>Moves this below another object (or to the top of its scene) as its last child.</summary>
    public void SetParent(SceneObject? parent, bool keepWorldTransform = false)
    {
        MainThread.Check();
        if (ReferenceEquals(Parent, parent.OrNull()) || IsDestroyed || dying)   // an object that is being destroyed stays in its tree
            return;
        if (IsAsset && parent.Alive() && !parent.IsAsset)
            throw new InvalidOperationException($"{Name} is a template; make a copy of it");
        for (var above = parent; !ReferenceEquals(above, null); above = above.Parent)
            if (ReferenceEquals(above, this))
                throw new InvalidOperationException($"{Name} can't move below itself");
        var (position, rotation) = keepWorldTransform ? (Transform.Position, Transform.Rotation) : default;
        var scale = keepWorldTransform ? Transform.WorldScale : default;
        Detach();
        if (parent.Alive())
        {
            Parent = parent;
            parent.children.Add(this);
        }
        else
        {
            Parent = null;
            World.ActiveScene.Add(this);
        }
        TreeVersion++;
        Transform.MarkMoved();
        if (keepWorldTransform)
        {
            Transform.Position = position;
            Transform.Rotation = rotation;
            var outer = ReferenceEquals(Parent, null) ? System.Numerics.Vector3.One : Parent.Transform.WorldScale;
            Transform.LocalScale = new(Ratio(scale.X, outer.X), Ratio(scale.Y, outer.Y), Ratio(scale.Z, outer.Z));
        }
        Activation.Refresh(this, activeSelf && ParentIsActive);

        static float Ratio(float whole, float part) => part == 0 ? whole : whole / part;
    }

    public int SiblingIndex
    {
        get => (ReferenceEquals(Parent, null) ? scene?.roots ?? [this] : Parent.children).IndexOf(this);
        set
        {
            var siblings = ReferenceEquals(Parent, null) ? scene?.roots : Parent.children;
            if (siblings == null || !siblings.Remove(this))
                return;
            siblings.Insert(Math.Clamp(value, 0, siblings.Count), this);
            TreeVersion++;
        }
    }

    /// <summary>Removes it from its parent's or scene's list. `Parent` stays set, for the hooks of a dying
    /// object.</summary>
    internal void Detach()
    {
        if (!ReferenceEquals(Parent, null))
            Parent.children.Remove(this);
        else
            scene?.roots.Remove(this);
        scene = null;
    }

    internal void ForgetParent() => Parent = null;

    internal void AdoptInto(SceneObject parent)
    {
        Parent = parent;
        parent.children.Add(this);
    }

    public T AddComponent<T>() where T : Component, new() => (T)AddComponent(new T());
    public Component AddComponent(Type type) => AddComponent((Component)Activator.CreateInstance(type)!);

    internal Component AddComponent(Component component)
    {
        MainThread.Check();
        component.Object = this;
        components.Add(component);
        Activation.Refresh(component);
        return component;
    }

    /// <summary>Puts a component in place without running its hooks: for trees that are still being built.</summary>
    internal void PlaceComponent(Component component)
    {
        component.Object = this;
        components.Add(component);
    }

    public T GetOrAddComponent<T>() where T : Component, new()
    {
        var found = GetComponent<T>();
        return found.Alive() ? found : AddComponent<T>();
    }

    public override string ToString() => Path;

    /// <summary>Names from the top down: "UI Root/Window/Ok".</summary>
    public string Path => ReferenceEquals(Parent, null) ? Name : Parent.Path + "/" + Name;
}
