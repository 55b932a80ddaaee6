using System.Net;
using System.Net.Sockets;
using System.Text.Json;

namespace Larkfield.LocalWorld;

/// A local world as a program of its own.
public static class WorldProgram
{
    /// Prints the addresses as one line of JSON, then serves until its input closes or it is killed.
    public static int Run(string[] args)
    {
        try
        {
            Serve(args);
            return 0;
        }
        catch (Exception e) when (e is FormatException or IOException or UnauthorizedAccessException or SocketException)
        {
            Console.Error.WriteLine($"The local world can't start: {e.Message}");
            return 1;
        }
    }

    static void Serve(string[] args)
    {
        string? Option(string name) => Array.IndexOf(args, name) is >= 0 and var i && i + 1 < args.Length ? args[i + 1] : null;
        int? Port(string name) => Option(name) is { } text ? int.Parse(text) : null;

        using var world = new LocalWorldServer(new()
        {
            DataFolder = Option("--data") ?? Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "Larkfield", "world"),
            ContentFolder = Option("--content") ?? Path.Combine(AppContext.BaseDirectory, "content"),
            Address = IPAddress.Parse(Option("--address") ?? "127.0.0.1"),
            HttpPort = Port("--http-port") ?? 0,
            ProxyPort = Port("--proxy-port") ?? 0,
            ControlPort = Port("--control-port"),
        });
        Console.WriteLine(JsonSerializer.Serialize(new
        {
            content = world.ContentAddress,
            certificate = Path.GetFullPath(world.CertificateFile),
            info = world.InfoAddress,
            proxy = world.ProxyAddress,
            control = world.ControlAddress,
        }));
        while (Console.ReadLine() != null)
        {
        }
    }
}
