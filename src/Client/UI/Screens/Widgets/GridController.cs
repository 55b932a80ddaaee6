namespace Larkfield;

public class GridController : Component
{
    public float Strength;

    /// <summary>Scrolls smoothly back to the start.</summary>
    public void ResetPosition()
    {
        if (GetComponent<SpringPanel>().Alive())
            SpringPanel.Begin(Object, default, 8);
    }
}
