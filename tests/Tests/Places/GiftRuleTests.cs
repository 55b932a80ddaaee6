using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Places;

public sealed class GiftRuleTests : WorldTest
{
    const int Oki = 3001, Duru = 3003, LampOil = 10102, Feather = 10011;

    rk.InvenSlot Gift(int itemIdx, int count)
        => new()
        {
            ITEM_SEQ = Read(player => player.Get<Bag>().Items.First(item => item.ItemIdx == itemIdx).Seq), DONATE_CNT = count
        };

    npc.donate_item_res Give(int npcIdx, params rk.InvenSlot[] gifts) => Server.Call<npc.donate_item_res>(UserSeq, npcIdx, gifts);
    long Owned(int itemIdx) => Read(player => player.Get<Bag>().CountOf(itemIdx));

    [Fact]
    public void A_gift_raises_the_rank_brings_presents_and_holds_after_a_restart()
    {
        Change(player => player.Grant(Goods.Item(LampOil, 12), new("TEST")));
        var power = Read(player => HeroCalls.Power(player, player.MainHero));
        var reply = Give(Oki, Gift(LampOil, 7));
        Assert.Equal(power + 10, reply.newBattlePower);
        Assert.Equal((287, 2), (reply.npc_pt, reply.reward_map![Feather]));

        Local.Restart();
        var known = Server.Call<npc.get_user_npc_res>(UserSeq, Oki).user_npc!;
        Assert.Equal((3, 37, 5), (known.RANK, known.EXP, Owned(LampOil)));
    }

    [Fact]
    public void What_cannot_be_given_costs_nothing()
    {
        Change(player => player.Grant(Goods.Item(LampOil, 12), new("TEST")));
        Change(player => player.Grant(Goods.Item(Feather), new("TEST")));
        var one = Gift(LampOil, 1);
        (int Npc, rk.InvenSlot[] Gifts)[] refused =
        [
            (Duru, [one]), (Oki, []), (Oki, [one, one, one, one, one, one]), (Oki, [Gift(LampOil, 13)]),
            (Oki, [Gift(LampOil, -1)]),
            (Oki, [Gift(LampOil, 7), Gift(LampOil, 7)]), (Oki, [one, Gift(Feather, 1)]),
            (Oki, [new() { ITEM_SEQ = 1, DONATE_CNT = 1 }]),
        ];
        Assert.All(refused, attempt => Assert.Throws<CallError>(() => Give(attempt.Npc, attempt.Gifts)));

        Change(player => player.Grant(new("NPC_EXP", int.MaxValue, Oki), new("TEST")));
        var known = Server.Call<npc.get_user_npc_res>(UserSeq, Oki).user_npc!;
        Assert.Equal((10, 0), (known.RANK, known.EXP));
        Assert.Throws<CallError>(() => Give(Oki, one));
        Assert.Equal(12, Owned(LampOil));
    }
}
