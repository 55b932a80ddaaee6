using Larkfield.LocalWorld;

namespace Larkfield.Benchmarks;

/// <summary>Measures the cost of a chat message for the server, and for a client with a full, open chat
/// window.</summary>
public static class ChatBenchmarks
{
    const int Listeners = 200, Lines = 100;

    [Measure("chat")]
    public static void MeasureChat()
    {
        using var field = new PlayedField("town");
        var world = field.LocalWorld;
        var players = world.Store.Use(tx =>
        {
            var here = tx.GetPlayer(field.UserSeq);
            return Enumerable.Range(0, Listeners - 1).Select(i =>
            {
                var player = NewPlayers.Create(tx, $"listener{i}", 1, $"듣는이{i}");
                (player.Stage, player.Channel) = (here.Stage, here.Channel);
                player.GoOnline();
                return player.UserSeq;
            }).ToList();
        });
        Bench.Beside($"chat: a line to {Listeners} listeners, one of them with a client", () =>
        {
            // Forget the player's earlier messages, because the server limits their number.
            world.Store.Use(tx => tx.GetPlayer(players[0]).Get<Voice>().SpokeAt.Clear());
            return Bench.Work(() => world.Call<RC.user.send_chat_msg_res>(players[0], "CH", 0L, "안녕하세요", ""));
        }, 0.35, Yardstick.Steps);

        PopupManager.showPopup("ChatRoot");
        var chat = MainDataManager.getChatDataManager()!;
        for (var i = 0; i < Lines; i++)
            Say();
        PlayedField.StepClient();
        Bench.Beside("chat: a new line in a full chat", () => Bench.Work(Say, 10), 0.2, Yardstick.Steps);

        void Say() => chat.AddMsg(new()
        {
            Type = "M", Msg = "두루미 깃털 팝니다. 조금 젖었어요.", StringValue = "[url=USER_5]달래[/url]", StringValue2 = "CH", IntValue = 5,
        });
    }
}
