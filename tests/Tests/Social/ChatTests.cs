using System.Text.Json;
using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Social;

/// <summary>Tests how the server handles chat messages: who receives them, how they are shortened, and when they are
/// refused.</summary>
public sealed class ChatTests : WorldTest
{
    readonly long friend, stranger;
    readonly Dictionary<long, BareClient> clients = [];

    public ChatTests()
    {
        friend = Local.CreatePlayer("friend", "달래");
        stranger = Local.CreatePlayer("stranger", "솔이");
        foreach (var (seq, pid) in ((long, string)[])[(UserSeq, "tester"), (friend, "friend"), (stranger, "stranger")])
            clients[seq] = new BareClient(Server).Open().SignIn(seq, pid);
        foreach (var seq in clients.Keys)
            Server.Store.Use(tx => tx.GetPlayer(seq).Stage = 1001);
    }

    public override void Dispose()
    {
        foreach (var client in clients.Values)
            client.Dispose();
        base.Dispose();
    }

    user.send_chat_msg_res Say(string channel, string text, long to = 0, string emoticon = "", long from = 0)
        => Server.Call<user.send_chat_msg_res>(from == 0 ? UserSeq : from, channel, to, text, emoticon);

    int Refused(string channel, string text, long to = 0, string emoticon = "")
        => Assert.Throws<CallError>(() => Say(channel, text, to, emoticon)).Code;

    // Returns the chat messages received since the last call.
    List<JsonElement> Heard(long userSeq)
    {
        var client = clients[userSeq];
        client.Ask("post.load_user_post_cnt");
        List<JsonElement> lines = [.. client.Pushes.Where(push => push.GetProperty("Type").GetString() is "M" or "NO_CH")];
        client.Pushes.Clear();
        return lines;
    }

    string[] Texts(long userSeq) => [.. Heard(userSeq).Select(line => line.GetProperty("Msg").GetString()!)];

    [Fact]
    public void Each_channel_reaches_its_own_and_nobody_else()
    {
        Server.Store.Use(tx => tx.GetPlayer(stranger).Stage = 1002);
        Say("CH", "지역");
        Assert.Equal((["지역"], ["지역"], 0), (Texts(UserSeq), Texts(friend), Texts(stranger).Length), new Lists());

        Say("W", "비밀", friend);
        var copies = (Heard(UserSeq).Single(), Heard(friend).Single());
        Assert.Empty(Heard(stranger));
        string own = $"[url=USER_{UserSeq}]종달새[/url]", others = $"[url=USER_{friend}]달래[/url]";
        foreach (var (copy, partner) in new[] { (copies.Item1, others), (copies.Item2, own) })
            Assert.Equal((partner, friend), (copy.GetProperty("StringValue").GetString(), copy.GetProperty("IntValue").GetInt64()));

        Say("PT", "누구 없어요?");
        // The player has no party. So nobody hears him, and the server tells him that he can't use the party channel,
        // "PT".
        Assert.Equal("PT", Heard(UserSeq).Single().GetProperty("StringValue").GetString());
        Say("GD", "길드는요?");
        Assert.Equal("NO_CH", Heard(UserSeq).Single().GetProperty("Type").GetString());
        Server.Call<party.invite_user_res>(UserSeq, stranger);
        var party = Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<PartyMembership>().PartySeq);
        Server.Call<party.join_party_res>(stranger, $"{party}");
        Say("PT", "우리끼리");
        Assert.Equal((["우리끼리"], ["우리끼리"], 0), (Texts(UserSeq), Texts(stranger), Texts(friend).Length), new Lists());
    }

    sealed class Lists : IEqualityComparer<(string[], string[], int)>
    {
        public bool Equals((string[], string[], int) a, (string[], string[], int) b)
            => a.Item1.SequenceEqual(b.Item1) && a.Item2.SequenceEqual(b.Item2) && a.Item3 == b.Item3;
        public int GetHashCode((string[], string[], int) lists) => 0;
    }

    [Theory]
    [InlineData("[FF0000]빨강[-]", "빨강")]
    [InlineData("[[b]b]굵게", "굵게")]
    [InlineData("[u[u[b]]rl=PARTY_1]여기[/u[i]rl]", "여기")]
    [InlineData("[url=USER_1", "")]
    [InlineData("a\n[0[b]0]b", "a b")]
    [InlineData("[팝니다] 사과", "[팝니다] 사과")]
    public void No_markup_is_left_of_what_is_said(string typed, string said)
    {
        if (said == "")
        {
            Assert.Equal(RkErrors.ERR_CODE_COMMON_INVALID_PARAMS, Refused("CH", typed));
            return;
        }
        Say("CH", typed);
        Assert.Equal([said], Texts(friend));
    }

    [Fact]
    public void Long_lines_are_cut_and_floods_stopped()
    {
        Say("CH", new string('가', 79) + "\U0001F600 끝");
        // An emoji consists of two characters. Only the first would fit, so the whole emoji must be removed.
        Assert.Equal([new string('가', 79)], Texts(friend));
        var most = Server.Tables.Number("CHAT_PAINTED_COUNT") * 2;
        for (var i = 1; i < most; i++)
            Say("CH", $"{i}");
        Refused("CH", "하나 더");
        Assert.Equal(most - 1, Texts(friend).Length);
        Time.Advance(TimeSpan.FromSeconds(Server.Tables.Number("CHAT_PERMISSION_DENIED_SEC")));
        Say("CH", "이제 됐죠?");
    }

    [Fact]
    public void Wrong_lines_are_refused_and_the_world_costs_a_megaphone_or_money()
    {
        Assert.Equal(RkErrors.ERR_CODE_COMMON_INVALID_PARAMS, Refused("CH", " "));
        Assert.Equal(RkErrors.ERR_CODE_COMMON_INVALID_PARAMS, Refused("CH", "안녕", emoticon: "EMO_DEFAULT_NOBODY"));
        Assert.Equal(RkErrors.ERR_CODE_COMMON_INVALID_PARAMS, Refused("ST", "점검입니다"));
        Assert.Equal(RkErrors.ERR_CODE_COMMON_INVALID_PARAMS, Refused("W", "나야", UserSeq));
        Server.Call<user.set_game_option_res>(friend, "REJECT_WHISPER");
        Assert.Equal(RkErrors.ERR_CODE_USER_CANT_WHISPER_REJECT, Refused("W", "듣고 있니?", friend));

        Change(player => player.Grant(Goods.Item(10013), new("START")));
        var money = Balance();
        Assert.True(Say("WD", "나팔로").useItem);
        Assert.Equal(money, Balance());
        Assert.False(Say("WD", "", emoticon: "EMO_DEFAULT_HELLO").useItem);
        Assert.Equal(money - Server.Tables.Number("ALL_CHAT_COST_VALUE"), Balance());
        Assert.Equal(["나팔로", ""], Texts(stranger));
    }
}
