using System.Collections.Concurrent;
using System.Diagnostics;

namespace Larkfield.LocalWorld.Battle;

// Saves what happens in the fields, such as kills and the ends of matches. What the disk refuses waits until it can be
// saved: otherwise a match would never end, and its players would lose what they have won.
public sealed partial class BattleServer
{
    // How many facts are saved in one transaction, for which all calls wait. They take some ten milliseconds, and the kills of
    // a whole day less than a minute.
    const int MostAtOnce = 200;

    // Players are told that the disk takes changes again after this many updates without a refusal. A disk that is almost
    // full may take one change and refuse the next.
    const int UpdatesUntilTrusted = 10_000 / (Field.StepTime * StepsBetweenSaves);

    readonly ConcurrentQueue<Fact> facts = [];

    // What isn't saved yet, and how often it has happened. While the disk refuses it, kills of one kind are counted together,
    // so this stays small even if heroes hunt for days: whatever else happens comes to an end, because nobody can enter a
    // dungeon or a match without a saved transaction.
    readonly OrderedDictionary<Fact, int> unsaved = [];

    bool isRefused;            // the last attempt to save
    int updatesUntilTrusted;   // 0 unless players were told that nothing can be saved
    long toldAt;               // by `Environment.TickCount64`
    bool hasLost;              // whether anything was dropped since players were told that nothing can be saved

    /// <summary>How many different things wait to be saved.</summary>
    internal int WaitingKinds => unsaved.Count;

    /// <summary>Saves everything that has happened in the fields until now. Returns false if the disk refuses it. It is then
    /// tried again in each update.</summary>
    public bool TrySaveAll()
    {
        lock (saving)
        {
            TakeQueued();   // Only once: on a slow disk, more might happen than is saved, and this would never end.
            while (unsaved.Count > 0)
            {
                SaveFacts();
                if (isRefused)
                    return false;
            }
            return true;
        }
    }

    void TakeQueued()
    {
        while (facts.TryDequeue(out var fact))
            if (fact.Kind == FactKind.SceneNpcArrived)
                // There is nothing to save, so the scene goes on even if the disk is full.
                world.Push(new("NPC_MOVE_DONE", fact.Name), fact.UserSeq);
            else
            {
                var kind = isRefused ? fact.WithoutDetails() : fact;
                unsaved[kind] = unsaved.GetValueOrDefault(kind) + 1;
            }
    }

    // Saves the next facts that wait.
    void SaveFacts()
    {
        var start = Stopwatch.GetTimestamp();
        try
        {
            if (isRefused)
            {
                ForgetLeftPortals();
                if (unsaved.Count == 0)
                    return;   // Nothing shows yet that the disk takes changes again.
                Save(most: 1);   // With one fact, it is quickly found out whether the disk still refuses.
            }
            Save(MostAtOnce);
            isRefused = false;
        }
        catch (DatabaseException e) when (e.TakesNoChanges)
        {
            isRefused = true;
            TellOfRefusal(e);
        }
        OnSaved?.Invoke(Stopwatch.GetElapsedTime(start));
    }

    // A player who has walked away from a portal while he couldn't pass it must not be moved through it much later.
    void ForgetLeftPortals()
    {
        foreach (var wish in unsaved.Keys.Where(fact => fact is { Kind: FactKind.WantsZone, Name: not null }).ToList())
            if (Inspect(() => HeroOf(wish.UserSeq)?.HasLeftPortalTo(wish.Name!) == true))
                unsaved.Remove(wish);
    }

    // Saves the first of the waiting facts in one transaction. If that fails, saves each in its own, so that a bad one doesn't
    // block the others.
    void Save(int most)
    {
        List<Fact> next = [.. unsaved.SelectMany(fact => Enumerable.Repeat(fact.Key, fact.Value)).Take(most)];
        if (TrySave(next))
            next.ForEach(Forget);
        else
            foreach (var fact in next)
            {
                var isSaved = next.Count > 1 && TrySave([fact]);
                hasLost |= !isSaved;
                Forget(fact);
            }
    }

    void Forget(Fact fact)
    {
        if (--unsaved[fact] == 0)
            unsaved.Remove(fact);
    }

    // Returns false if the facts can't be applied. Throws if the disk refuses them.
    bool TrySave(List<Fact> some)
    {
        try
        {
            if (some.Count > 0)
                world.Store.Use(tx => some.ForEach(fact => BattleFacts.Apply(tx, fact)));
            return true;
        }
        catch (Exception e) when (e is not DatabaseException { TakesNoChanges: true })
        {
            Log.Exception(e);
            return false;
        }
    }

    // Tells all players that nothing can be saved now. Repeats it each minute, because who waits for the end of a match may
    // not have seen it.
    void TellOfRefusal(DatabaseException e)
    {
        if (updatesUntilTrusted == 0)
        {
            Log.Exception(e);
            hasLost = false;
        }
        if (updatesUntilTrusted == 0 || Environment.TickCount64 - toldAt >= 60_000)
        {
            toldAt = Environment.TickCount64;
            Tell($"{e.Notice(world.IsShared)} 지금 얻는 것은 아직 저장되지 않습니다.");
        }
        updatesUntilTrusted = UpdatesUntilTrusted;
    }

    void TellOfRecovery()
    {
        if (updatesUntilTrusted > 0 && !isRefused && --updatesUntilTrusted == 0)
            Tell(hasLost ? "다시 저장할 수 있습니다. 그동안 얻은 것 중 일부는 저장하지 못했습니다."
                : "다시 저장할 수 있습니다. 그동안 얻은 것도 저장했습니다.");
    }

    void Tell(string text)
        => world.Push(new("LUA", "NoticeMsgDisplayer") { StringValue = "NoticeBanner", StringValue2 = text });
}
