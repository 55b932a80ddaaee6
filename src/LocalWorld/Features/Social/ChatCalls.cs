using Larkfield.LocalWorld.Battle;
using RC;

namespace Larkfield.LocalWorld;

/// <summary>Asks the feature that owns a chat channel, such as the guild's ("GD"), who receives a message. The feature
/// answers by setting `Listeners`.</summary>
public sealed record ListenersWanted(string Channel) : Question
{
    /// <summary>The ids (`UserSeq`) of the players who receive the message, including the writer. Null if the writer
    /// has no access to the channel.</summary>
    public List<long>? Listeners { get; set; }
}

/// <summary>A player has written something in the chat.</summary>
public sealed record Spoke(string Channel) : Deed;

/// <summary>The chat. The server adds the writer's name, shortens long texts and rejects messages that are sent too
/// quickly.</summary>
static class ChatCalls
{
    const string World = "WD", Region = "CH", Party = "PT", Guild = "GD", Whisper = "W", Megaphone = "MEGAPHONE";

    // The beginning of the names of camp channels, such as "CH_1001". In fights between realms, each camp (team) has
    // its own chat channel.
    const string Camp = Region + "_";

    [Handler]
    static user.send_chat_msg_res Say(Call call, string channel, long to, string text, string emoticon)
    {
        var player = call.Player;
        text = Clean(text, call.Tables.Number("CHAT_MAX_LENGTH", 80));
        if (emoticon != "" && !IsEmoticon(call, emoticon) || emoticon == "" && text == "")
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        player.Get<Voice>().Use();
        if (channel is not (World or Region or Party or Guild or Whisper) && !channel.StartsWith(Camp, StringComparison.Ordinal))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (Listeners(player, channel, to) is not { } listeners)
        {
            player.Push(new("NO_CH", text) { StringValue = channel });
            return default;
        }
        var paidWithItem = channel == World && PayForWorld(player);
        // In a whisper, `IntValue` is the player id of the receiver, not of the writer. The client uses it to
        // distinguish sent from received messages.
        var line = new Push("M", text)
        {
            StringValue = LinkTo(player), StringValue2 = channel, StringValue3 = emoticon,
            IntValue = (int)(channel == Whisper ? to : player.UserSeq),
        };
        // The writer of a whisper sees the name of the receiver.
        var own = channel == Whisper ? line with { StringValue = LinkTo(call.GetPlayer(to)) } : line;
        if (channel == Whisper)
            MissedWhispers.Keep(call.GetPlayer(to), line);
        call.AfterCommit(() => listeners.ForEach(listener => call.World.Push(listener == call.UserSeq ? own : line, listener)));
        player.Did(new Spoke(channel));
        return new() { _0 = true, _1 = paidWithItem };
    }

    static string LinkTo(Player player) => $"[url=USER_{player.UserSeq}]{player.Name}[/url]";

    // Returns the `UserSeq` of each player who receives the message, including the writer. Returns null if the writer
    // has no access to the chat channel.
    static List<long>? Listeners(Player player, string channel, long to)
    {
        var tx = player.Tx;
        var (stage, fieldChannel) = (player.Stage, player.Channel);
        switch (channel)
        {
            case World:
                return tx.All<Player>().Where(other => other.IsOnline).Keys();
            case Region:
                return tx.All<Player>().Where(other => other.IsOnline && other.Stage == stage && other.Channel == fieldChannel).Keys();
            case var camp when camp.StartsWith(Camp, StringComparison.Ordinal):
                return FellowsOf(player, camp);
            case Party:
                return player.Party()?.Members.ToList();
            case Whisper:
                return [player.UserSeq, Partner(player, to).UserSeq];
            default:
                return player.Ask(new ListenersWanted(channel)).Listeners;
        }
    }

    // Returns the players of a camp in the player's field, or null if the player doesn't belong to this camp.
    static List<long>? FellowsOf(Player player, string camp)
    {
        var battles = player.Tx.World.Battles;
        return battles.Inspect(() => battles.HeroOf(player.UserSeq) is { } speaker && camp == $"{Camp}{speaker.Camp}"
            ? speaker.Field.Units.OfType<HeroUnit>().Where(hero => hero.Camp == speaker.Camp).Select(hero => hero.Sheet.UserSeq).ToList()
            : null);
    }

    // Returns the player `to`, who gets a whispered message. Refuses the call if he is offline or rejects whispers. Who has
    // lost the connection a moment ago gets it when he is back.
    static Player Partner(Player player, long to)
    {
        var other = player.Tx.FindPlayer(to);
        if (other == null || other == player)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (!other.IsOnline || other.IsLost)
            throw new CallError(ERR_CODE_PARTY_LOG_OUT);
        return other.Options.Contains("REJECT_WHISPER") ? throw new CallError(ERR_CODE_USER_CANT_WHISPER_REJECT) : other;
    }

    // Makes the player pay for a chat message to everyone: with a megaphone item or, if he has none, with money.
    // Returns whether it was a megaphone.
    static bool PayForWorld(Player player)
    {
        var (bag, tables) = (player.Get<Bag>(), player.Tx.Tables);
        var megaphone = tables.Where((rk.Item item) => item.ITEM_TYPE, Megaphone).FirstOrDefault(item => bag.CountOf(item.ITEM_IDX) > 0);
        player.Pay(megaphone != null ? Goods.Item(megaphone.ITEM_IDX)
            : new(tables.Setting("ALL_CHAT_COST_TYPE") ?? "GLD", tables.Number("ALL_CHAT_COST_VALUE")));
        return megaphone != null;
    }

    static bool IsEmoticon(Call call, string key) => call.Tables.All<rk.Emoticon>()
        .Any(row => row.THUMB_TYPE != "THUMBNAIL" && $"{row.EMOTICON_TYPE}_{row.EMOTICON_KEY}" == key);

    // Converts a text to a single line without markup, with at most `longest` characters.
    static string Clean(string text, int longest)
    {
        text = string.Concat(text.Select(c => char.IsControl(c) ? ' ' : c)).Trim();
        if (text.Length > longest)
            text = text[..(char.IsHighSurrogate(text[longest - 1]) ? longest - 1 : longest)];
        return PlainText.Of(text).Trim();
    }
}

/// <summary>The times of a player's recent chat messages. The client limits their number, too, but a modified client
/// could ignore its limit.</summary>
[Saved("voices", UntilRestart = true)]
public sealed class Voice : PlayerState
{
    // The client limits the messages in each chat channel, but the server counts those of all channels together. So the
    // server allows this many times more.
    const int ChannelsAtOnce = 2;

    public List<long> SpokeAt { get; } = [];

    /// <summary>Records a message, or rejects the call if the player has sent too many.</summary>
    public void Use()
    {
        var tables = Tx.Tables;
        SpokeAt.RemoveAll(at => at + tables.Number("CHAT_PERMISSION_DENIED_SEC") <= Tx.Now);
        if (SpokeAt.Count >= tables.Number("CHAT_PAINTED_COUNT") * ChannelsAtOnce)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "말이 너무 빠릅니다. 잠시 숨을 고르세요.");
        SpokeAt.Add(Tx.Now);
    }
}
