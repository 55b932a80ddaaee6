using System.Globalization;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Text.Json;

namespace Larkfield.LocalWorld;

/// <summary>Runs a local world as a separate program, without a client.</summary>
public static class WorldProgram
{
    const string Help = """
        ./play --world-only [options]
          --data FOLDER            where the players and the world's key are kept, or the game's own data folder
          --content FOLDER         the built content; ./play knows where it is
          --address IP             127.0.0.1 unless given; 0.0.0.0 lets in everybody who can reach this machine,
                                   :: also by IPv6
          --http-port PORT         what players give to --server, 8470 unless given; 0 takes any free one
          --proxy-port PORT        the game's socket, 8471 unless given
          --control-port PORT      opens the switches for tests, to programs of this machine
          --cheats                 lets every player use the developers' calls
          --no-prologue            new players begin in the town
          --alone                  without the lantern dolls, whom the world plays itself
                                   (the story's second chapter asks for a friend and a party: it then waits for people)
          --until-input-ends       ends with the program that has started it, too
        It prints its addresses as a line of JSON and serves until Ctrl+C or kill. Each end leaves a copy of the players'
        progress, so restart it now and then. On a server, this goes on after you log out, and keeps the messages:
          nohup ./play --world-only [options] >world.log &
        """;

    static readonly string usualData = UserFolder.Of("Larkfield"), usualFolder = WorldFolder.OfGame(usualData);

    public static int Run(string[] args)
    {
        if (args.Contains("--help"))
        {
            Console.WriteLine(Help);
            return 0;
        }
        try
        {
            var options = Read([.. args.Where(a => a is not ("--world-only" or "--until-input-ends" or "--cheats" or "--alone"
                or "--no-prologue"))]);
            options = options with
            {
                Cheats = args.Contains("--cheats"),
                HasTownsfolk = !args.Contains("--alone"),
                TellsPrologue = !args.Contains("--no-prologue"),
                IsShared = true,
            };
            Serve(options, endsWithInput: args.Contains("--until-input-ends"));
            return 0;
        }
        catch (FormatException e)
        {
            Console.Error.WriteLine($"{e.Message}. ./play --world-only --help lists the options.");
            return 2;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or SocketException)
        {
            Console.Error.WriteLine($"The local world can't start: {e.Message}");
            return 1;
        }
    }

    // Prints how to play in this world. If other machines can connect, also prints what friends need.
    static void TellPlayers(WorldOptions options, LocalWorldServer world, string certificate)
    {
        var data = options.DataFolder == usualFolder ? null
            : world.Store.Use(tx => WorldFolder.OfOwner(tx, options.DataFolder, usualData));
        Console.Error.WriteLine($"To play here: ./play --server {world.InfoAddress} --certificate \"{certificate}\""
            + (data == null ? "" : $" --data \"{data}\""));
        if (WorldFolder.FindInside(options.DataFolder) is { } other)
            Console.Error.WriteLine($"Another world lies in {other}. This opens it: --data \"{other}\"");
        if (!options.ListensEverywhere)
            return;
        foreach (var address in OwnAddresses(withIPv6: options.Address.Equals(IPAddress.IPv6Any)))
            Console.Error.WriteLine("Friends, with a copy of that file: "
                + $"./play --server {new IPEndPoint(address, world.Port)} --certificate FILE");
        Console.Error.WriteLine($"They must reach the ports {world.Port} and {world.Proxy.Port}. "
            + "On the internet, the address of this computer may be another one.");
    }

    // Returns this machine's addresses for friends. Link-local ones would also need the name of the friend's network card.
    static IEnumerable<IPAddress> OwnAddresses(bool withIPv6) => NetworkInterface.GetAllNetworkInterfaces()
        .Where(card => card.OperationalStatus == OperationalStatus.Up && card.NetworkInterfaceType != NetworkInterfaceType.Loopback)
        .SelectMany(card => card.GetIPProperties().UnicastAddresses).Select(own => own.Address)
        .Where(address => address.AddressFamily == AddressFamily.InterNetwork || withIPv6 && !address.IsIPv6LinkLocal);

    static WorldOptions Read(string[] args)
    {
        var options = new WorldOptions
        {
            DataFolder = usualFolder,
            ContentFolder = Path.Combine(AppContext.BaseDirectory, "content"),
            HttpPort = 8470,   // Fixed ports, so that clients can find the world again after a restart.
            ProxyPort = 8471,
        };
        foreach (var pair in args.Chunk(2))
        {
            options = pair[0] switch
            {
                "--data" => options with { DataFolder = Path.GetFullPath(Value()) },
                "--content" => options with { ContentFolder = Value() },
                "--address" => options with
                {
                    Address = IPAddress.TryParse(Value(), out var address) ? address : throw Wrong("an IP address")
                },
                "--http-port" => options with { HttpPort = Port() },
                "--proxy-port" => options with { ProxyPort = Port() },
                "--control-port" => options with { ControlPort = Port() },
                _ => throw new FormatException($"There is no option {pair[0]}"),
            };

            string Value() => pair is [_, not "" and var value] ? value : throw new FormatException($"{pair[0]} needs a value");
            int Port() => ushort.TryParse(Value(), CultureInfo.InvariantCulture, out var port) ? port : throw Wrong("a port");
            FormatException Wrong(string wanted) => new($"{pair[0]} takes {wanted}, not {pair[1]}");
        }
        return options with { DataFolder = WorldFolder.OfServer(options.DataFolder) };
    }

    static void Serve(WorldOptions options, bool endsWithInput)
    {
        TaskCompletionSource ended = new(), insisted = new();
        using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
        using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);
        using var hangup = PosixSignalRegistration.Create(PosixSignal.SIGHUP, EndAtOnce);
        using var world = new LocalWorldServer(options);
        var certificate = Path.GetFullPath(world.CertificateFile);
        Console.WriteLine(JsonSerializer.Serialize(new
        {
            content = world.ContentAddress, certificate, info = world.InfoAddress, proxy = world.ProxyAddress,
            control = world.ControlAddress
        }));
        if (endsWithInput)
            new Thread(EndWithInput) { IsBackground = true }.Start();
        else
            TellPlayers(options, world, certificate);
        ended.Task.Wait();
        if (!world.Battles.TrySaveAll() && !insisted.Task.IsCompleted)
        {
            Console.Error.WriteLine("The disk refuses to save what players have won. The world ends as soon as that is saved, "
                + "or at once if you end it again: then it is lost.");
            while (!insisted.Task.Wait(250) && !world.Battles.TrySaveAll())
            {
            }
        }

        void End(PosixSignalContext signal)
        {
            signal.Cancel = true;
            // This can take some seconds in a large world.
            Console.Error.WriteLine("Ending, with a copy of the players' progress ...");
            if (!ended.TrySetResult())
                insisted.TrySetResult();
        }

        // Without a console or the program that has started the world, nobody could be asked.
        void EndAtOnce(PosixSignalContext? signal)
        {
            signal?.Cancel = true;
            insisted.TrySetResult();
            ended.TrySetResult();
        }

        void EndWithInput()
        {
            Console.In.ReadToEnd();
            EndAtOnce(null);
        }
    }
}
