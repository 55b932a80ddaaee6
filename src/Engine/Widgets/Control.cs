namespace Larkfield.Engine;

/// <summary>Something that answers touches. Its object gets a collider when the layout gave it none.</summary>
public abstract class Control : Component
{
    protected override void OnCreated() => Object.GetOrAddComponent<BoxCollider>();
}
