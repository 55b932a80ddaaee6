using RC;

namespace Larkfield;

// The heroes' talents. Each hero has three talent pages to switch between. On each page, he can choose one of three
// talents per tier.
public partial class UnitDataManager
{
    public const int TALENT_NUM = 3, PAGE_NUM = 3;

    // The talent pages by the hero's UNIT_SEQ.
    readonly Dictionary<long, rk.UnitTalentPageDic> dicTalent = [];

    // The saved talents of all heroes, by TALENT_IDX.
    readonly Dictionary<int, rk.UnitTalent> dicTalent2 = [];

    public void loadUnitTalent(Action? cb, Action? failed = null)
        => unit.get_unit_talent_list(Server, OnReply<unit.get_unit_talent_list_res>(reply =>
    {
        createTalentDic(reply.list ?? []);
        ForgetStats();
        onUnitTalentUpdate.Raise();
        cb?.Invoke();
    }, failed));

    public void createTalentDic(rk.UnitTalent[] list)
    {
        dicTalent.Clear();
        dicTalent2.Clear();
        var tiers = MainDataProvider.getTalentConditionProvider();
        foreach (var talent in list)
        {
            dicTalent2[talent.TALENT_IDX] = talent;
            if (getUnitInfo(talent.UNIT_SEQ) is { } hero
                && tiers?.getInfoByTalentIdx(hero.HERO_IDX, talent.TALENT_IDX) is { } tier)
                Place(talent, GroupOf(hero, talent.PAGE_NUM, tier));
        }
        foreach (var hero in dicUnit.Values)
            AddMissingPages(hero, tiers?.getListByHeroIdx(hero.HERO_IDX) ?? []);
        foreach (var page in dicTalent.Values.SelectMany(pages => pages.DIC!.Values))
            foreach (var group in page.DIC!.Values)
                AddMissingChoices(group);
    }

    SortedDictionary<int, rk.UnitTalentLevelDic> PagesOf(rk.UnitInfo hero)
    {
        if (!dicTalent.TryGetValue(hero.UNIT_SEQ, out var pages))
            dicTalent[hero.UNIT_SEQ] = pages = new() { DIC = [] };
        return pages.DIC!;
    }

    // Finds the talent tier in a page. Creates the page and the tier if they don't exist.
    rk.UnitTalentGroup GroupOf(rk.UnitInfo hero, int pageNum, rk.TalentCondition tier)
    {
        var pages = PagesOf(hero);
        pages.TryAdd(pageNum, new() { DIC = [] });
        var groups = pages[pageNum].DIC!;
        if (!groups.TryGetValue(tier.LEVEL_IDX, out var group))
            groups[tier.LEVEL_IDX] = group = new()
            {
                USER_SEQ = hero.USER_SEQ,
                UNIT_SEQ = hero.UNIT_SEQ,
                PAGE_NUM = pageNum,
                TALENT_COND = tier,
                UNIT_TALENT_LIST = new(TALENT_NUM),
            };
        return group;
    }

    static void Place(rk.UnitTalent talent, rk.UnitTalentGroup group)
    {
        talent.ORG_LEVEL = talent.LEVEL;
        talent.TALENT_GROUP = group;
        var (choices, tier) = (group.UNIT_TALENT_LIST!, group.TALENT_COND!);
        var at = talent.TALENT_IDX == tier.TALENT1_IDX ? 0
            : talent.TALENT_IDX == tier.TALENT2_IDX && choices.Count >= 2 ? 1
            : choices.Count;
        choices.Insert(at, talent);
    }

    void AddMissingPages(rk.UnitInfo hero, List<rk.TalentCondition> tiers)
    {
        var pages = PagesOf(hero);
        if (pages.Count >= PAGE_NUM)
            return;
        for (var pageNum = 1; pageNum <= PAGE_NUM; pageNum++)
        {
            if (!pages.TryAdd(pageNum, new() { DIC = [] }))
                continue;
            foreach (var tier in tiers)
            {
                var group = GroupOf(hero, pageNum, tier);
                group.UNIT_TALENT_LIST!.AddRange(Columns(tier).Select(talent => Unlearned(group, talent)));
            }
        }
    }

    // Completes a tier with the talents that the server didn't send because the hero hasn't learned them.
    static void AddMissingChoices(rk.UnitTalentGroup group)
    {
        var (choices, columns) = (group.UNIT_TALENT_LIST!, Columns(group.TALENT_COND!));
        if (choices.Count >= TALENT_NUM)
            return;
        choices.AddRange([.. columns.Where(idx => idx != 0 && !choices.Exists(talent => talent.TALENT_IDX == idx))
            .Select(idx => Unlearned(group, idx))]);
        for (var column = 0; column < TALENT_NUM; column++)
            if (columns[column] == 0)
                choices.Insert(Math.Min(column, choices.Count), new());
    }

    static int[] Columns(rk.TalentCondition tier) => [tier.TALENT1_IDX, tier.TALENT2_IDX, tier.TALENT3_IDX];

    static rk.UnitTalent Unlearned(rk.UnitTalentGroup group, int talent_idx) => new()
    {
        USER_SEQ = group.USER_SEQ,
        UNIT_SEQ = group.UNIT_SEQ,
        PAGE_NUM = group.PAGE_NUM,
        TALENT_IDX = talent_idx,
        TALENT_GROUP = group,
    };

    public rk.UnitTalentLevelDic? getUnitTalentGroupByPage(long unitSeq, int page)
        => dicTalent.GetValueOrDefault(unitSeq)?.DIC!.GetValueOrDefault(page);

    public bool IsTalentActivated(int talent_idx) => dicTalent2.GetValueOrDefault(talent_idx)?.LEVEL > 0;
}
