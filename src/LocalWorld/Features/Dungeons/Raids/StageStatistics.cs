using System.Text.Json;
using Larkfield.LocalWorld.Battle;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>What each player did in a stage, as records for the client's statistics.</summary>
public static class StageStatistics
{
    /// <summary>Returns the statistics of all players in the stage as JSON, ordered by the damage that they
    /// dealt.</summary>
    public static string Text(Transaction tx, StageResult result)
    {
        var fighters = result.Fighters.OrderByDescending(fighter => fighter.DamageDealt).ToList();
        var bestKiller = fighters.Where(fighter => fighter.Kills > 0).MaxBy(fighter => fighter.Kills);
        return JsonSerializer.Serialize(fighters.Select(fighter =>
        {
            var line = Record(tx, fighter.UserSeq, new()
            {
                Kill = fighter.Kills, Death = fighter.Deaths, ReceiveDamage = fighter.DamageTaken,
                ApplyDamage = fighter.DamageDealt, BattleTime = result.Seconds,
            });
            line.Camp = (int)fighter.Camp;
            line.IsBestKiller = fighter == bestKiller;
            line.IsFreeRider = fighter.DamageDealt == 0;
            return line;
        }), Json.Wire);
    }

    public static UserDamageInfo Record(Transaction tx, long userSeq, DamageStatistics figures)
    {
        var player = tx.FindPlayer(userSeq);
        return new()
        {
            UserSeq = userSeq,
            UserName = player?.Name,
            UnitInfo = player?.MainHero is { } hero ? HeroCalls.Record(player, hero) : null,
            DamageStat = figures,
        };
    }
}
