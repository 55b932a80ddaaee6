using System.Collections.Concurrent;
using Larkfield.LocalWorld;

namespace Larkfield.Benchmarks;

/// <summary>Counts the server calls of the guild screens. With a large guild, it would detect lists that send a call
/// for each slot.</summary>
public static class GuildBenchmarks
{
    const int Few = 5, Many = 50;

    static readonly string[] Tabs = ["MEMBERS", "REQUESTS", "MANAGE", "INFO"];
    static readonly string[] Popups =
        ["GuildDonationPopup", "GuildDonorsPopup", "GuildGoalsPopup", "GuildEmblemListPopup", "AppointSubGuildLeaderPopup"];

    [Measure("guild calls")]
    public static void MeasureCalls()
    {
        using var field = new PlayedField("member");
        var calls = new ConcurrentQueue<string>();
        field.LocalWorld.Switches.OnCall = calls.Enqueue;
        Fill(field, Few);
        var few = OpenAll();
        Fill(field, Many);
        var many = OpenAll();
        Bench.Against($"guild: calls of all its screens, {Many} members beside {Few}", many, few, 1, "calls");

        int OpenAll()
        {
            Settle();
            calls.Clear();
            MainSceneItem.LoadScenes("UI_GUILD", true, null, true);
            Settle();
            foreach (var tab in Tabs)
            {
                VLTabManager.changeTabMenu("GUILD", tab);
                Settle();
            }
            foreach (var popup in Popups)
            {
                PopupManager.showPopup(popup);
                Settle();
                PopupManager.close(isAll: true);
            }
            var count = calls.Count;
            MainSceneItem.UnloadUI();
            return count;
        }
    }

    // Adds members to the guild. Makes the player its leader, so that the client also loads the data that only leaders
    // see.
    static void Fill(PlayedField field, int members)
    {
        field.LocalWorld.Store.Use(tx =>
        {
            var guild = tx.GetPlayer(field.UserSeq).Guild()!;
            if (guild.Master.UserSeq != field.UserSeq)
                guild.HandOver(field.UserSeq);
            while (guild.Members.Count < members)
                guild.Members.Add(new()
                {
                    UserSeq = NewPlayers.Create(tx, $"member{guild.Members.Count}", 1, $"길드원{guild.Members.Count}").UserSeq,
                    JoinedAt = tx.Now,
                });
        });
        MainDataManager.getGuildDataManager()!.loadGuildInfo(null, true);
        Settle();
    }

    // Runs enough frames for all pending replies to arrive.
    static void Settle()
    {
        for (var i = 0; i < 60; i++)
        {
            PlayedField.StepClient();
            Thread.Sleep(5);
        }
    }
}
