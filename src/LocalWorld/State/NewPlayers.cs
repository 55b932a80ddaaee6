using rk;

namespace Larkfield.LocalWorld;

/// What a life in the world begins with.
sealed class NewPlayers(Tables tables)
{
    static readonly Dictionary<string, long> Gifts = new() { ["GLD"] = 10_000, ["GEM"] = 100 };
    static readonly TimeSpan MailTime = TimeSpan.FromDays(30);

    public Player Make(Progress progress, string pid, int worldId, string name)
    {
        var now = DateTimeOffset.UtcNow.ToUnixTimeSeconds();
        var player = new Player { UserSeq = progress.NextSeq(), Pid = pid, WorldId = worldId, Name = name, CreatedAt = now, Resources = new(Gifts) };
        foreach (var resource in tables.Of<UserResourceType>("USER_RESOURCE_TYPE"))
            player.Resources.TryAdd(resource.RESOURCE_TYPE!, resource.DEFAULT_VALUE);
        foreach (var hero in tables.Of<rk.Hero>("HERO").Where(hero => hero.GET_PLACE == "START"))
            player.Heroes.Add(new() { Seq = progress.NextSeq(), HeroIdx = hero.HERO_IDX, IsLeader = player.Heroes.Count == 0 });   // as long as there is no screen to choose on
        if (tables.Of<Npc>("NPC").Count > 0)
            player.Mails.AddRange(Letters(player).Select(mail =>
            {
                (mail.Seq, mail.SentAt, mail.ClosesAt) = (progress.NextSeq(), now, now + (long)MailTime.TotalSeconds);
                return mail;
            }));
        return player;
    }

    /// From the people of the first town.
    static Mail[] Letters(Player player) =>
    [
        new() { FromNpc = 3001, From = "옥이 할머니", Text = $"{player.Name}님, 종달마을에 온 것을 환영해요. 등불은 밤새 켜 둘게요.", Attachment = "GLD", Value = 3000 },
        new() { FromNpc = 3002, From = "보리", Text = "갓 끓인 수프예요. 식기 전에 드세요!", Attachment = "ITEM", Value = 10002, Count = 5 },
        new() { FromNpc = 3003, From = "두루", Text = "길 위에서는 깃털 하나가 열 걸음을 아껴 주지.", Attachment = "ITEM", Value = 10011, Count = 3 },
        new() { FromNpc = 3001, From = "옥이 할머니", Text = "하늘에서 떨어진 조각을 주웠어요. 당신에게 더 어울리네요.", Attachment = "GEM", Value = 50 },
    ];
}
