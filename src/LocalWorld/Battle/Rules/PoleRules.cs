using System.Numerics;
using vq;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Team match with capture poles. A camp captures a pole by holding it alone for nine seconds. The pole then
/// scores points for that camp.</summary>
sealed class PoleRules : TeamRules
{
    // Heroes can capture or hold a pole for their team within this distance from it, in metres.
    const float Reach = 7;

    // Milliseconds between two steps in the capture of a pole, and between two scores for captured poles.
    const int BetweenTicks = 100, BetweenPoints = 2000;

    // While a camp captures a pole, the pole's gauge rises from `FirstStep` to `Full`, by 1 every `BetweenTicks`. The
    // client calculates the gauge by itself, so it must use the same numbers.
    const int Full = 100, FirstStep = 10;

    sealed class Pole(uint id, Spot spot, AssetId look)
    {
        public uint Id => id;
        public Spot Spot => spot;
        public AssetId Look => look;

        // The camp that owns this capture point, and the one that is capturing it; 0 for none.
        public uint Holder, Taker;
        public int Gauge;
        public (PoleStatus Status, uint Camp) Told = (PoleStatus.POLE_STATE, 0);
    }

    readonly List<Pole> poles;

    public PoleRules(Field field) : base(field)
        => poles = [.. field.Spawns.All.Where(spawn => spawn.Kind.IsPole)
            .Select(spawn => new Pole(field.NewId(), spawn.Home, spawn.Kind.Brain.OBJECT))];

    protected internal override void OnEntered(HeroUnit hero)
    {
        base.OnEntered(hero);
        foreach (var pole in poles)
            hero.TellOwner(Field.Wire.Rare(new VMsgPoleCreated
            {
                ObjId = pole.Id, Pos = new(new(pole.Spot.Position), Flat.ToWire(pole.Spot.Heading)), Prefab = pole.Look.No,
                Texts = [], Numbers = StateOf(pole),
            }));
    }

    protected internal override void Step()
    {
        base.Step();
        if (!HasStarted || IsOver || Field.Now % BetweenTicks != 0)
            return;
        foreach (var pole in poles)
            Contest(pole);
        if (Field.Now % BetweenPoints == 0)
            foreach (var team in Teams)
            {
                var held = poles.Count(pole => pole.Holder == team.Camp);
                if (held > 0 && !IsOver)
                    Score(team, held);
            }
    }

    /// <summary>Sends the hero to the next pole to capture. Each hero starts with a different one, so that the team
    /// spreads out.</summary>
    protected internal override Vector3? GoalOf(HeroUnit hero)
    {
        if (!HasStarted || IsOver || poles.Count == 0)
            return base.GoalOf(hero);
        var own = poles[(int)(hero.Id % poles.Count)];
        var open = own.Holder != hero.Camp ? own : poles.Where(pole => pole.Holder != hero.Camp)
            .MinBy(pole => Flat.Distance(pole.Spot.Position, hero.Position));
        return (open ?? own).Spot.Position;
    }

    static Dictionary<byte, int> StateOf(Pole pole)
    {
        var numbers = new Dictionary<byte, int> { [(byte)PoleStatus.POLE_STATE] = 0 };
        if (pole.Holder != 0)
            numbers[(byte)PoleStatus.POLE_CONQUERED] = (int)pole.Holder;
        if (pole.Told.Status == PoleStatus.POLE_CONQUERYING)
            numbers[(byte)PoleStatus.POLE_CONQUERYING] = (int)pole.Told.Camp;
        return numbers;
    }

    void Contest(Pole pole)
    {
        uint present = 0;
        var isContested = false;
        foreach (var hero in Field.Heroes)
            if (hero is { IsAlive: true, IsLoading: false } && Flat.Distance(hero.Position, pole.Spot.Position) < Reach)
            {
                isContested |= present != 0 && present != hero.Camp;
                present = hero.Camp;
            }
        if (isContested)
            Tell(pole, PoleStatus.POLE_CONFLICT, 0);
        else if (present != 0 && present != pole.Holder)
            Conquer(pole, present);
        else if (pole.Gauge > 0)
            Recover(pole, present);
    }

    void Conquer(Pole pole, uint camp)
    {
        Tell(pole, PoleStatus.POLE_CONQUERYING, camp);
        if (pole.Gauge == 0)
            (pole.Taker, pole.Gauge) = (camp, FirstStep);
        else
            pole.Gauge += pole.Taker == camp ? 1 : -1;
        if (pole.Gauge < Full)
            return;
        (pole.Holder, pole.Gauge) = (camp, 0);
        Tell(pole, PoleStatus.POLE_CONQUERED, camp);
    }

    // Lowers a pole's capture gauge while nobody is capturing it. The messages make the clients do the same.
    void Recover(Pole pole, uint camp)
    {
        if (camp != 0)
            Tell(pole, PoleStatus.POLE_CONQUERYING, camp);
        else if (pole.Told.Status != PoleStatus.POLE_INPEACE)
        {
            Tell(pole, PoleStatus.POLE_CONQUERYING, pole.Taker);
            Tell(pole, PoleStatus.POLE_INPEACE, 0);
        }
        pole.Gauge--;
    }

    void Tell(Pole pole, PoleStatus status, uint camp)
    {
        if (pole.Told == (status, camp))
            return;
        pole.Told = (status, camp);
        Field.TellAll(new VMsgPoleNumber { ObjId = pole.Id, Key = (byte)status, Value = (int)camp });
    }
}
