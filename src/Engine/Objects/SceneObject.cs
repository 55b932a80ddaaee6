namespace Larkfield.Engine;

/// <summary>A node in the tree of a scene, with ordered children and components. `SetActive`, `AddComponent`, `Destroy`
/// and the copying methods run the affected hooks before they return. Hooks may call these methods
/// themselves.</summary>
public sealed partial class SceneObject : EngineObject
{
    readonly List<SceneObject> children = [];
    readonly List<Component> components = [];
    bool activeSelf = true;

    /// <summary>Increases whenever any object changes its parent or its position among its siblings. Sorted lists use
    /// it to notice that they must be sorted again.</summary>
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

    /// <summary>Creates the root of a template. A template belongs to no scene, and the engine never calls `OnCreated`,
    /// `OnEnabled` and the like on its components.</summary>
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

    /// <summary>Whether this is part of a template. Such objects are never in a scene and never run hooks.</summary>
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

    /// <summary>The scene that contains this object. For objects kept across scene changes, this is the scene
    /// "DontDestroy"; for templates, null.</summary>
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

    /// <summary>Sets the active flag without running hooks. For trees that are still being built.</summary>
    internal void SetActiveSilently(bool active) => activeSelf = active;

    /// <summary>Makes this the last child of another object. Null moves it to the top level of its scene.</summary>
    public void SetParent(SceneObject? parent, bool keepWorldTransform = false)
    {
        MainThread.Check();
        // An object that is being destroyed can't change its parent.
        if (ReferenceEquals(Parent, parent.OrNull()) || IsDestroyed || dying)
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

    /// <summary>Removes this object from its parent's children or its scene. `Parent` stays set, because hooks may
    /// still read it while the object is destroyed.</summary>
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

    /// <summary>Adds a component without running its hooks. For trees that are still being built.</summary>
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

    /// <summary>The names of all ancestors and this object, such as "UI Root/Window/Ok".</summary>
    public string Path => ReferenceEquals(Parent, null) ? Name : Parent.Path + "/" + Name;
}
