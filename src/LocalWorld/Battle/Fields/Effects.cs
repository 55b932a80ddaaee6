using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Creates effects and projectiles for the clients nearby. Each is also removed on exactly the clients that
/// received it, even if they have moved away.</summary>
sealed class Effects(Field field)
{
    const byte OwnEffectsOnly = 0, Always = 2;

    /// <summary>An active effect or projectile. Instances are reused, so code that keeps a reference must compare the
    /// id.</summary>
    public sealed class Open
    {
        public uint Id;
        public bool IsObject;
        public long EndsAt;
        public readonly List<Viewer> Viewers = [];

        public void Tell(WireWriter message)
        {
            foreach (var viewer in Viewers)
                viewer.Send(message);
        }
    }

    readonly List<Open> open = [];
    readonly Stack<Open> spare = [];

    // The sounds of the current step. The hits of a blow on many sound as one, because together they would drown all
    // else.
    readonly HashSet<(uint Unit, TextId Sound)> heard = [];

    public bool AnyOpen => open.Count > 0;

    /// <summary>Starts an effect for `time` milliseconds. It is visible to all clients that see the unit `near`. Set
    /// `isObject` for a missile, tether or trap, because clients remove these by a different message.</summary>
    public Open Begin(Unit near, long time, bool isObject = false)
    {
        var effect = Take(time, isObject);
        effect.Viewers.AddRange(near.Watchers);
        return effect;
    }

    public Open BeginFor(Viewer viewer, long time)
    {
        var effect = Take(time, isObject: false);
        effect.Viewers.Add(viewer);
        return effect;
    }

    Open Take(long time, bool isObject)
    {
        var effect = spare.TryPop(out var used) ? used : new();
        effect.Id = field.NewId();
        effect.IsObject = isObject;
        effect.EndsAt = field.Now + time;
        effect.Viewers.Clear();
        open.Add(effect);
        return effect;
    }

    /// <summary>Ends a visual effect or projectile now, before its time is over.</summary>
    public void End(uint id)
    {
        foreach (var effect in open)
            if (effect.Id == id)
                effect.EndsAt = field.Now;
    }

    /// <summary>Plays the sound of a skill or hit, and shows its visual effect on the unit `on` or, if it is a ground
    /// effect, at `point`. Returns the id of the visual effect, or 0 if there is none.</summary>
    public uint Show(LookRow? look, Unit caster, Unit on, Vector3 point, float heading)
    {
        if (look == null)
            return 0;
        if (look.SOUND.No != 0 && heard.Add((caster.Id, look.SOUND)))
            // Send the sound with the caster's id, not the target's, because clients play only the sounds of their own
            // hero at full volume.
            caster.Tell(field.Wire.Sound(caster.Id, look.SOUND));
        // A skill preview shows only the caster, so an effect on the target must be placed on the ground.
        var isOnNobody = field.IsPreview && on != caster;
        if (look.PRESETS.Length > 0 && !isOnNobody)
        {
            var presets = Begin(on, look.TIME);
            presets.Tell(field.Wire.Presets(presets.Id, caster.Id, on.Id, look.PRESETS));
        }
        if (look.KIND == LookKind.Text)
            on.TellOwner(field.Wire.Miss(on.Id, look.ASSET));
        if (look.KIND == LookKind.Text || !look.HasObject)
            return 0;
        var effect = Begin(on, look.TIME);
        if (look.KIND == LookKind.Ground)
            effect.Tell(field.Wire.GroundEffect(effect.Id, caster.Id, point, look.ASSET));
        else if (isOnNobody)
            effect.Tell(field.Wire.GroundEffect(effect.Id, caster.Id, on.Position + Vector3.UnitY, look.ASSET));
        else
            effect.Tell(Opening(effect.Id, look, caster, on, heading));
        return effect.Id;
    }

    public void Show(string look, Unit on) => Show(field.Content.Look(look), on, on, on.Position, on.Heading);

    /// <summary>Creates the message that starts a visual effect on a unit. Players can hide the effects of other
    /// players' heroes, but not those of monsters.</summary>
    public WireWriter Opening(uint id, LookRow look, Unit caster, Unit on, float heading) => look.KIND == LookKind.Template
        ? field.Wire.TemplateEffect(id, caster.Id, on.Id, look.TEMPLATE, heading)
        : field.Wire.Effect(id, caster.Id, on.Id, look, heading, caster is HeroUnit ? OwnEffectsOnly : Always);

    public void Step()
    {
        heard.Clear();
        var kept = 0;
        for (var i = 0; i < open.Count; i++)
        {
            var effect = open[i];
            if (effect.EndsAt > field.Now)
                open[kept++] = effect;
            else
            {
                effect.Tell(effect.IsObject ? field.Wire.Gone(effect.Id) : field.Wire.Close(effect.Id));
                spare.Push(effect);
            }
        }
        open.RemoveRange(kept, open.Count - kept);
    }
}
