using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;
using RC;

namespace Larkfield.Tests.Items.Forge;

public sealed class ForgeNewsTests : PlayTest
{
    [Fact]
    public void The_field_hears_of_a_masterpiece_but_not_of_new_options()
    {
        Enter("smith");
        var (name, seq) = Server.Store.Use(tx => tx.GetPlayer(UserSeq) is var player
            ? (player.Name, player.Get<Bag>().Items.First(owned => owned.ItemIdx == 16101).Seq) : default);

        Server.Call<item.change_random_option_res>(UserSeq, seq);
        Server.Call<item.item_masterpiece_res>(UserSeq, seq);
        Play(0.5);

        var news = Assert.Single(World.FindComponents<XUIBroadMessage>(), line => line.Object.ActiveInHierarchy);
        Assert.Equal($"<{name}>님께서 명품화로 [첫 아침의 검]을 획득하였습니다.", Read(news.Object.GetComponentBelow<Label>()!.Object.Path));
    }
}
