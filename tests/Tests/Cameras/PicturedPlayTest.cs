using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Cameras;

/// <summary>Plays with a window and saves pictures.</summary>
public abstract class PicturedPlayTest() : PlayTest(draws: true)
{
    protected static void Picture(string name) => Save(name);
}
