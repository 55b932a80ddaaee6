using System.Collections.Concurrent;
using Larkfield.LocalWorld;

namespace Larkfield.Benchmarks;

/// <summary>What the guild's screens ask of the world. Lists whose slots ask for more would show here.</summary>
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

    // The player leads it, so that the staff's pages load what they show.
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

    // Until nobody can be waiting for an answer any more.
    static void Settle()
    {
        for (var i = 0; i < 60; i++)
        {
            PlayedField.StepClient();
            Thread.Sleep(5);
        }
    }
}
