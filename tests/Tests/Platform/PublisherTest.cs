using System.Text.Json.Nodes;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Platform;

/// <summary>For tests with the publisher's SDK: its stand-in, which keeps its state in a folder of the test, and the
/// host with the facade.</summary>
public abstract class PublisherTest : EngineTest
{
    protected string Folder { get; } = Directory.CreateTempSubdirectory("larkfield-publisher-").FullName;

    protected Halvern Publisher => SDKManager.instance!.halvernMgr!;

    protected PublisherTest()
    {
        KeyValueStore.Open(null);
        Larkfield.Platform.DataFolder = Folder;
        StartProgram();
    }

    /// <summary>As after a restart: what isn't in a file is gone.</summary>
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

    /// <summary>What the callback gets. It must come, in a later frame, and once.</summary>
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

    /// <summary>What the services of others were told, by the names of the calls.</summary>
    protected IEnumerable<JsonNode> Told(string call)
        => File.Exists(ServiceLog.FilePath)
            ? File.ReadLines(ServiceLog.FilePath).Select(l => JsonNode.Parse(l)!)
                .Where(l => (string?)l["call"] == call) : [];
}
