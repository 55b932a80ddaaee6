namespace Larkfield.LocalWorld.Battle;

/// <summary>Decides which client sees which units. A client always receives a unit's description before any other
/// message that refers to the unit.</summary>
sealed class Views(Field field)
{
    /// <summary>Distances in metres at which a unit becomes visible and disappears, in stages with channels. They
    /// differ, so that a unit near the limit doesn't flicker.</summary>
    internal const float ComesIntoView = 45, LeavesView = 50;
    const int StepsBetweenUpdates = 5;

    // Tells the client to show each message at most one step late. Without this setting, the delay can grow to 200 ms.
    static readonly vq.VMsgDebugMsg ShortDelay = new() { Code = "DELAY", Msg = [Field.StepTime] };

    readonly List<Viewer> viewers = [];

    /// <summary>Sends a new client everything that it needs to start. VMsgSetupUI must come last, because the client
    /// then builds its skill bar and HUD once from the data received so far.</summary>
    public void Open(Viewer viewer, HeroUnit hero)
    {
        viewer.Hero = hero;
        viewers.Add(viewer);
        viewer.Send(field.Wire.Rare(new vq.VMsgPlayerId
        {
            PlayerId = hero.PlayerId, CampIndex = hero.Camp, GuildSeq = hero.Sheet.GuildSeq, PartyId = hero.Sheet.PartyId,
        }));
        viewer.Send(field.Wire.Rare(new vq.VMsgLoadLevel { FieldName = field.Stage.Row.FIELD_NAME }));
        viewer.Send(field.Wire.Rare(ShortDelay));
        Show(viewer, hero);
        hero.TellSlots();
        UpdateSeen(viewer);
        viewer.Send(field.Wire.Rare(new vq.VMsgSetupUI()));
    }

    public void Close(Viewer viewer)
    {
        foreach (var unit in viewer.Seen)
            unit.Watchers.Remove(viewer);
        viewer.Seen.Clear();
        viewer.IsClosed = true;
        viewers.Remove(viewer);
    }

    public void Announce(Unit unit)
    {
        foreach (var viewer in viewers)
            if (Sees(viewer, unit, ComesIntoView))
                Show(viewer, unit);
    }

    public void Withdraw(Unit unit)
    {
        while (unit.Watchers.Count > 0)
            Hide(unit.Watchers[^1], unit);
    }

    public void TellAll(WireWriter message)
    {
        foreach (var viewer in viewers)
            viewer.Send(message);
    }

    public void Step()
    {
        for (var i = 0; i < viewers.Count; i++)
        {
            if (field.Stage.HasChannels && (field.Now / Field.StepTime + i) % StepsBetweenUpdates == 0)
                UpdateSeen(viewers[i]);
            viewers[i].EndStep();
        }
    }

    void UpdateSeen(Viewer viewer)
    {
        foreach (var unit in viewer.Seen)
            if (!Sees(viewer, unit, LeavesView))
                Hide(viewer, unit);
        for (var i = 0; i < field.Units.Count; i++)
            if (field.Units[i] is { IsInField: true } unit && Sees(viewer, unit, ComesIntoView) && !viewer.Seen.Contains(unit))
                Show(viewer, unit);
    }

    bool Sees(Viewer viewer, Unit unit, float range)
    {
        if (unit.OnlyFor != null)
            return unit.OnlyFor == viewer.Hero;
        return !field.Stage.HasChannels || Flat.Distance(unit.Position, viewer.Hero.Position) <= range
            || unit.IsAlwaysShown || unit.PartyId > 0 && unit.PartyId == viewer.Hero.PartyId;
    }

    void Show(Viewer viewer, Unit unit)
    {
        viewer.Seen.Add(unit);
        unit.Watchers.Add(viewer);
        unit.Introduce(viewer);
        // Tell the client which units target this one. It couldn't know that before, because it didn't know the unit.
        if (unit.TargetedBy > 0)
            foreach (var other in viewer.Seen)
                if (other.Target == unit)
                    viewer.Send(field.Wire.Target(other.Id, unit.Id));
    }

    void Hide(Viewer viewer, Unit unit)
    {
        unit.Withdraw(viewer);
        viewer.Seen.Remove(unit);
        unit.Watchers.Remove(viewer);
    }
}
