using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Cameras;

/// <summary>Base class for play tests with a window, which save screenshots.</summary>
public abstract class PicturedPlayTest() : PlayTest(draws: true)
{
    protected static void Picture(string name) => Save(name);
}
