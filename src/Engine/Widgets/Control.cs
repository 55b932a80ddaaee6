namespace Larkfield.Engine;

/// <summary>A component that reacts to touches. Its object gets a collider if the layout gave it none.</summary>
public abstract class Control : Component
{
    protected override void OnCreated() => Object.GetOrAddComponent<BoxCollider>();
}
