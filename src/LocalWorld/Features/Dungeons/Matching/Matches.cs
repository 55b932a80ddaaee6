using System.Text.Json;

namespace Larkfield.LocalWorld;

/// <summary>Manages the steps from an application to the stage, for dungeons, raids and duels alike: players apply, a
/// match is found and announced, and all players accept, enter and report that they are ready. Features handle the
/// calls; `Matchmaker` finds the matches.</summary>
public static class Matches
{
    // How many seconds the players have to accept a match. This is the client's countdown plus some time for slow
    // connections.
    const int AnswerTime = 20;

    // Seconds that the players have to enter the stage after all have accepted the match.
    const int EntryTime = 60;

    // Seconds for which a player isn't matched after making others wait in vain. Otherwise, someone who repeatedly
    // applies and declines could prevent a mode from ever starting.
    const int BlockTime = 30;

    /// <summary>Why a match was cancelled. The client has a text for each number.</summary>
    public enum Reason { Declined = 0, WentAway = 1, NoAnswer = 2, PartyChanged = 3, GuildChanged = 5, HeroChanged = 6, Refused = 7 }

    /// <summary>Returns the match that was found for the player, even if he hasn't accepted it yet. Null if there is
    /// none.</summary>
    public static Match? Match(this Player player)
        => player.Get<MatchPlace>().MatchSeq is not 0 and var seq ? player.Tx.Find<Match>(seq) : null;

    public static bool IsWaitingFor(this Player player, string type, int idx)
        => player.Get<MatchPlace>().Applications.Select(player.Tx.Find<MatchApplication>)
            .Any(found => found?.Plan.Type == type && found.Plan.Idx == idx);

    /// <summary>Applies for a match, for the player alone or for the whole party if the player leads one. With
    /// `isDirect`, they get a match of their own, without other players. If a party member can't take part now, the
    /// error names him and the reason. Returns false if the player himself can't, or if the party is too large.</summary>
    public static bool Apply(this Player player, MatchPlan plan, bool isDirect = false)
    {
        var tx = player.Tx;
        var party = player.Party();
        if (party != null && party.Leader != player.UserSeq)
            throw new CallError(ERR_CODE_PARTY_NO_MANAGER);
        if (player.IsWaitingFor(plan.Type, plan.Idx))
            return true;
        if (player.Get<MatchPlace>().BlockedUntil > tx.Now)
            throw new CallError(ERR_CODE_MATCH_BLOCK, $"다른 사람을 기다리게 해서 잠시 신청할 수 없습니다. {BlockTime}초 안에 풀립니다.");
        // Leave out members who are offline or seem to have crashed, so that the others needn't wait for them. They stay in
        // the party.
        var companions = player.Companions().Where(member => !member.IsLost);
        List<Player> members = [player, .. companions];
        if (plan.Sides == 1)   // against monsters, a party may be larger than the mode's usual team
            plan = plan with { SideSize = Math.Max(plan.SideSize, members.Count) };
        if (members.Count > plan.SideSize || !MayWait(player))
            return false;
        // Refuses the call with a message if the leader himself may not take part.
        player.Ask(new MatchWanted(plan));
        members.Skip(1).ToList().ForEach(member => MustBeFree(member, plan));
        var application = tx.Add(new MatchApplication
        {
            Plan = plan, Members = [.. members.Select(member => member.UserSeq)], Since = tx.Now, IsDirect = isDirect,
        });
        foreach (var member in members)
        {
            member.Get<MatchPlace>().Applications.Add(application.Seq);
            member.Push(new("MATCH_START", isDirect ? "DIRECT" : "") { StringValue = plan.Type, IntValue = plan.Idx });
        }
        Matchmaker.Wake(tx);
        return true;
    }

    /// <summary>Fills the empty seats of all matches that the player waits for with dolls at once. Returns false if the
    /// player waits for none.</summary>
    internal static bool CallDolls(this Player player)
    {
        var applications = player.Get<MatchPlace>().Applications.Select(player.Tx.Find<MatchApplication>).ToList();
        applications.ForEach(application => application!.Since -= Matchmaker.PeopleFirst);
        Matchmaker.Wake(player.Tx);
        return applications.Count > 0;
    }

    // Refuses the leader's call if the member can't take part in this match. Any feature of the server can forbid it.
    static void MustBeFree(Player member, MatchPlan plan)
    {
        try
        {
            if (!MayWait(member))
                throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "먼저 하던 일을 마쳐야 합니다.");
            member.Ask(new MatchWanted(plan));
        }
        catch (CallError e)
        {
            // Tell the member as well, at once: this call is about to be undone, together with its pushes. In a match he isn't
            // told, because his client would think that this match has been cancelled.
            if (member.Match() == null)
                member.Tx.World.Push(Cancelled(plan, member, Reason.Refused), member.UserSeq);
            var reason = e.Text ?? RkErrors.ErrString.GetValueOrDefault(e.Code);
            throw new CallError(e.Code, $"<{member.Name}>님은 지금 입장할 수 없습니다.\n{reason}");
        }
    }

    // Whether the member could be matched now: has a hero, isn't in another match, and is in a stage from which matches
    // can be entered.
    static bool MayWait(Player member) => member.MainHero != null && member.Match() is null or { IsOver: true }
        && (member.Tx.World.Places.Find(member.Stage)?.REQ_MATCH != "N" || PartyCalls.IsRestingDoll(member));

    /// <summary>Withdraws the player's application for a mode or, if a match has already been found, declines
    /// it.</summary>
    public static void CancelMatch(this Player player, string type, int idx)
    {
        if (player.Match() is { HasBegun: false } match && match.Plan.Type == type && match.Plan.Idx == idx)
            CallOff(match, Reason.Declined, player);
        else if (player.Get<MatchPlace>().Applications.Select(player.Tx.Find<MatchApplication>)
            .FirstOrDefault(found => found?.Plan.Type == type && found.Plan.Idx == idx) is { } application)
            Withdraw(application, player, Reason.Declined);
    }

    /// <summary>Withdraws the player from all queues for a match and cancels a match that was found but hasn't begun.
    /// Tells the other players the reason.</summary>
    public static void DropMatches(this Player player, Reason reason)
    {
        if (player.Match() is { HasBegun: false } found)
            CallOff(found, reason, player);
        foreach (var application in player.Get<MatchPlace>().Applications.Select(player.Tx.Find<MatchApplication>).ToList())
        {
            if (application != null)
                Withdraw(application, player, reason);
        }
    }

    // Withdraws an application for a match, and tells its members who caused this and why. If a player declined the
    // match, he himself isn't told.
    internal static void Withdraw(MatchApplication application, Player cause, Reason reason)
    {
        foreach (var member in application.Members.Where(seq => reason != Reason.Declined || seq != cause.UserSeq))
            cause.Tx.GetPlayer(member).Push(Cancelled(application.Plan, cause, reason));
        Withdraw(application);
    }

    /// <summary>Creates a match and asks the players to accept it. Each list in `teams` is one side. The players must
    /// not be in another running match.</summary>
    public static Match Call(Transaction tx, MatchPlan plan, List<List<long>> teams, List<long>? applications = null)
    {
        var match = tx.Add(new Match
        {
            Plan = plan, Teams = teams, Applications = applications ?? [], AnswerBy = tx.Now + AnswerTime,
        });
        foreach (var player in match.Players.Select(tx.GetPlayer))
        {
            player.LeaveMatch();   // leaves the player's previous match, which is over
            player.Get<MatchPlace>().MatchSeq = match.Seq;
            Ask(player, match);
        }
        Matchmaker.Wake(tx);
        return match;
    }

    /// <summary>Accepts the match for the player. After the last acceptance, all clients are told to enter. Returns
    /// false if the match no longer exists.</summary>
    public static bool EnterMatch(this Player player, string type)
    {
        if (player.Match() is not { IsOver: false } match || match.Plan.Type != type)
            return false;
        if (match.HasBegun || match.Accepted.Contains(player.UserSeq))
            return true;
        match.Accepted.Add(player.UserSeq);
        try
        {
            player.Ask(new MatchWanted(match.Plan));
        }
        catch (CallError)
        {
            CallOff(match, Reason.Refused, player);
            return false;
        }
        if (match.Accepted.Count == match.Players.Count())
            Begin(match, player.Tx);
        return true;
    }

    // Reserves a battle server id for the match and tells all clients to enter.
    static void Begin(Match match, Transaction tx)
    {
        (match.Server, match.AnswerBy) = (tx.World.Battles.NewPrivateId(), tx.Now + EntryTime);
        foreach (var player in match.Players.Select(tx.GetPlayer))
        {
            foreach (var application in player.Get<MatchPlace>().Applications.Select(tx.Find<MatchApplication>).ToList())
                if (application != null)
                    // The client isn't told: it forgets its other match requests by itself when it enters this match.
                    Withdraw(application, isTold: false);
            Ask(player, match);
        }
    }

    // Tells the player's client to accept the match or, once all have accepted, to enter the stage.
    static void Ask(Player player, Match match) => player.Push(match.HasBegun
        ? new($"{match.Plan.Type}_ENTER") : new("MATCH_DONE") { StringValue = match.Channel, StringValue2 = match.Plan.Type });

    /// <summary>Admits a player to the stage of their match. Returns null if `stageIdx` isn't that stage.</summary>
    internal static Whereabouts? AdmitToMatch(Player player, int stageIdx)
    {
        if (player.Match() is not { HasBegun: true } match || match.Plan.StageIdx != stageIdx)
            return null;
        var isNew = !match.Entered.Contains(player.UserSeq);
        // Don't admit players again who are already in the stage, because that would heal their hero.
        if (!isNew && player.Tx.World.Battles.ServerOf(player.UserSeq) == match.Server)
            return new(stageIdx, match.Server, player.Channel, player.Tx.World.Places.Find(stageIdx)?.FIELD_NAME);
        if (match.IsOver)
            throw new CallError(ERR_CODE_DUNGEON_ENTER_FAIL);
        match.Entered.Add(player.UserSeq);
        var place = player.Admit(stageIdx, server: match.Server, camp: match.CampOf(player.UserSeq));
        if (isNew)
            player.Did(new MatchEntered(match));
        return place;
    }

    /// <summary>Records that the player has loaded the stage. The fight begins when all players have. Returns false if
    /// the player hasn't entered the stage.</summary>
    public static bool ReadyForMatch(this Player player)
    {
        if (player.Match() is not { HasBegun: true } match || !match.Entered.Contains(player.UserSeq))
            return false;
        if (match.Ready.Add(player.UserSeq))
        {
            // A cheating client could hide this from the battle server, and let its companions fight alone.
            player.Did(new StageLoaded(match.Plan.StageIdx));
            TellReady(match, player.Tx);
        }
        return true;
    }

    static void TellReady(Match match, Transaction tx)
    {
        var ready = string.Join(",", match.Players.Where(match.Ready.Contains));
        foreach (var other in match.Players.Where(match.Entered.Contains).Select(tx.GetPlayer))
            other.Push(new($"{match.Plan.Type}_LOADING_READY") { StringValue = ready });
        if (!match.Players.All(match.Ready.Contains))
            return;
        var (battles, server) = (tx.World.Battles, match.Server);
        tx.AfterCommit(() => battles.OrderField(server, field => field.Rules.Start()));
    }

    // Cancels a match that hasn't begun, together with the applications of the players who caused this. All others wait
    // for a new match.
    static void CallOff(Match match, Reason reason, params IReadOnlyList<Player> causes)
    {
        var tx = match.Tx;
        foreach (var player in match.Players.Select(tx.GetPlayer))
        {
            player.Get<MatchPlace>().MatchSeq = 0;
            player.Push(Cancelled(match.Plan, causes[0], reason));
        }
        var applications = match.Applications.Select(tx.Find<MatchApplication>).OfType<MatchApplication>().ToList();
        var ended = applications.FindAll(application => causes.Any(cause => application.Members.Contains(cause.UserSeq)));
        ended.ForEach(application => Withdraw(application));
        if (ended.Count < applications.Count)   // other players lose the match too
            Block(causes);
        tx.Remove(match);
        Matchmaker.Wake(tx);
    }

    // Prevents players who have let strangers wait in vain from joining a new match for a while.
    static void Block(params IEnumerable<Player> causes)
    {
        foreach (var cause in causes)
            cause.Get<MatchPlace>().BlockedUntil = cause.Tx.Now + BlockTime;
    }

    static Push Cancelled(MatchPlan plan, Player cause, Reason reason) => new("MATCH_CANCELED", cause.Name)
    {
        IntValue = plan.Idx, IntValue2 = (int)reason, StringValue = plan.Type,
    };

    /// <summary>Withdraws an application for a match. Tells the clients of its members, unless `isTold` is
    /// false.</summary>
    internal static void Withdraw(MatchApplication application, bool isTold = true)
    {
        var tx = application.Tx;
        foreach (var member in application.Members.Select(tx.GetPlayer))
        {
            member.Get<MatchPlace>().Applications.Remove(application.Seq);
            if (isTold)
                member.Push(new("MATCH_CANCEL") { StringValue = application.Plan.Type, IntValue = application.Plan.Idx });
        }
        tx.Remove(application);
    }

    /// <summary>Stops waiting for players who haven't responded in time. A match that hasn't begun is cancelled;
    /// otherwise it continues without them. If a full disk may have refused their responses, they are asked again
    /// instead.</summary>
    internal static void Expire(Match match)
    {
        var missing = match.Missing.Select(match.Tx.GetPlayer).ToList();
        var time = match.HasBegun ? EntryTime : AnswerTime;
        if (match.Tx.World.Store.RefusedAt > match.AnswerBy - time)
        {
            match.AnswerBy = match.Tx.Now + time;
            missing.ForEach(player => Ask(player, match));
        }
        else if (match.HasBegun)
            missing.ForEach(LeaveMatch);
        else
            CallOff(match, Reason.NoAnswer, missing);
    }

    /// <summary>Whether the player has left the match in the field with the id `server` early. Its result then doesn't
    /// count for him.</summary>
    internal static bool HasGivenUp(this Player player, uint server) => player.Get<MatchPlace>().GivenUp.Contains(server);

    /// <summary>Removes the player from the match. Leaving early counts as giving up. Does nothing if the match has
    /// been decided but its result hasn't been processed yet.</summary>
    internal static void LeaveMatch(this Player player)
    {
        if (player.Match() is not { HasBegun: true } match || !match.IsOver && player.Tx.World.Battles.IsDecided(match.Server))
            return;
        var tx = player.Tx;
        player.Get<MatchPlace>().MatchSeq = 0;
        match.Teams.ForEach(team => team.Remove(player.UserSeq));
        var people = match.Players.Where(seq => tx.Find<Doll>(seq) == null).ToList();
        if (!match.IsOver)
        {
            foreach (var other in match.Players.Select(tx.GetPlayer))
                other.Push(new("MODE_LEAVE", player.Name) { LongValue = player.UserSeq });
            var (battles, server, userSeq) = (tx.World.Battles, match.Server, player.UserSeq);
            var givenUp = player.Get<MatchPlace>().GivenUp;
            givenUp.RemoveWhere(earlier => !battles.HasField(earlier));
            givenUp.Add(server);
            if (!match.Entered.Contains(player.UserSeq) && match.Applications.Count > 1)
                Block(player);
            // remove the hero from the field here instead of relying on the client to leave it
            tx.AfterCommit(() => battles.OrderField(server, field => field.Leave(userSeq)));
            player.Did(new MatchLeft(match));
        }
        if (people.Count > 0)
        {
            if (!match.IsOver && match.Ready.Count > 0)
                // The match can start now if only the player who has left wasn't ready.
                TellReady(match, tx);
            return;
        }
        foreach (var rest in match.Players.Select(tx.GetPlayer))
            rest.Get<MatchPlace>().MatchSeq = 0;
        tx.Remove(match);
    }

    [OnDeed]
    static void GoElsewhere(Player player, Admitted deed)
    {
        if (player.Match() is { HasBegun: true } match && deed.StageIdx != match.Plan.StageIdx)
            player.LeaveMatch();
        else if (player.Tx.World.Places.Find(deed.StageIdx)?.REQ_MATCH == "N" && player.Match() is not { HasBegun: true })
            player.DropMatches(Reason.WentAway);
    }

    // A player who signs out during a match against other players gives it up. He can still return to a dungeon. When a shared
    // world ends, he can't help it: the match then counts for nobody.
    [OnDeed]
    static void SignOut(Player player, SignedOut deed)
    {
        player.DropMatches(Reason.NoAnswer);
        var isSentAway = player.Tx.World is { IsShared: true, IsEnding: true };
        if (!deed.IsReplaced && !isSentAway && player.Match() is { Plan.Sides: > 1 })
            player.LeaveMatch();
    }

    [OnDeed]
    static void Leave(Player player, StayedAway deed) => player.LeaveMatch();

    [OnDeed]
    static void JoinParty(Player player, JoinedParty deed) => player.DropMatches(Reason.PartyChanged);

    // Ends the player's match and match applications if they include the member who has left the party.
    [OnDeed]
    static void LeaveParty(Player player, LeftParty deed)
    {
        if (player.IsMatchedWith(deed.UserSeq))
            player.DropMatches(Reason.PartyChanged);
    }

    static bool IsMatchedWith(this Player player, long userSeq) => player.Match()?.Players.Contains(userSeq) == true
        || player.Get<MatchPlace>().Applications.Select(player.Tx.Find<MatchApplication>)
            .Any(application => application?.Members.Contains(userSeq) == true);

    [OnDeed]
    static void ChangeHero(Player player, HeroChanged deed) => player.DropMatches(Reason.HeroChanged);

    [OnDeed]
    static void End(Player player, StageEnded deed)
    {
        if (player.Match() is { HasBegun: true } match && match.Plan.StageIdx == deed.StageIdx)
            match.IsOver = true;
    }

    /// <summary>Notifies the player of a stage's result and rewards. `text` is stored until the client requests
    /// it.</summary>
    public static void TellResult(this Player player, string push, int result, string? ending, string text,
        IEnumerable<Goods>? rewards = null)
        => player.TellResult(push, result, ending, text, rewards == null
            ? null : JsonSerializer.Serialize(rewards.Select(goods => goods.ToReward()), Json.Wire));

    /// <summary>Sends the player the push message `push` with a stage's result and some `extra` data. The client
    /// requests `text` later, in a separate call.</summary>
    public static void TellResult(this Player player, string push, int result, string? ending, string text, string? extra)
    {
        if (player.Tx.World.Places.Find(player.Stage)?.FIELD_TYPE is "MMO" or "LOBBY")
            return;   // The player has already left the stage, and the result is only shown there.
        var state = player.Get<StageReport>();
        (state.Number, state.Text, state.IsRead) = (player.Tx.NextSeq(), text, false);
        (state.StageIdx, state.Result, state.Gains) = (player.Stage, result, StageGains.Of(player));
        player.Push(new(push, $"{state.Number}")
        {
            IntValue = result, StringValue = ending, StringValue2 = extra,
        });
    }
}

/// <summary>The battle statistics of the player's last stage or match. The push message about its result contains only
/// `Number`, with which the client requests `Text`.</summary>
[Saved("stage_reports")]
public sealed class StageReport : PlayerState
{
    public long Number { get; set; }
    public string Text { get; set; } = "";
    public int StageIdx { get; set; }

    /// <summary>1 for a win, 0 for a draw, -1 for a loss.</summary>
    public int Result { get; set; }

    /// <summary>What the player has gained in the stage.</summary>
    public List<Goods> Gains { get; set; } = [];

    /// <summary>Whether the client has requested `Text`, or the player has received a mail about the result.</summary>
    public bool IsRead { get; set; }

    /// <summary>When the client has requested `Text`, in Unix seconds.</summary>
    public long ReadAt { get; set; }
}
