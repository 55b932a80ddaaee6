using Larkfield.Tests.Items;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Screens;

/// <summary>Opens each full screen with the data of an advanced player, and each of its tabs. This finds texts that are
/// too long only with real content.</summary>
public sealed class EveryScreenTests() : BagPlayTest(draws: true)
{
    internal static readonly string[] Screens =
    [
        "UI_Hero", "UI_Hero_Skill", "UI_Hero_Talent", "UI_Hero_Seal", "UI_Hero_Change", "UI_Hero_Equip", "UI_Hero_Rune",
        "UI_Make", "UI_Compose", "UI_Quest", "UI_Collection", "UI_Post", "UI_Store", "UI_StyleShop", "UI_Trade",
        "UI_Raid", "UI_Challenge2", "UI_PVP2", "UI_Conflict", "UI_Ranking", "UI_GUILD", "UI_GuildSiege",
    ];

    // A short and a very long message. Each is shown on every screen, to check that it fits and covers nothing.
    static readonly string[] messages =
        ["우편함으로 보냈습니다.", "구매를 완료했습니다. 구매정산 탭에서 아이템을 획득할 수 있습니다."];

    [Fact]
    public void Nothing_is_cut_off_or_lies_over_another_text_on_any_screen_of_a_far_player()
    {
        Enter("lord");
        Play(3);
        ChecksShow = false;   // report the faults of all screens together, instead of stopping at the first
        var faults = new List<string>();
        foreach (var screen in Screens)
        {
            MainSceneItem.LoadScenes(screen, true, null, true);
            PlayUntil(() => MainSceneItem.peek_scene() == screen && !LoadingController.GetActiveLoadingController(), screen);
            Look(screen);
            var tabs = World.FindComponents<VLTab>().Where(tab => tab.IsActiveAndEnabled).Select(tab => tab.Object.Path).ToList();
            foreach (var (i, tab) in tabs.Index().Skip(1))
                if (Shown(tab) != null && MainSceneItem.peek_scene() == screen)
                {
                    Click(tab);
                    Look($"{screen}-{i}");
                }
            MainSceneItem.UnloadAllUI();
            PlayUntil(() => IsInField && MainSceneItem.sceneStack.Count <= 1, $"way back from {screen}");
        }
        ChecksShow = true;
        Assert.True(faults.Count == 0, string.Join('\n', faults));

        void Look(string name)
        {
            Settle();
            Play(0.7);
            faults.AddRange(ShowCheck.FindAll().Select(fault => $"{name}: {fault}"));
            Save("all-" + name);
            foreach (var message in messages)
            {
                PopupManager.ToastAlert(message);
                Play(0.3);
                faults.AddRange(ShowCheck.FindAll().Select(fault => $"{name}: {fault}"));
                PopupManager.listToast[^1].Destroy();
            }
        }
    }
}
