using System.Net;

namespace Larkfield.Tests.Scripts;

/// A world of the test's own, and the hub's session with it.
sealed class ServerLink : IDisposable
{
    readonly TestWorld world = new();

    public ServerLink()
    {
        Cert.connectCert = File.ReadAllBytes(world.Server.CertificateFile);
        var proxy = IPEndPoint.Parse(world.Server.ProxyAddress);
        MainDataManager.instance!.Connect(proxy.Address.ToString(), proxy.Port, null);
        StepUntil(() => Session.vsession != null);
    }

    public LocalWorld.TestSwitches Switches => world.Server.Switches;

    public static void StepUntil(Func<bool> isSo)
    {
        for (var i = 0; i < 5000 && !isSo(); i++, Thread.Sleep(1))
            Frame.Step();
        Assert.True(isSo());
    }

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
