namespace Larkfield;

/// Hands a figure to the player: he walks by clicks and keys, his steps are heard, and the field's camera follows.
/// The field needs a `NavGround`, and a camera on an object named "Main Camera".
public static class Wandering
{
    const string Marker = "ClickMarker";

    public static Walker Begin(SceneObject figure)
    {
        var walker = figure.GetOrAddComponent<Walker>();
        var body = figure.GetComponentBelow<Animator>();
        (body.Alive() ? body.Object : figure).GetOrAddComponent<Footsteps>();
        if (World.Find("Main Camera") is not { } main)
        {
            Log.Warning("There is no Main Camera to follow the hero");
            return walker;
        }
        var view = main.GetOrAddComponent<FollowCamera>();
        view.target = figure.Transform;
        view.Place(main.Transform.Euler.Y);   // he may look at the player first
        main.GetOrAddComponent<AudioListener>();
        var input = figure.GetOrAddComponent<WalkInput>();
        (input.walker, input.view) = (walker, view);
        if (!input.marker.Alive())
            input.marker = VLAssetManager.Instantiate<ClickMarker>(VLAssetManager.PREFAB, Marker, true);
        if (input.marker.Alive())
            input.marker.walker = walker;
        return walker;
    }
}
