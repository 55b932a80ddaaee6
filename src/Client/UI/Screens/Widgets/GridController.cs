namespace Larkfield;

[UnusedHere]
public class GridController : Component
{
    public float Strength;

    /// <summary>Scrolls the list smoothly back to its start.</summary>
    public void ResetPosition()
    {
        if (GetComponent<SpringPanel>().Alive())
            SpringPanel.Begin(Object, default, 8);
    }
}
