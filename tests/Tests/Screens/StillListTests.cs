using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Screens;

/// <summary>Tests that no list moves on an open screen while the hero goes on hunting behind it. Otherwise, a click would hit
/// something else than the player has aimed at. Only his own deeds sort it again.</summary>
public sealed class StillListTests : BagPlayTest
{
    const int Weapon = 11101, RareWeapon = 13101;

    // Screens and their tabs
    static readonly (string Screen, string Tab)[] pages =
    [
        ("UI_Hero_Equip", "GearTab"), ("UI_Make", "TIERTab"), ("UI_Trade", "SaleTab"), ("UI_Collection", "ThingsTab"),
        ("UI_Collection", "RegionTab"), ("UI_Quest", "AchieveTab"), ("UI_Quest", "MissionTab"), ("UI_Post", ""),
    ];

    void Change(Action<LocalWorld.Player> change) => Server.Store.Use(tx => change(tx.GetPlayer(UserSeq)));

    static void SendLetter(LocalWorld.Player player) => player.Mailbox().Send(new() { From = "보리", Text = "편지" });

    [Fact]
    public void Loot_achievements_and_letters_move_nothing_that_the_player_sees()
    {
        Enter("market");
        Change(player =>
        {
            QuestStates.OpenAll(player);
            player.Grant(Goods.Item(Weapon, 40), new("START"));
            for (var letters = 9; letters > 0; letters--)
                SendLetter(player);
        });
        foreach (var (screen, tab) in pages)
        {
            MainSceneItem.LoadScenes(screen, true, null, false);
            PlayUntil(() => Shown(screen) != null && !MainDataManager.IsLoading(), screen);
            Play(1);
            if (tab != "")
                Click(World.FindComponents<VLTab>().First(o => o.Object.Path.EndsWith($"/{tab}", StringComparison.Ordinal)).Object.Path);
            Play(1);
            foreach (var view in Views().Where(view => view.ShouldMove))
            {
                view.MoveRelative(new(0, (view.ContentBounds.Size.Y - view.Panel.ViewHeight) / 2, 0));
                view.RestrictWithinBounds(instant: true);
            }
            Play(0.5);
            var before = Slots();
            Assert.NotEmpty(before);
            for (var finds = 2; finds > 0; finds--)
                Find();
            var after = Slots();
            Assert.True(!before.Except(after).Any(),
                $"{screen} {tab} has moved:\n{string.Join('\n', before.Except(after))}\nnow:\n{string.Join('\n', after.Except(before))}");
            MainSceneItem.UnloadAllUI();
            Play(1);
        }
    }

    [Fact]
    public void What_the_player_himself_has_changed_is_sorted_in_at_once()
    {
        const int JewelBox = 10203, Ring = 11701, RareRing = 13701;
        Enter("town");
        Change(player =>
        {
            player.Grant(Goods.Item(Ring, 20), new("START"));
            player.Grant(Goods.Item(JewelBox), new("START"));
        });
        MainSceneItem.LoadScenes("UI_Hero_Equip", true, null, false);
        PlayUntil(() => Listed().Any(), "bag");
        Settle();
        Click(World.FindComponents<VLTab>().Single(tab => tab is { TabKey: "ACCESSORY", Object.ActiveInHierarchy: true }).Object.Path);
        PlayUntil(() => Listed().Count(slot => slot.ITEM_IDX == Ring) == 20, "rings");
        Settle();
        Owned.useItems(Held(JewelBox).ITEM_SEQ, RareRing, 1, null);
        PlayUntil(() => Shown("UseItemResultAllPopup") != null, "find");
        Play(1);
        Assert.Equal(RareRing, Listed().First().ITEM_IDX);

        static IEnumerable<rk.InvenSlot> Listed() => World.FindComponents<RollingGridMapper>()
            .Where(list => list.Object.ActiveInHierarchy).SelectMany(list => list.data_list ?? []).OfType<rk.InvenSlot>();
    }

    // The hero beats a monster. Whatever that brings, he also finds two weapons, and somebody writes to him.
    void Find()
    {
        if (ServerHero.Field.Units.OfType<MonsterUnit>().Where(foe => foe.IsAlive).MinBy(ServerHero.GapTo) is { } foe)
            foe.Lose(foe.Hp, ServerHero);
        Change(player =>
        {
            player.Grant(Goods.Item(Weapon), new("FIELD"));
            player.Grant(Goods.Item(RareWeapon), new("FIELD"));
            SendLetter(player);
        });
        Play(1);
    }

    static List<ScrollView> Views() =>
    [
        .. World.FindComponents<ScrollView>().Where(view => view is { IsActiveAndEnabled: true, CanMoveVertically: true }
            && !view.Object.Path.StartsWith("UI_Default", StringComparison.Ordinal)),
    ];

    // Returns what a click would hit: the positions of the visible slots in each list, and the key or first text of their
    // records.
    static List<string> Slots() =>
    [
        .. from view in Views()
           from slot in view.Object.GetComponentsBelow<DataMapper>()
           where slot.Object.Parent!.GetComponent<GridMapper>().Alive()
           let at = Vector3.Transform(slot.Transform.Position, view.Object.Parent!.Transform.WorldToLocal)
           where Math.Abs(at.Y) < view.Panel.ViewHeight / 2
           let shown = (slot.data as IListedRecord)?.ListKey ?? slot.Object.GetComponentBelow<Label>().OrNull()?.text
           select $"{view.Object.Parent!.Name} {at.X:0} {at.Y:0}: {shown}",
    ];
}
