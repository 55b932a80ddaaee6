using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text.Json;
using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.RandomPlay;

/// <summary>Does what quest steps require. Anything that costs items or money uses the client's real calls, so that it
/// fails if something is missing. Fights and companions are only simulated, because other tests cover them.</summary>
sealed class ErrandHands(Func<LocalWorldServer> server, long userSeq, Random random)
{
    // The loot of simulated fights: the common drops of the monsters in the meadow.
    static readonly int[] finds = [10101, 10102, 10111, 12101];

    static readonly Dictionary<string, Type> deeds = typeof(Deed).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Deed)))
        .ToDictionary(type => JsonNamingPolicy.SnakeCaseUpper.ConvertName(type.Name));

    LocalWorldServer Server => server();

    /// <summary>Why the server rejected the last call.</summary>
    public string Refusal { get; private set; } = "";

    T Read<T>(Func<LocalWorld.Player, T> read) => Server.Store.Use(tx => read(tx.GetPlayer(userSeq)));

    /// <summary>Makes a call. Returns false if the server rejects it.</summary>
    public bool Try<TReply>(params object?[] arguments) where TReply : struct => Try(() => Server.Call<TReply>(userSeq, arguments));

    bool Try(Action act)
    {
        try
        {
            act();
            return true;
        }
        catch (CallError error)
        {
            Refusal = error.Text ?? $"{RkErrors.ErrString.GetValueOrDefault(error.Code)} ({error.Code})";
            return false;
        }
    }

    void Change(Action<LocalWorld.Player> change) => Server.Store.Use(tx => change(tx.GetPlayer(userSeq)));

    public bool GoTo(int stage, int quest = 0)
        => stage <= 0 || Read(player => player.Stage) == stage || Try<user.enter_field_res>(stage, quest);

    /// <summary>Takes one step towards meeting a quest condition, for example by hunting.</summary>
    public void Meet(rk.Quest step, rk.QuestCondition row)
    {
        switch (row.CONDITION_TYPE)
        {
            case "MOB" or "MOB_CATEGORY" or "ITEM":
                Hunt(step, row);
                break;
            case "STAGE":
                Win(row.CONDITION_IDX, step.QUEST_IDX);
                break;
            case "ADMITTED" when row.CONDITION_IDX is < 1402 or > 1405:   // guilds fight at their hours
                GoTo(row.CONDITION_IDX, step.QUEST_IDX);
                break;
            case "SUB_QUEST_HAVE" or "DAILY_QUEST_HAVE":
                var wanted = row.CONDITION_TYPE.Split('_')[0];
                foreach (var quest in Quests().Where(quest => quest.QUEST_TYPE == wanted))
                    Try<quest.recieve_quest_res>(quest.QUEST_IDX, 1);
                break;
            case "CHANGED_SET":
                var (hero, set) = Read(player => (player.MainHero!.Seq, player.Get<Bag>().ActiveSet(player.MainHero!)));
                Try<unit.update_equip_set_res>(hero, set == 1 ? 2 : 1);
                break;
            case "JOINED_GUILD" or "FOUNDED_GUILD":
                Try(() => Change(player => LocalWorld.Guilds.Found(player, $"모임{random.Next(1000)}", LocalWorld.Guild.OpenToAll)));
                break;
            default:
                if (!UseItems(row) && deeds.GetValueOrDefault(row.CONDITION_TYPE!) is { } deed)
                    Change(player => player.Did(Make(deed, row.CONDITION_IDX)));
                break;
        }
    }

    public List<rk.Quest> Quests() => Server.Store.Use(tx => tx.Tables.All<rk.Quest>().Where(row => row.QUEST_ORDER == 1).ToList());

    static Deed Make(Type type, int idx)
    {
        var deed = (Deed)RuntimeHelpers.GetUninitializedObject(type);
        var key = type.GetProperties().FirstOrDefault(property => property.Name.EndsWith("Idx", StringComparison.Ordinal));
        type.GetField($"<{key?.Name}>k__BackingField", BindingFlags.NonPublic | BindingFlags.Instance)?.SetValue(deed, idx);
        return deed;
    }

    // Simulates killing a monster in the step's stage, if there is one.
    void Hunt(rk.Quest step, rk.QuestCondition row)
    {
        if (!GoTo(step.LOC_TARGET_IDX, step.QUEST_IDX))
            return;
        Change(player =>
        {
            var tables = player.Tx.Tables;
            var rows = tables.Where((rk.QuestCondition other) => (other.QUEST_IDX, other.QUEST_ORDER), (step.QUEST_IDX, step.QUEST_ORDER))
                .Where(other => row.CONDITION_TYPE == "ITEM" ? other.CHECK_TYPE == "CHG" : other == row).ToList();
            var prey = tables.All<rk.StageMonster>().Where(monster => monster.STAGE_IDX == player.Stage
                && (monster.QUEST_IDX == 0 || monster.QUEST_IDX == step.QUEST_IDX && monster.QUEST_ORDER == step.QUEST_ORDER)
                && rows.Exists(wanted => wanted.CONDITION_IDX == (wanted.CONDITION_TYPE == "MOB" ? monster.MOB_IDX
                    : tables.Get<rk.Monster>(monster.MOB_IDX).MOB_CATEGORY_IDX))).ToList();
            if (prey.Count == 0)
                Refusal = $"{player.Stage} has no monster for {row.CONDITION_VALUE}.";
            else
                player.Did(new Killed(prey[random.Next(prey.Count)].MOB_IDX, player.Stage));
        });
    }

    // Simulates playing a stage, and wins three times out of four. Raises the same events as a real match.
    void Win(int stage, int quest)
    {
        var mode = Server.Store.Use(tx => tx.Tables.All<rk.Dungeon>().Where(row => row.STAGE_IDX == stage)
            .Select(row => ("DUNGEON", row.DUNGEON_IDX, row.TRY_CNT_IDX)).Concat(tx.Tables.All<rk.Raid>()
            .Where(row => row.STAGE_IDX == stage).Select(row => ("RAID", row.RAID_IDX, row.TRY_CNT_IDX))).FirstOrDefault());
        var isIn = mode == default ? Try<user.enter_field_res>(stage, quest) : Try(() => Change(player =>
        {
            player.Ask(new MatchWanted(new(mode.Item1, mode.Item2, stage, SideSize: 4)));
            if (!player.IsSentTo(stage))
                player.Entries(mode.Item3).Use();
            player.Admit(stage);
        }));
        if (isIn)
            Change(player => player.Did(new StageEnded(stage, new(random.Next(4) > 0, 60, 0, 0, 0, 1))));
    }

    // Tries the items in the bag in random order, like a player who doesn't read instructions. Returns false if the
    // condition doesn't require items.
    bool UseItems(rk.QuestCondition row)
    {
        var (hero, items) = Read(player => (player.MainHero!, player.Get<Bag>().Items
            .Where(item => item.HeroIdx == player.MainHero!.HeroIdx && item.Place != Item.InUse)
            .Select(item => (item.Seq, item.Slots, Row: player.Get<Bag>().RowOf(item))).OrderBy(_ => random.Next()).ToList()));
        var tables = Server.Store.Use(tx => tx.Tables);
        switch (row.CONDITION_TYPE)
        {
            case "EQUIPPED":
                return Any(items.Where(item => row.CONDITION_IDX == 0 || item.Row.ITEM_IDX == row.CONDITION_IDX),
                    item => Try<item.attach_item_to_unit_res>(hero.Seq, item.Seq, item.Row.IsCollection ? Bag.CollectionSet : 1));
            case "GAVE_GIFTS":
                return Any(items.Where(item => item.Row.NPC_PT > 0), item => Try<npc.donate_item_res>(3001,
                    new[] { new rk.InvenSlot { ITEM_SEQ = item.Seq, DONATE_CNT = 1 } }));
            case "OFFERED":
                return Any(items.Where(item => !string.IsNullOrEmpty(item.Row.TRADE_COST_TYPE)),
                    item => Try<trade.register_trade_item_res>(item.Seq, 1, Math.Max(1, item.Row.TRADE_COST_MIN_VALUE)));
            case "BREWED":
                return Any(items.Where(item => item.Row.ITEM_CATEGORY2 == "CRYSTAL").GroupBy(item => item.Row.GRADE),
                    same => Try<item.alchemy_res>(same.First().Row.ITEM_IDX, same.Take(3).ToDictionary(item => item.Seq, _ => 1),
                        "CRYSTAL"));
            case "CRYSTAL_SET":
                return Any(from gear in items from socket in gear.Slots where socket.Index >= 0
                           from crystal in items where crystal.Row.ITEM_CATEGORY2 == "CRYSTAL" select (socket, crystal),
                    pair => Try<item.attach_crystal_to_item_res>(pair.socket.Seq, pair.crystal.Seq));
            case "SEAL_MADE":
                return Any(tables.All<rk.Recipe>().Where(recipe => recipe is { RECIPE_TYPE: "UNIQ_PASSIVE", TIER: 1 }),
                    recipe => Try<unit.make_uniq_passive_res>(recipe.ITEM_IDX));
            case "STONE_LIT":
                return Any(tables.All<rk.AwStone>(), stone => Try<unit.set_aw_stone_stat_res>(hero.Seq, new[] { stone.AWAKENING_IDX }));
            case "FORGED":
                return Any(from gear in items from food in items
                           where gear.Row is { AVAIL_LEVELUP: "Y", IsCollection: false } && gear.Seq != food.Seq
                               && food.Row.LEVELUP_MAT == "Y"
                           select (gear, food),
                    pair => Try<item.item_levelup_res>(pair.gear.Seq, new Dictionary<string, Dictionary<long, int>>
                    {
                        [pair.food.Row.STACK_TYPE ?? ""] = new() { [pair.food.Row.IsStack ? pair.food.Row.ITEM_IDX : pair.food.Seq] = 1 },
                    }));
            case "FORGED_CHANGE":
                return Any(items.Where(item => item.Row.AVAIL_CHANGE_OPTION == "Y"), item => Try<item.change_random_option_res>(item.Seq));
            case "FORGED_TRANSMISSION":
                return Any(from to in items from giver in items where to.Row == giver.Row && to.Seq != giver.Seq select (to, giver),
                    pair => Try<item.tier_transmission_res>(pair.to.Seq, pair.giver.Seq));
            case "FORGED_MASTERPIECE":
                return Any(items.Where(item => item.Row.GRADE >= 6), item => Try<item.item_masterpiece_res>(item.Seq));
            case "FORGED_FUSION":
                return Any(from gear in items where gear.Row.AVAIL_FUSION == "Y" from one in items where one.Row.FusionKind == "ANCIENT"
                           from other in items where other.Row.FusionKind == "SEAL" select (gear, one, other),
                    set => Try<item.item_fusion_res>(set.gear.Seq, new[] { set.one.Seq, set.other.Seq }));
            default:
                return false;
        }
    }

    // Tries the choices until one succeeds. If none does, gives the player gold and an item, so that a later attempt
    // may succeed.
    bool Any<T>(IEnumerable<T> choices, Predicate<T> use)
    {
        if (!choices.Take(50).Any(choice => use(choice)))
            Change(player =>
            {
                player.Grant(new("GLD", 20_000), new("FIELD"), WhenFull.Drop);
                player.Grant(Goods.Item(finds[random.Next(finds.Length)]), new("FIELD"), WhenFull.Drop);
            });
        return true;
    }

    /// <summary>Sells or uses up a random item, even if the player still needs it.</summary>
    public void Waste()
    {
        var items = Read(player => player.Get<Bag>().Items.Where(item => item.HeroIdx == player.MainHero!.HeroIdx
            && item.Place != Item.InUse).Select(item => (item.Seq, item.Count)).ToList());
        if (items.Count == 0)
            return;
        var (seq, count) = items[random.Next(items.Count)];
        switch (random.Next(8))
        {
            case < 3:
                Try<item.sell_item_res>(seq, count);
                break;
            case 3:
                Try<trade.register_trade_item_res>(seq, 1, 1000);
                break;
            case 4:
                Try<item.use_item_res>(seq);
                break;
            default:
                string[] uses = ["FORGED", "BREWED", "GAVE_GIFTS", "SEAL_MADE", "FORGED_FUSION", "FORGED_TRANSMISSION"];
                UseItems(new() { CONDITION_TYPE = uses[random.Next(uses.Length)] });
                break;
        }
    }
}
