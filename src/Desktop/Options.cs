using System.Globalization;
using System.Text.RegularExpressions;
using Larkfield.LocalWorld;

namespace Larkfield.Desktop;

/// <summary>The command-line options of `./play`, which starts the game.</summary>
sealed record Options
{
    public const string Help = """
        ./play [options]
          --size WIDTHxHEIGHT      the window's size at the start; unless given, 1280x720 times the system's scale
          --data FOLDER            where settings and progress are kept
          --content FOLDER         the built content; ./play knows where it is
          --server HOST:PORT       plays in another local world,
          --certificate FILE       whose certificate this is; --world-only tells both
          --world-only             runs a local world without a window; with --help it lists its own options
          --start STATE            begins anew from a named state, such as fresh, in FOLDER/starts/STATE (there, a colon
                                   is a hyphen), and deletes what was won there; to go on, give that folder to --data
          --alone                  without the lantern dolls, players whom the world moves itself
                                   (the story's second chapter asks for a friend and a party: it then waits for people)
          --no-prologue            new players begin in the town, not in the night before
          --enter                  goes on with the hero of the data folder, without a click on the title
          --open NAME              opens this screen or popup as soon as the hero is in the field
          --show NAME[:MOTION]     shows one model or effect of the content, without a server
          --scene NAME             the scene to begin with: Patch is the title, without the splash
          --screenshot FILE        saves a picture and ends,
          --after SECONDS          so long after the start, 5 unless given
          --describe               prints the texts and buttons on show, a line of JSON whenever they change
        F12 saves a picture in the data folder.
        """;

    const int LongestSide = 16_384;   // The maximum size of a texture on common graphics cards.

    public (int Width, int Height)? Size { get; private set; }
    public string DataFolder { get; private set; } = UserFolder.Of("Larkfield");

    /// <summary>The folder with the content built by tools/build-content.sh.</summary>
    public string ContentFolder { get; private set; } = Path.Combine(AppContext.BaseDirectory, "content");
    public string? Server { get; private set; }
    public string? Certificate { get; private set; }
    public string FirstScene { get; private set; } = "Splash";

    public string? Start { get; private set; }
    public string? Open { get; private set; }
    public string? Show { get; private set; }

    public bool IsAlone { get; private set; }
    public bool TellsPrologue { get; private set; } = true;

    /// <summary>Whether to pass the title screen automatically.</summary>
    public bool Enters { get; private set; }

    public string? Screenshot { get; private set; }
    public double After { get; private set; } = 5;
    public bool Describe { get; private set; }

    /// <summary>Reads the command line. Throws a `FormatException` with an explanation if it is invalid.</summary>
    public static Options Read(string[] arguments)
    {
        var options = new Options();
        for (var i = 0; i < arguments.Length; i++)
        {
            var name = arguments[i];
            var value = i + 1 < arguments.Length ? arguments[i + 1] : null;
            if (name == "--describe")
                options.Describe = true;
            else if (name == "--alone")
                options.IsAlone = true;
            else if (name == "--no-prologue")
                options.TellsPrologue = false;
            else if (name == "--enter")
                options.Enters = true;
            else
            {
                options.Set(name, value);
                i++;
            }
        }
        options.Enters |= options.Start != null || options.Open != null;
        if (options.Start != null)
            options.DataFolder = Path.Combine(options.DataFolder, "starts", options.Start.Replace(':', '-'));
        if (options is { Start: not null, Server: not null })
            throw new FormatException("--start makes a world of its own, so it can't go with --server");
        if (options.Server != null && (options.IsAlone || !options.TellsPrologue))
            throw new FormatException("--alone and --no-prologue are the world's: give them to --world-only, not with --server");
        if ((options.Server == null) != (options.Certificate == null))
            throw new FormatException("--server and --certificate go together");
        return options;
    }

    void Set(string name, string? value)
    {
        switch (name)
        {
            case "--size": Size = ReadSize(Given()); break;
            case "--data": DataFolder = WorldFolder.OfPlayer(Path.GetFullPath(Given())); break;
            case "--content": ContentFolder = Path.GetFullPath(Given()); break;
            case "--server": Server = ReadAddress(Given()); break;
            case "--certificate": Certificate = Path.GetFullPath(Given()); break;
            case "--scene": FirstScene = Given(); break;
            case "--start": Start = ReadState(Given()); break;
            case "--open": Open = Given(); break;
            case "--show": Show = Given(); break;
            case "--screenshot": Screenshot = Path.GetFullPath(Given()); break;
            case "--after":
                After = double.TryParse(Given(), CultureInfo.InvariantCulture, out var seconds) ? seconds
                    : throw new FormatException($"--after takes seconds, not {value}");
                break;
            default: throw new FormatException($"There is no option {name}");
        }

        string Given() => string.IsNullOrWhiteSpace(value) ? throw new FormatException($"{name} needs a value") : value;
    }

    // Reads the value of `--start`, the named state in which a new game begins. It also names a folder whose files are
    // deleted, so it must not contain a path.
    static string ReadState(string text)
        => StartingStates.Has(text) && text.All(letter => char.IsAsciiLetterOrDigit(letter) || letter is '-' or ':') ? text
            : throw new FormatException($"There is no starting state {text}, only {string.Join(", ", StartingStates.Names)}");

    // Converts HOST:PORT to the base URL for downloading content. Chat programs make it the link http://HOST:PORT/, which
    // means the same. Other URLs stay as they are.
    static string ReadAddress(string text)
    {
        var link = Regex.IsMatch(text, @"^[^/]+:\d+/?$") ? $"http://{text}" : text;
        var address = Uri.TryCreate(link, UriKind.Absolute, out var read) && read.Scheme is "http" or "https"
            ? read : throw new FormatException($"--server takes an address such as 192.168.0.7:8470, not {text}");
        return (address is { Scheme: "http", AbsolutePath: "/" } ? new Uri(address, "content") : address).ToString().TrimEnd('/');
    }

    static (int Width, int Height) ReadSize(string text)
    {
        var parts = text.Split('x');
        return parts.Length == 2 && int.TryParse(parts[0], out var width) && int.TryParse(parts[1], out var height)
            && width is > 0 and <= LongestSide && height is > 0 and <= LongestSide
            ? (width, height) : throw new FormatException($"--size takes a size such as 1280x720, not {text}");
    }
}
