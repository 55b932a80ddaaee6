namespace Larkfield;

public class GridController : Component
{
    public float Strength;

    /// Lets the view glide back to its beginning.
    public void ResetPosition()
    {
        if (GetComponent<SpringPanel>().Alive())
            SpringPanel.Begin(Object, default, 8);
    }
}
