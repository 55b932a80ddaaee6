using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Items.Forge;

/// <summary>Tests which items each forge mode accepts as target and as material, and the reasons shown for the
/// others.</summary>
public sealed class EligibilityTests : StartTest
{
    long lastSeq = 900_000;

    // Returns a copy of one of the player's items. It has its own `ITEM_SEQ`, so it doesn't count as equipped.
    rk.UserItem Like(int itemIdx, Action<rk.UserItem>? change = null)
    {
        var copy = MainDataManager.itemMgr!.getUserItemInfoByItemIdx(itemIdx)!.clone();
        copy.ITEM_SEQ = ++lastSeq;
        change?.Invoke(copy);
        return copy;
    }

    [Fact]
    public void Each_mode_takes_what_fits_and_tells_why_the_rest_does_not()
    {
        StartAs("smith");
        var items = MainDataManager.itemMgr!;
        var (sword, mythic) = (Like(11101), items.getUserItemInfoByItemIdx(16101)!);
        var (grown, locked) = (Like(11101, ui => ui.LEVEL = 10), Like(11101, ui => ui.LOCKED_YN = "Y"));
        var worn = items.getUserItemListByItemIdx(11101)!.Find(ui => ui.IN_EQUIP_SET)!;
        (string Mode, rk.UserItem? Target, rk.UserItem Item, string Objection)[] cases =
        [
            ("LEVELUP", null, locked, ""),
            ("LEVELUP", null, Like(10111), "레벨업이 불가능한"),
            ("LEVELUP", sword, sword, ""),
            ("LEVELUP", sword, grown, ""),
            ("LEVELUP", sword, locked, "잠금 상태"),
            ("LEVELUP", sword, worn, "장착된"),
            // `grown` is already at its highest level, so the material doesn't matter.
            ("LEVELUP", grown, locked, ""),
            ("GRADE", null, sword, "레벨이 부족합니다.\n(10 레벨 장비만"),
            ("GRADE", grown, mythic, "더 이상 승급할"),
            ("GRADE", grown, Like(10121), ""),
            ("GRADE", grown, Like(10111), "승급 재료로"),
            ("TIER", null, sword, ""),
            ("TIER", null, Like(11101, ui => ui.TIER = 3), "승급을 통해서"),
            ("TIER", null, Like(16101, ui => ui.TIER = ui.MAX_TIER), "더 이상 강화를"),
            ("TRANSMISSION", sword, Like(11101, ui => ui.TIER = 2), ""),
            ("TRANSMISSION", sword, grown, "메인 장비보다"),
            ("TRANSMISSION", sword, Like(11101, ui => ui.TIER = 11), "메인 장비의 최대"),
            ("TRANSMISSION", sword, Like(12101, ui => ui.TIER = 2), "이름이 동일한"),
            ("CHANGE", null, mythic, ""),
            ("CHANGE", null, sword, "길손의 검은 옵션변경이"),
            ("MASTERPIECE", null, mythic, ""),
            ("MASTERPIECE", null, Like(16101, ui => ui.TIER = 9), "강화가 부족합니다."),
            ("FUSION", null, Like(16101, ui => ui.FUSION_LV = 5), "더 이상 융합할"),
            ("FUSION", mythic, Like(16121), ""),
            ("FUSION", mythic, Like(16101), "융합 재료로"),
            ("COLLECTION", null, Like(10601), "펫, 탈것은"),
            ("COLLECTION", Like(10501), Like(10511), ""),
            // This is the best costume, so it can't be combined any further.
            ("COLLECTION", null, Like(10501, ui => ui.ITEM_IDX = 27511), "더 이상 합성할"),
            ("RUNE", null, Like(10411), "[크리스탈]은 [크리스탈]탭에서만"),
            ("CRYSTAL", Like(10411), Like(10421), ""),
        ];
        Assert.All(cases, each =>
        {
            MakeComposeParent.tabName = each.Mode;
            MakeComposeParent.setMainTarget(each.Target);
            Assert.Equal(each.Objection == "", each.Item.IS_AVAIL);
            Assert.Equal(each.Objection == "", each.Item.POPUP_MSG == "");
            Assert.StartsWith(each.Objection, each.Item.POPUP_MSG);
        });
        MakeComposeParent.setMainTarget(null);
        Assert.True(items.CheckSmeltByType("MASTERPIECE"));
    }
}
