namespace Larkfield.Benchmarks;

public static class FormulaBenchmarks
{
    const int Calls = 10_000;
    static float level = 40, tier = 3, sum;

    [Measure("formula")]
    public static void Evaluate()
    {
        var formula = new VLExpression("IF(TIER>2,ori*(1+LEVEL/100),ori)+MAX(LEVEL,TIER*10)").Bind(name => name switch
        {
            "LEVEL" => VLExpression.BindVariable(() => level),
            "TIER" => VLExpression.BindVariable(() => tier),
            _ => null,
        });
        Func<float> levelNow = () => level, tierNow = () => tier;
        Bench.Within("formula, memory", Bench.Allocated(() => sum += formula.EvalWithOri(200)), 0.5, "bytes");
        Bench.Against("formula, against the same in C#",
            () => 1e6 * Bench.Work(() => sum += formula.EvalWithOri(200), Calls),
            () => 1e6 * Bench.Work(() => sum += (MathF.Floor(tierNow()) > 2 ? 200 * (1 + levelNow() / 100) : 200)
                + MathF.Max(levelNow(), tierNow() * 10), Calls),
            allowed: 8, "ns");
    }

    [Measure("time condition")]
    public static void Conditions()
    {
        const string cond = "WEEKLY_2,4&&DAILY_20,21||WEEKLY_7&&DAILY_10,11,12";
        Bench.Within("time condition, memory", Bench.Allocated(() => TimerUtil.CheckCond(cond, 7, "12", "00", null)),
            0.5, "bytes");
        Bench.Beside("time condition, next window",
            () => 1000 * Bench.Work(() => TimerUtil.GetNextPeriod(cond, out _, out _), 100), 8.5, Yardstick.Steps, "µs");
    }
}
