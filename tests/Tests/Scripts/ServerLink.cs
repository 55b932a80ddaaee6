using System.Net;

namespace Larkfield.Tests.Scripts;

/// <summary>Starts a server for this test, and signs the game in to it.</summary>
sealed class ServerLink : IDisposable
{
    readonly TestWorld world = new() { AllowsUnansweredCalls = true };

    public ServerLink()
    {
        Cert.connectCert = File.ReadAllBytes(world.Server.CertificateFile);
        var proxy = IPEndPoint.Parse(world.Server.ProxyAddress);
        MainDataManager.instance!.Connect(proxy.Address.ToString(), proxy.Port, null);
        Patience.StepUntil(() => Session.vsession != null);
        var isSignedIn = false;
        RC.user.cipher_login(Session.vsession!, world.CreatePlayer(), "", 1, "tester", "", "", (_, _) => isSignedIn = true);
        Patience.StepUntil(() => isSignedIn);
    }

    public LocalWorld.TestSwitches Switches => world.Server.Switches;

    public void Dispose()
    {
        Session.vsession?.Disconnect();
        Session.vsession = null;
        MainDataManager.socketManager?.StopThread();
        MainDataManager.socketManager?.Close();
        MainDataManager.socketManager = null;
        world.Dispose();
    }
}
