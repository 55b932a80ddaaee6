namespace Larkfield.Engine;

/// <summary>Base class of components that react to touches. Adds a collider to the object if the layout doesn't define
/// one.</summary>
public abstract class Control : Component
{
    protected override void OnCreated() => Object.GetOrAddComponent<BoxCollider>();
}
