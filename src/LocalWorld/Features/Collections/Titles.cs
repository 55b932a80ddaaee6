using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The title that each hero wears. A hero can wear only titles earned through achievements and
/// quests.</summary>
[Saved("titles")]
sealed class Titles : PlayerState
{
    /// <summary>The title of each hero, by HERO_SEQ.</summary>
    public SortedDictionary<long, int> Worn { get; } = [];

    public int Of(Hero hero) => Worn.GetValueOrDefault(hero.Seq);

    [Handler]
    static unit.set_unit_title_res Wear(Call call, int titleIdx)
    {
        var (player, title) = (call.Player, call.Tables.Get<Title>(titleIdx));
        if (player.MainHero is not { } hero || !IsEarned(player, title))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        player.Get<Titles>().Worn[hero.Seq] = titleIdx;
        player.RefreshSheet();
        return new() { _0 = true };
    }

    [Handler]
    static unit.relieve_unit_title_res TakeOff(Call call)
    {
        var player = call.Player;
        if (player.MainHero is { } hero && player.Get<Titles>().Worn.Remove(hero.Seq))
            player.RefreshSheet();
        return new() { _0 = true };
    }

    static bool IsEarned(Player player, Title title) => title.CONDITION_TYPE switch
    {
        "ACHIEVEMENT" => player.Get<AchievementLog>().HasTaken(title.CONDITION_IDX, title.CONDITION_ORDER),
        "QUEST" => IsQuestDone(player, title),
        _ => false,
    };

    static bool IsQuestDone(Player player, Title title) => player.Meets(new()
    {
        CHECK_TYPE = "QUEST", CHECK_VALUE = title.CONDITION_IDX, CHECK_VALUE_2 = title.CONDITION_ORDER, CHECK_STATUS = "DONE",
    });

    [Answers]
    static void Show(Player player, SheetWanted sheet)
    {
        var title = player.Read<Titles>().Of(sheet.Hero);
        sheet.Changes.Add(made => made with { Title = title });
    }
}
