using rk;

namespace Larkfield.LocalWorld;

// Story items: a main quest gives them as rewards and needs them in a later step, such as the two materials for the
// first fusion. Until then they can't be sold or used up for anything else. A player who still lacks one, for example
// after changing heroes, gets a replacement.
public sealed partial class QuestLog
{
    /// <summary>Rejects the call if the player would lose items that he still needs for a story quest. Quest conditions
    /// of the type `use` don't count, because the call itself fulfils them.</summary>
    public void MustSpare(Item item, int count, string? use = null)
    {
        if (IsTool(item, count, use))
            throw new CallError(ERR_CODE_ITEM_NO_ITEM_INFO,
                $"이야기에 아직 쓸 데가 있는 물건입니다. [{Player.Get<Bag>().RowOf(item).ITEM_NAME}]");
    }

    /// <summary>Whether the player needs this item for an open story quest, and would have too few after losing `count`
    /// of them. Quest conditions of the type `use` don't count, because this loss can fulfil them.</summary>
    public bool IsTool(Item item, int count = 1, string? use = null)
    {
        var needed = Held.Values.Where(IsOpenStory).SelectMany(held => ToolsFor(held, ConditionsFrom(held, held.Order)
            .Where(row => row.CONDITION_TYPE != use))).Where(tool => tool.Idx == item.ItemIdx).Sum(tool => tool.Amount);
        return needed > 0 && CountOwned(item.ItemIdx) - count < needed || IsLastToForge(item);
    }

    // Whether a story quest will ask the player to level up gear, and this is the only piece he has left.
    bool IsLastToForge(Item item)
    {
        var bag = Player.Get<Bag>();
        return Held.Values.Where(IsOpenStory).Any(held => ConditionsFrom(held, held.Order).Any(row => row.CONDITION_TYPE == "FORGED"))
            && CanLevelUp(item) && !bag.Items.Any(other => other != item && other.HeroIdx == item.HeroIdx && CanLevelUp(other));

        bool CanLevelUp(Item owned) => owned.Place != Item.InUse && bag.RowOf(owned) is { ITEM_CATEGORY2: "EQUIP", AVAIL_LEVELUP: not "N" };
    }

    /// <summary>Gives the main hero replacements for missing story items that the current step of a quest needs, if his
    /// level is high enough for it. Does so at most once a day.</summary>
    public void ReplaceTools(int questIdx)
    {
        var today = Morning.DayOf(Tx);
        if (!Held.TryGetValue(questIdx, out var held) || !IsOpenStory(held) || Player.MainHero is not { } hero
            || held.ReplacedOn.GetValueOrDefault(hero.HeroIdx) == today || !IsStrongEnough(held))
            return;
        var uses = ConditionsOf(Tx.Tables, questIdx, held.Order).Where(row => CountOf(held, row) < row.GOAL).ToList();
        var missing = ToolsFor(held, uses).FindAll(tool => uses.Exists(use => CountFor(use, tool) < NeededFor(use, tool)));
        if (missing.Count == 0)
            return;
        held.ReplacedOn[hero.HeroIdx] = today;
        Pay(missing, StepOf(Tx.Tables, questIdx, held.Order)!, withNews: true);
    }

    // Returns how many of a story item a condition takes. The story gives exactly the materials of one seal, but those of
    // the masterpiece and the fusion together.
    long NeededFor(QuestCondition use, Goods tool) => use.CONDITION_TYPE switch
    {
        "SEAL_MADE" => tool.Amount,
        "FORGED_MASTERPIECE" => InCheapest("MASTERPIECE", tool.Idx),
        "FORGED_FUSION" => InCheapest("FUSION", tool.Idx),
        "FORGED_TRANSMISSION" => Tx.Tables.Number("TRANSMISSION_MATERIAL_CNT"),
        _ => 1,
    };

    // Returns how many items the main hero has that serve as this story item. Its masterpiece does, too, unless he still has to
    // make one.
    long CountFor(QuestCondition use, Goods tool)
        => CountOwned(tool.Idx) + (use.CONDITION_TYPE == "FORGED_MASTERPIECE" ? 0 : CountOwned(MasterpieceOf(tool.Idx)));

    // Returns what the forge can make of a weapon, or 0.
    int MasterpieceOf(int itemIdx) => Tx.Tables.Where((Recipe row) => row.MATERIAL1_IDX, itemIdx)
        .FirstOrDefault(row => row.RECIPE_TYPE == "MASTERPIECE")?.ITEM_IDX ?? 0;

    int InCheapest(string type, int itemIdx) => CountsIn(type, itemIdx).DefaultIfEmpty(1).Min();

    // Returns how many of an item each recipe of this type takes that takes any.
    IEnumerable<int> CountsIn(string type, int itemIdx) => Tx.Tables.Where((Recipe row) => row.RECIPE_TYPE, type)
        .SelectMany(row => row.Materials()).Where(material => material.ItemIdx == itemIdx).Select(material => material.Count);

    static bool IsOpenStory(QuestProgress held) => held is { Type: "MAIN", Status: Open };

    IEnumerable<QuestCondition> ConditionsFrom(QuestProgress held, int order)
    {
        for (; StepOf(Tx.Tables, held.QuestIdx, order) != null; order++)
            foreach (var row in ConditionsOf(Tx.Tables, held.QuestIdx, order))
                if (order > held.Order || CountOf(held, row) < row.GOAL)
                    yield return row;
    }

    // Returns the items from earlier steps of the quest that the player needs to meet `conditions`.
    List<Goods> ToolsFor(QuestProgress held, IEnumerable<QuestCondition> conditions)
    {
        var uses = conditions.ToList();
        return uses.Count == 0 ? [] :
        [
            .. Enumerable.Range(1, held.Order - 1).SelectMany(order => RewardsOf(held.QuestIdx, order))
                .Where(reward => reward.REWARD_TYPE == Goods.ItemType)
                .Select(reward => Gear.Fitted(Player, Goods.From(reward, Player.MainHero?.Level ?? 1)))
                .Where(tool => Tx.Tables.Find<rk.Item>(tool.Idx) is { } item && uses.Exists(use => Serves(item, use))),
        ];
    }

    bool Serves(rk.Item item, QuestCondition use) => use.CONDITION_TYPE switch
    {
        "EQUIPPED" => use.CONDITION_IDX == 0 ? item.ITEM_CATEGORY2 == "EQUIP" : item.ITEM_IDX == use.CONDITION_IDX,
        "GAVE_GIFTS" => item.NPC_PT > 0,
        "OFFERED" => !string.IsNullOrEmpty(item.TRADE_COST_TYPE),
        "BREWED" => item.ITEM_CATEGORY2 == "CRYSTAL",
        "CRYSTAL_SET" => item.ITEM_CATEGORY2 == "CRYSTAL" || item is { ITEM_TYPE: "WEAPON", C_SCK_CNT_MIN: > 0 },
        "SEAL_MADE" or "STONE_LIT" => item.ITEM_TYPE == "MATERIAL",
        "FORGED_CHANGE" => false,   // only costs gold
        // Not the weapon: without it, the condition counts as met.
        "FORGED_TRANSMISSION" => item.ITEM_IDX == Tx.Tables.Number("TRANSMISSION_MATERIAL_IDX"),
        "FORGED_FUSION" => item.ITEM_TYPE == "WEAPON" || CountsIn("FUSION", item.ITEM_IDX).Any(),
        var type => type?.StartsWith("FORGED", StringComparison.Ordinal) == true && item.ITEM_TYPE is "WEAPON" or "MATERIAL",
    };

    // Returns how many of an item the main hero has, including worn and locked ones.
    long CountOwned(int itemIdx) => Player.Get<Bag>().Items
        .Where(item => item.ItemIdx == itemIdx && item.HeroIdx == Player.MainHero?.HeroIdx).Sum(item => (long)item.Count);
}
