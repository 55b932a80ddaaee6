namespace Larkfield;

/// <summary>Shows a fact of a camp: "COUNT" of living units, the players' "NAME"s, "KILL" points, "TEAM_NAME" or
/// "TEAM_LEVEL".</summary>
public class XUICampUILabel : XUICampElement
{
    const uint RedCamp = 1;

    public string dp_field = "";
    public string format = "{0}";

    // The units whose removal updates this label. Stored so that each unit gets the callback only once.
    readonly HashSet<ZUnitObject> watched = [];
    List<PlayerInfo>? counted;
    uint _campKey;

    public override void OnSetCamp(List<PlayerInfo> players)
    {
        if (IsActiveAndEnabled)
            Bind(players, _ => true);
    }

    public override void OnSetCamp(List<PlayerInfo> players, uint campKey)
    {
        _campKey = campKey;
        Bind(players, unit => unit.x.CampIndex == campKey);
    }

    void Bind(List<PlayerInfo> players, Func<ZUnitObject, bool> isWatched)
    {
        Clear();
        switch (dp_field.ToUpperInvariant())
        {
            case "COUNT":
                counted = players;
                foreach (var unit in players.SelectMany(player => player.units.Values).Where(isWatched))
                    Watch(unit);
                ShowCount();
                break;
            case "NAME":
                ShowText(string.Join(",", players.Select(player => player.currentUnitObject).OfType<ZUnitObject>()
                    .Select(unit => unit.x.Name)));
                break;
            case "KILL":
                ShowValue(BossOf(_campKey)?.POINT);
                break;
            case "TEAM_LEVEL":
                ShowValue(BossOf(_campKey)?.LEVEL);
                break;
            case "TEAM_NAME":
                ShowText(L.T(_campKey == RedCamp ? "레드팀" : "블루팀"));
                break;
        }
    }

    void Watch(ZUnitObject unit)
    {
        unit.OnDeadEvent += OnDead;
        del += () => unit.OnDeadEvent -= OnDead;
        if (watched.Add(unit))
            unit.onEnd(() =>
            {
                watched.Remove(unit);
                ShowCount();
            });
    }

    void OnDead(bool isAlive)
    {
        if (!isAlive)
            ShowCount();
    }

    void ShowCount()
    {
        if (this.Alive() && counted != null)
            ShowText(string.Format(format, counted.Sum(player => player.units.Values.Count(unit => !unit.isDead))));
    }

    void ShowValue(ZValue? value)
    {
        if (value == null)
            ShowText("");
        else
            Follow(value, () => ShowText(string.Format(format, value.value)));
    }
}
