using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Cameras;

/// <summary>Plays without drawing, which is what takes the time, but for the frames of a picture.</summary>
public abstract class PicturedPlayTest : PlayTest
{
    protected PicturedPlayTest() : base(draws: true) => Renderer.Current!.IsPaused = true;

    protected static void Picture(string name)
    {
        Renderer.Current!.IsPaused = false;
        Step(3, 0);   // figures are posed only once they have been seen
        Save(name);
        Renderer.Current.IsPaused = true;
    }
}
