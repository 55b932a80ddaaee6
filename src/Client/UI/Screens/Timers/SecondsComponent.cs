namespace Larkfield;

/// <summary>Base class of components that do something once per second of game time. The first time is one second after
/// the component's first frame.</summary>
public abstract class SecondsComponent : Component
{
    float sinceLast;

    protected override void OnUpdate()
    {
        sinceLast += Clock.GameDelta;
        if (sinceLast <= 1)
            return;
        sinceLast = 0;
        OnSecond();
    }

    protected abstract void OnSecond();
}
