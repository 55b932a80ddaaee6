using Larkfield.LocalWorld.Battle;
using vq;

namespace Larkfield.Tests.Battle;

public sealed class FightTests
{
    [Fact]
    public void Balance()
    {
        foreach (var (mob, level) in new[] { (2001, 1), (2001, 3), (2003, 5), (2005, 6), (2004, 9), (2006, 10), (2010, 7), (2012, 6), (2007, 12), (2002, 8), (2008, 17), (2009, 28) })
        {
            var line = $"{mob} L{level}:";
            foreach (var hero in new[] { 101, 102, 103 })
            {
                var arena = new Arena();
                var seat = arena.Join(hero, level);
                var monster = arena.Add(mob, 11);
                seat.Track(monster);
                var time = arena.PlayUntil(() => !monster.IsAlive || !seat.Hero.IsAlive, 400);
                line += $"  {time,5:0.0}s hp {seat.Hero.Hp * 100 / seat.Hero.HpMax,3}% mob {monster.Hp * 100 / monster.HpMax,3}%";
            }
            Console.WriteLine(line);
        }
    }
}
