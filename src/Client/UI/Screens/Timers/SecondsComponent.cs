namespace Larkfield;

/// <summary>Does something once a second of the game, the first time a second after its first frame.</summary>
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
