namespace Larkfield.LocalWorld;

/// <summary>The latest event in a real player's game, such as a new level. Dolls comment on it in the chat.</summary>
[Saved("town_talk")]
sealed class TownTalk : WorldState
{
    // In seconds: the minimum time between two comments by dolls, the age at which an event is too old for a comment, and the
    // time until the same comment may be made again.
    const int Pause = 120, FreshFor = 60, Forgotten = 24 * 60 * 60;

    // The comments that dolls can make on each type of event. {0} is the name of the player who caused it.
    static readonly Dictionary<string, string[]> Lines = new()
    {
        [nameof(LevelReached)] =
        [
            "{0}님, 방금 키가 자란 것 같아요. 아니면 제 심지가 짧아졌거나.",
            "와, {0}님이 한 단계 올랐어요! 등불을 흔들 팔이 있어서 다행이에요.",
            "{0}님, 축하해요. 저는 태엽을 두 바퀴 더 감은 기분이에요.",
        ],
        [nameof(Died)] =
        [
            "{0}님, 괜찮아요? 저도 어제 심지가 꺼졌는데 다시 켜면 되더라고요.",
            "{0}님이 잠깐 누우셨네요. 바닥이 편하긴 해요.",
            "{0}님, 천천히 일어나세요. 저녁은 어디 안 가요.",
            "{0}님 자리는 제가 맡아 놨어요. 발자국 그대로요.",
        ],
        [nameof(JoinedParty)] =
        [
            "{0}님이 파티를 찾았네요. 발소리가 여럿이면 밤길도 짧아져요.",
            "{0}님, 같이 걷는 사람이 생겼군요. 간식은 셋으로 나누기 어려우니 조심하세요.",
        ],
        [nameof(QuestFinished)] =
        [
            "{0}님의 이야기가 한 장 넘어갔네요. 저는 아직 표지를 보고 있어요.",
            "{0}님, 방금 하신 일 벌써 소문났어요. 저는 아무 말도 안 했고요.",
            "{0}님 이야기, 다음 장은 누가 읽어 줘요? 저는 글씨가 번져서요.",
            "{0}님이 큰일을 하셨다면서요. 작은 일은 제가 해 둘게요.",
        ],
        [nameof(JoinedGuild)] = ["{0}님에게 깃발이 생겼대요. 무거우니 둘이 드세요."],
        [nameof(BecameFriends)] = ["{0}님에게 친구가 생겼대요. 소문은 제가 냈어요."],
    };

    public string Kind { get; set; } = "";
    public string Name { get; set; } = "";
    public int Stage { get; set; }
    public int Channel { get; set; }
    public long HappenedAt { get; set; }
    public long SpokeAt { get; set; }

    /// <summary>When each comment was last made, in Unix seconds.</summary>
    public Dictionary<string, long> SaidAt { get; } = [];

    /// <summary>Returns a chat comment by `doll` on the last event in a real player's game, such as a new level. Each
    /// event gets only one comment. Returns null if there is nothing new to say.</summary>
    public string? RemarkOf(Player doll, Random chance)
    {
        if (Kind == "" || HappenedAt + FreshFor < Tx.Now || SpokeAt + Pause > Tx.Now
            || (Stage, Channel) != (doll.Stage, doll.Channel) || Tx.World.Battles.IsFree(doll.UserSeq))
            return null;
        var unused = Lines[Kind].Where(line => SaidAt.GetValueOrDefault(line) + Forgotten <= Tx.Now).ToList();
        Kind = "";
        if (unused.Count == 0)
            return null;
        var line = unused[chance.Next(unused.Count)];
        SaidAt[line] = SpokeAt = Tx.Now;
        return string.Format(line, Name);
    }

    [OnDeed] static void Notice(Player player, LevelReached deed) => Notice(player, nameof(LevelReached));
    [OnDeed] static void Notice(Player player, JoinedParty deed) => Notice(player, nameof(JoinedParty));
    [OnDeed] static void Notice(Player player, BecameFriends deed) => Notice(player, nameof(BecameFriends));

    [OnDeed] static void Notice(Player player, JoinedGuild deed) => Notice(player, nameof(JoinedGuild));

    // Remembers the death of a player's hero, so that a doll can comment on it in the chat. Ignores deaths in stages
    // where players fight each other, because the comment might come from the opponent who defeated him.
    [OnDeed]
    static void Notice(Player player, Died deed)
    {
        if (player.Tx.World.Places.Find(player.Stage)?.ON_DEAD != "REBIRTH_AUTO")
            Notice(player, nameof(Died));
    }

    [OnDeed]
    static void Notice(Player player, QuestFinished deed)
    {
        if (deed.Type == "MAIN")
            Notice(player, nameof(QuestFinished));
    }

    static void Notice(Player player, string kind)
    {
        if (!player.IsOnline || player.Tx.Find<Doll>(player.UserSeq) != null)
            return;
        var talk = player.Tx.Get<TownTalk>();
        (talk.Kind, talk.Name, talk.Stage, talk.Channel, talk.HappenedAt)
            = (kind, player.Name, player.Stage, player.Channel, player.Tx.Now);
    }
}
