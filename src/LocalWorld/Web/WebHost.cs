using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;

namespace Larkfield.LocalWorld;

/// <summary>An HTTP server on its own port. It ignores the machine's settings files and environment
/// variables.</summary>
sealed class WebHost : IDisposable
{
    // The maximum number of connections from one household, as the clients of a school open while they download. Without a
    // limit, somebody could use up all of the system's sockets, and nobody else could join the world.
    const int MostOfHousehold = 1000;

    readonly WebApplication app;
    readonly ConcurrentDictionary<string, int> open = new();   // the number of connections of each household

    public WebHost(IPAddress address, int port, long largestRequest, Action<WebApplication> routes)
    {
        var builder = WebApplication.CreateEmptyBuilder(new());
        builder.WebHost.UseKestrelCore().ConfigureKestrel(options =>
        {
            options.Listen(address, port, listener => listener.Use(next => connection => Limit(next, connection)));
            options.Limits.MaxRequestBodySize = largestRequest;
        });
        builder.Services.AddRoutingCore();
        builder.Services.AddSingleton<IHostLifetime, PartOfProgram>();
        app = builder.Build();
        routes(app);
        try
        {
            app.StartAsync().GetAwaiter().GetResult();
        }
        catch (SocketException e)
        {
            throw new IOException($"{new IPEndPoint(address, port)} can't be used: {e.Message}", e);
        }
        Port = new Uri(
            app.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.First()).Port;
    }

    public int Port { get; }

    async Task Limit(ConnectionDelegate next, ConnectionContext connection)
    {
        var household = Household.Of((connection.RemoteEndPoint as IPEndPoint)?.Address);
        try
        {
            if (open.AddOrUpdate(household, 1, (_, count) => count + 1) > MostOfHousehold)
                connection.Abort();
            else
                await next(connection);
        }
        finally
        {
            if (open.AddOrUpdate(household, 0, (_, count) => count - 1) == 0)
                open.TryRemove(new(household, 0));
        }
    }

    public void Dispose()
    {
        using var hurry = new CancellationTokenSource(TimeSpan.FromSeconds(1));
        app.StopAsync(hurry.Token).GetAwaiter().GetResult();
        ((IDisposable)app).Dispose();
    }

    // The web host would normally handle Ctrl+C and SIGTERM. This replacement leaves them to the program.
    sealed class PartOfProgram : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancellation) => Task.CompletedTask;
        public Task StopAsync(CancellationToken cancellation) => Task.CompletedTask;
    }
}
