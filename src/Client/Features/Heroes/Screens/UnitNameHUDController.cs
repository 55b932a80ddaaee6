namespace Larkfield;

/// <summary>Shows a unit's title over its name, or its guild if it has no title. Kept for layouts; this game's own show
/// both.</summary>
[UnusedHere]
public class UnitNameHUDController : Component
{
    public TextMesh? title;
    public SceneObject? guild;

    /// <summary>The names of scenes in which no titles are shown.</summary>
    public string[]? offTitleScene;

    protected override void OnStarted()
    {
        if (offTitleScene?.Contains(World.ActiveScene.Name) == true)
            title.OrNull()?.Object.SetActive(false);
        else if (title.Alive() && guild.Alive())
        {
            title.Object.SetActive(title.text != "");
            guild.SetActive(title.text == "");
        }
    }
}
