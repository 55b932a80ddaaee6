using vq;

namespace Larkfield.LocalWorld.Battle;

/// <summary>The other heroes of the story, who help the player against a boss. The server controls them with the same
/// commands that a client sends.</summary>
sealed class Allies(Field field)
{
    const int BetweenThoughts = 500;
    const float Sight = 40;

    readonly List<HeroUnit> heroes = [];

    /// <summary>Adds the prologue's other heroes, who fight beside the player's own.</summary>
    public void Join(HeroUnit player)
    {
        if (heroes.Count > 0)
            return;
        var others = field.Content.BorrowedGear.Select(gear => gear.Key).Where(hero => hero != player.Sheet.HeroIdx);
        foreach (var (heroIdx, spot) in others.Zip(field.Stage.Own.ALLIES))
        {
            var name = field.Content.HeroNames.GetValueOrDefault(heroIdx, "");
            var plain = HeroSheet.Plain(field.Content, 0, name, heroIdx, player.Level);
            var sheet = plain with { Gear = [.. field.Content.BorrowedGear[heroIdx]] };
            heroes.Add(field.Enter(sheet, new(field.Stage.SpotOf(spot), player.Camp), null));
        }
    }

    public void Step()
    {
        if (field.Now % BetweenThoughts != 0)
            return;
        foreach (var hero in heroes)
            if (hero.IsAlive && hero.Target is not { IsAlive: true } && hero.NearestFoe(Sight) is { } foe)
                hero.Obey(new CMsgSetTrackTarget { ObjId = hero.Id, TargetId = foe.Id });
    }
}
