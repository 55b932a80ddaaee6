using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Items;

public class PotionTests : BagPlayTest
{
    const int Tea = 10001;

    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time };
    protected override void OnWorldStep() => time.Advance();

    void KeepHurt() => ServerHero.Lose(Math.Max(0, ServerHero.Hp - ServerHero.HpMax / 5), null);

    [Fact]
    public void A_slow_server_stops_neither_the_hero_nor_his_potion()
    {
        Enter("veteran");
        Settle();
        var (count, calls, isAwake) = (Held(Tea).ITEM_CNT, 0, new TaskCompletionSource());
        Switches.OnCall = method => calls += method == "item.use_item" ? 1 : 0;
        Hold(Key.D4, 0.1);
        Hold(Key.D4, 0.1);
        Assert.Single(World.FindComponents<Label>(), label => label.text == "생명력이 가득 차 있습니다.");
        PopupManager.CloseToast();
        KeepHurt();
        Switches.Next(new() { Method = "item.use_item", After = isAwake.Task });
        IsReplyHeldBack = true;
        Input.Post(new(InputKind.KeyDown, Key: Key.W));
        Play(0.5);
        Hold(Key.D4, 0.1);
        var position = ServerHero.Position;
        Play(1);
        Assert.True(LocalWorld.Battle.Flat.Distance(position, ServerHero.Position) > 2, "The potion stopped the hero.");
        Hold(Key.D4, 0.1);
        Input.Post(new(InputKind.KeyUp, Key: Key.W));
        isAwake.SetResult();
        PlayUntil(() => Held(Tea).ITEM_CNT < count, "potion");
        IsReplyHeldBack = false;
        Settle();
        Assert.Equal((1, count - 1), (calls, Held(Tea).ITEM_CNT));
        Assert.Equal("꿀차를 사용했습니다.", Read("ToastAlertPopup"));
    }

    [Theory]
    [InlineData("night:2", true)]
    [InlineData("meadow", false)]   // an open field, where other players fight on
    public void A_scene_that_stops_the_fight_stops_the_cooldown_too(string state, bool stopsFight)
    {
        Enter(state);
        OnServer(player => player.Grant(Goods.Item(Tea, 5), new("TEST")));
        PlayUntil(() => Owned.getPotionListByUseType("HEAL").Count > 0, "potions");
        var calls = 0;
        Switches.OnCall = method => calls += method == "item.use_item" ? 1 : 0;
        KeepHurt();
        Play(0.1);
        Hold(Key.D4, 0.1);
        PlayUntil(() => Held(Tea).ITEM_CNT == 4, "first potion");
        KBattleScript.SetCutSceneMode(true);
        Play(10);
        Assert.Equal(stopsFight, Owned.PotionCooldown > 0);
        KBattleScript.SetCutSceneMode(false);
        PlayUntil(() =>
        {
            KeepHurt();
            Hold(Key.D4, 0.1);
            return Held(Tea).ITEM_CNT == 3;
        }, "second potion", 10);
        Assert.Equal(2, calls);   // no refused call
    }
}
