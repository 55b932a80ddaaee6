using System.Text.Json.Nodes;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Platform;

/// <summary>Base class for tests that use the publisher's SDK. Installs the local replacement of the SDK, which stores
/// its state in a temporary folder, and the component that gives the game access to it.</summary>
public abstract class PublisherTest : EngineTest
{
    protected string Folder { get; } = Directory.CreateTempSubdirectory("larkfield-publisher-").FullName;

    protected Halvern Publisher => SDKManager.instance!.halvernMgr!;

    protected PublisherTest()
    {
        Larkfield.Platform.DataFolder = Folder;
        StartProgram();
    }

    /// <summary>Simulates a restart of the program. Only data in files is kept.</summary>
    protected void StartProgram()
    {
        World.Reset();
        PublisherSdk.Remove();
        SDKManager.Clear();
        SDKManager.FacebookLogQueue.Clear();
        PublisherSdk.Install(Folder);
        new SceneObject("SDK").AddComponent<SDKManager>();
    }

    public override void Dispose()
    {
        base.Dispose();
        PublisherSdk.Remove();
        SDKManager.Clear();
        SDKManager.FacebookLogQueue.Clear();
        MainDataManager.instance = null;
        Directory.Delete(Folder, recursive: true);
        GC.SuppressFinalize(this);
    }

    protected void SignIn()
    {
        Publisher.Init(isThere => Assert.True(isThere));
        Assert.True(Await<HalvernS.Result>(done => Publisher.SignIn(done)).IsSuccess());
    }

    /// <summary>Returns the value passed to the callback. Checks that the callback runs exactly once, and not before a
    /// later frame.</summary>
    protected static T Await<T>(Action<Action<T?>> ask)
    {
        var answers = new List<T?>();
        ask(answers.Add);
        Assert.Empty(answers);
        Step(6);
        return Assert.Single(answers)!;
    }

    protected static void Script(string call, string? answer)
        => Answers.Script(call, answer == null ? null : JsonNode.Parse(answer)!.AsObject());

    /// <summary>Returns the logged calls to third-party services that have this name.</summary>
    protected IEnumerable<JsonNode> Told(string call)
        => File.Exists(ServiceLog.FilePath)
            ? File.ReadLines(ServiceLog.FilePath).Select(l => JsonNode.Parse(l)!)
                .Where(l => (string?)l["call"] == call) : [];
}
