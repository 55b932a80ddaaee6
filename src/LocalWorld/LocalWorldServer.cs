using System.Net;
using System.Text.Json;
using Microsoft.AspNetCore.Builder;

namespace Larkfield.LocalWorld;

/// <summary>The local game server. Provides content and server information over HTTP, and the game API and battles over
/// the proxy's socket. Runs on its own threads from the constructor until `Dispose`.</summary>
public sealed class LocalWorldServer : IDisposable
{
    const int LargestForm = 16 << 10, LargestSwitch = 32 << 20;

    readonly WorldOptions options;
    readonly ProxyKey key;
    readonly WebHost web;
    readonly WebHost? control;

    public bool TellsPrologue => options.TellsPrologue;
    public bool IsShared => options.IsShared;

    /// <summary>Whether the world is being stopped, which signs out all players.</summary>
    internal bool IsEnding { get => Volatile.Read(ref field); private set => Volatile.Write(ref field, value); }

    /// <summary>Whether all random numbers come from a fixed seed, as in tests.</summary>
    internal bool HasSeed => options.Seed != null;

    public LocalWorldServer(WorldOptions options)
    {
        this.options = options;
        WorldFolder.Make(options.DataFolder);
        Features = FeatureSet.With(options.ExtraFeatures);
        Clock = new(options.Time);
        Content = new(options.ContentFolder);
        Tables = new(Content);
        Places = new(Tables);
        Queue = new(Clock, options.QueueLength, options.QueueStep);
        Api = new(this, options.Cheats);
        Store = new(this, options.DataFolder);
        Battles = new(this);
        try
        {
            Store.Prepare(options.Seed);
            Store.Use(Player.SignOutAll);
            Store.Use(DiceRolls.WaitForReturn);
            Battles.IsSteppedByHand = options.Time is SteppedTime;
            key = new(options.DataFolder);
            Proxy = new(options.Address, options.ProxyPort, key, Switches);
            Proxy.Serve(0, Api);
            web = new(options.Address, options.HttpPort, LargestForm, app =>
            {
                app.Use((http, next) => Interference.Apply(http, next, Switches));
                new ContentServer(Content, options.ServerInfo).Map(app);
                new InfoServer(Store, AccountLookups, Proxy.Port).Map(app);
            });
            Townsfolk = new(this, options);
            if (options.ControlPort is { } port)
                control = new(IPAddress.Loopback, port, LargestSwitch, app => ControlServer.Map(app, this));
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    /// <summary>The URL from which clients download the game's content.</summary>
    public string ContentAddress => $"http://{InfoAddress}{ContentServer.Base}";
    public string InfoAddress => $"{new IPEndPoint(Host, Port)}";

    /// <summary>The HTTP port for content and server information. The game itself connects to the port of
    /// `Proxy`.</summary>
    public int Port => web.Port;
    public string ProxyAddress => $"{new IPEndPoint(Host, Proxy.Port)}";
    public string? ControlAddress => control == null ? null : $"http://{IPAddress.Loopback}:{control.Port}";
    public string CertificateFile => key.CertificateFile;

    /// <summary>A hash of this world's public key. Login tokens contain it, so tokens for other worlds are
    /// rejected.</summary>
    internal string Fingerprint => key.Fingerprint;

    public TestSwitches Switches { get; } = new();
    public ProxyServer Proxy { get; }
    public Store Store { get; }
    public WorldClock Clock { get; }
    public ContentFolder Content { get; }
    public Tables Tables { get; }
    public Places Places { get; }
    public EntryQueue Queue { get; }

    /// <summary>Runs the battle fields. With a `SteppedTime`, they advance only when `Battles.Step()` is
    /// called.</summary>
    public Battle.BattleServer Battles { get; }

    /// <summary>The dolls. With a `SteppedTime`, they act only when `Townsfolk.Step()` is called.</summary>
    public Townsfolk Townsfolk { get; } = null!;

    /// <summary>Limits how often one household can ask for the players of an account, so that nobody can try all
    /// ids.</summary>
    internal RateLimit AccountLookups { get; } = new(atOnce: 200, TimeSpan.FromMilliseconds(200));

    internal FeatureSet Features { get; }
    internal ApiServer Api { get; }

    /// <summary>The names of the calls that clients made but that have no handler.</summary>
    public ICollection<string> UnansweredCalls => Api.Unanswered;

    /// <summary>Sends a push message immediately, to one player's client or, if `userSeq` is 0, to every client. Within
    /// a transaction, use `Player.Push`.</summary>
    public void Push(Push push, long userSeq = 0) => Api.Push(push, userSeq);

    /// <summary>
    /// Makes a call for a player as their client would, under the same checks. A refusal is thrown as a `CallError`.
    /// <code><![CDATA[
    ///   world.Call<post.get_post_attach_res>(userSeq, mail.Seq)
    /// ]]></code>
    /// </summary>
    public TReply Call<TReply>(long userSeq, params object?[] arguments) where TReply : struct
        => (TReply)Api.Run(new(this, null, userSeq), ClientCall.Of(typeof(TReply)).Name,
            JsonSerializer.SerializeToElement(arguments, Json.Wire));

    /// <summary>Stops the world. The constructor also calls this if the start fails, so some parts may still be
    /// null.</summary>
    public void Dispose()
    {
        IsEnding = true;
        Battles.IsSteppedByHand = true;   // Players are signed out one after the other, and nobody may win by that.
        if (IsShared)
            Push(new("OP_KICKED", "이 월드의 주인이 문을 닫았습니다.\n다시 열리면 이어서 할 수 있습니다."));
        control?.Dispose();
        Townsfolk?.Dispose();
        web?.Dispose();
        Proxy?.Dispose();
        Battles.Dispose();
        key?.Dispose();
        Store.Dispose();
        Tables.Dispose();
    }

    // The address for programs of this machine.
    IPAddress Host => options.ListensEverywhere ? IPAddress.Loopback : options.Address;
}
