using System.Net;
using Microsoft.AspNetCore.Builder;

namespace Larkfield.LocalWorld;

/// The embedded default server: content and info over HTTP, the game proxy with the API behind it.
/// Runs from the constructor until `Dispose`, on threads of its own.
public sealed class LocalWorldServer : IDisposable
{
    readonly WorldOptions options;
    readonly ProxyKey key;
    readonly ApiServer api;
    readonly WebHost web;
    readonly WebHost? control;

    public LocalWorldServer(WorldOptions options)
    {
        this.options = options;
        Directory.CreateDirectory(options.DataFolder);
        Progress = new(options.DataFolder);
        key = new(options.DataFolder);
        Content = new(options.ContentFolder);
        Tables = new(Content);
        Places = new(Tables);
        Queue = new(options.QueueLength, options.QueueStep);
        api = new(this);
        Proxy = new(options.Address, options.ProxyPort, key, Switches);
        Proxy.Serve(0, api);
        web = new(options.Address, options.HttpPort, app =>
        {
            app.Use((http, next) => Interference.Apply(http, next, Switches));
            new ContentServer(Content, options.ServerInfo).Map(app);
            new InfoServer(Progress, new(Tables), Proxy.Port).Map(app);
        });
        if (options.ControlPort is { } port)
            control = new(IPAddress.Loopback, port, app => ControlServer.Map(app, this));
    }

    /// The base of all content addresses; the client needs only this one and the certificate.
    public string ContentAddress => $"http://{Host}:{web.Port}{ContentServer.Base}";
    public string InfoAddress => $"{Host}:{web.Port}";
    public string ProxyAddress => $"{Host}:{Proxy.Port}";
    public string? ControlAddress => control == null ? null : $"http://{IPAddress.Loopback}:{control.Port}";
    public string CertificateFile => key.CertificateFile;

    public TestSwitches Switches { get; } = new();
    public ProxyServer Proxy { get; }
    public ProgressStore Progress { get; }
    public ContentFolder Content { get; }
    public Tables Tables { get; }
    public Places Places { get; }
    public EntryQueue Queue { get; }

    /// To all signed-in clients of one player, or to every client when `userSeq` is 0.
    public void Push(Push push, long userSeq = 0) => api.Push(push, userSeq);

    internal void SignIn(SocketSession session, long userSeq) => api.SignIn(session, userSeq);

    public void Dispose()
    {
        control?.Dispose();
        web.Dispose();
        Proxy.Dispose();
        key.Dispose();
        Progress.Dispose();
    }

    IPAddress Host => options.Address.Equals(IPAddress.Any) ? IPAddress.Loopback : options.Address;
}
