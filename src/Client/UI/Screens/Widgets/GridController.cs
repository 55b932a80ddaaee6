namespace Larkfield;

public class GridController : Component
{
    public float Strength;

    /// <summary>Lets the view glide back to its beginning.</summary>
    public void ResetPosition()
    {
        if (GetComponent<SpringPanel>().Alive())
            SpringPanel.Begin(Object, default, 8);
    }
}
