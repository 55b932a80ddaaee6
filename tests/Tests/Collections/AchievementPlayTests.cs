using Larkfield.LocalWorld;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Collections;

/// Achievements, missions and the codex as a player meets them, against the real server. Pictures go to build/pictures.
public sealed class AchievementPlayTests() : BagPlayTest(draws: true)
{
    const int Hunt = 28001, Capling = 2001;
    const string Page = "UI Root (Quest)/";

    static QuestDataManager Goals => MainDataManager.questMgr!;

    void OnServerDo(Action<Player> change) => Server.Store.Use(tx => change(tx.GetPlayer(UserSeq)));

    void Kill(int times) => OnServerDo(player =>
    {
        for (; times > 0; times--)
            player.Did(new Killed(Capling, 1002));
    });

    void Open(string scene, string shown)
    {
        MainSceneItem.LoadScenes(scene, true, null, true);
        PlayUntil(() => Shown(shown) != null, shown);
        Settle();
        Play(0.5);
    }

    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);
        Click(path);
        Settle();
    }

    /// The slot's button, by what the slot shows.
    void TapIn(string list, int goal, string button)
    {
        SceneObject? slot = null;
        PlayUntil(() => (slot = Shown(list).OrNull()?.Children.FirstOrDefault(child => child.ActiveSelf
            && child.GetComponent<DataMapper>()!.getData<rk.UserAchievement>()?.ACHIEVEMENT_IDX == goal)) != null, "The slot");
        var name = slot!.Name;
        slot.Name = "Wanted";
        Tap($"{list}/Wanted/{button}");
        slot.OrNull()?.Name = name;
    }

    [Fact]
    public void Ten_monsters_fall_and_their_reward_is_taken()
    {
        Enter("meadow");
        var waiting = CountChecker.getCount("ACHIEVE_CNT");
        Kill(10);
        PlayUntil(() => Shown("AchieveDoneToast") != null || World.FindComponents<ToastAlertMsg>().Count > 0, "toast");
        Play(0.4);
        Save("achieve-toast");
        Assert.Equal(waiting + 1, CountChecker.getCount("ACHIEVE_CNT"));

        VLTabManager.setTabMenu("QUEST", "Achieve");
        Open("UI_Quest", Page + "Achieve/Goals/List/View/Grid");
        Save("achieve-page");
        TapIn(Page + "Achieve/Goals/List/View/Grid", Hunt, "Take/Button");
        PlayUntil(() => Shown("AchieveReceivePopup") != null, "reward");
        Play(0.5);
        Save("achieve-reward");
        Tap("AchieveReceivePopup/Window/Ok");
        Assert.Equal((2, "DOING", waiting), (Goals.getUserAchievement(Hunt)!.ACHIEVE_ORDER, Goals.getUserAchievement(Hunt)!.ACHIEVE_STATUS,
            CountChecker.getCount("ACHIEVE_CNT")));
        Play(0.5);
        Save("achieve-next");

        Tap(Page + "MissionTab");
        Play(0.5);
        Save("mission-page");
    }
}
