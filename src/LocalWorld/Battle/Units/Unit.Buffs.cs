using System.Runtime.InteropServices;

namespace Larkfield.LocalWorld.Battle;

// Buffs, and how they change the unit's stats.
public abstract partial class Unit
{
    struct Buff
    {
        public BuffRow Row;
        public Unit Giver;
        public uint GiverId, Effect, Presets;
        public float Amount;
        public int Stacks;
        public long EndsAt, RepeatsAt;
    }

    readonly List<Buff> buffs = [];
    long[] baseStats = [];
    bool hasStun, hasRoot;

    public bool IsSilenced { get; private set; }

    /// <summary>Whether the unit is immune to being stunned, rooted, pushed or lifted. True for bosses and
    /// structures.</summary>
    private protected virtual bool IsSteadfast => false;

    public bool HasBuff(int buffIdx) => IndexOfBuff(buffIdx) >= 0;

    /// <summary>Adds a buff to the unit. If it already has the buff, renews it and adds a stack, up to STACKS. A shield
    /// that is renewed never becomes weaker. `time` is in milliseconds; 0 makes it permanent.</summary>
    public void AddBuff(BuffRow row, Unit giver, float amount, long time)
    {
        if (row.KIND is BuffKind.Stun or BuffKind.Root && IsSteadfast)
            return;
        var index = IndexOfBuff(row.BUFF_IDX);
        if (index < 0)
        {
            index = buffs.Count;
            buffs.Add(new()
            {
                Row = row,
                RepeatsAt = FightTime + row.EVERY,
                Effect = row.LOOK is { HasObject: true } ? Field.NewId() : 0,
                Presets = row.LOOK is { PRESETS.Length: > 0 } ? Field.NewId() : 0,
            });
            if (buffs[index].Effect != 0)
                Tell(Field.Effects.Opening(buffs[index].Effect, row.LOOK!, giver, this, Heading));
            if (buffs[index].Presets != 0)
                Tell(Wire.Presets(buffs[index].Presets, giver.Id, Id, row.LOOK!.PRESETS));
            OnOffered(row.OFFERS, isOn: true);
        }
        ref var buff = ref CollectionsMarshal.AsSpan(buffs)[index];
        (buff.Giver, buff.GiverId) = (giver, giver.Id);
        buff.Amount = row.KIND == BuffKind.Shield ? Math.Max(buff.Amount, amount) : amount;
        buff.Stacks = Math.Min(buff.Stacks + 1, Math.Max(1, row.STACKS));
        buff.EndsAt = time > 0 ? FightTime + time : long.MaxValue;
        if (row.TAG != null)
            Tell(Wire.TagTime(Id, row.TAG.No, buff.EndsAt - FightTime));
        if (row.KIND == BuffKind.Stun)
        {
            Interrupt();
            Play("Stun");
        }
        ApplyBuffs();
    }

    /// <summary>Copies all buffs that this unit doesn't have from `from`, the player's previous unit in this
    /// field.</summary>
    private protected void TakeBuffs(Unit from)
    {
        foreach (var buff in from.buffs.FindAll(buff => buff.EndsAt > from.FightTime && !HasBuff(buff.Row.BUFF_IDX)))
        {
            AddBuff(buff.Row, buff.Giver, buff.Amount, buff.EndsAt == long.MaxValue ? 0 : buff.EndsAt - from.FightTime);
            CollectionsMarshal.AsSpan(buffs)[^1].Stacks = buff.Stacks;
        }
        ApplyBuffs();
    }

    public void RemoveBuff(int buffIdx)
    {
        var index = IndexOfBuff(buffIdx);
        if (index >= 0)
            EndBuff(index);
    }

    private protected void SetBaseStats(long[] stats)
    {
        baseStats = stats;
        ApplyBuffs();
    }

    /// <summary>The speed bonus of the unit's mount, in per cent.</summary>
    private protected virtual float SpeedBonus => 0;

    private protected void ApplyBuffs()
    {
        SetStatsWithBuffs();
        SetHindrances();
    }

    void SetStatsWithBuffs()
    {
        for (var stat = 0; stat < baseStats.Length; stat++)
            if (stat != Stat.Hp)
                SetStat(stat, WithBuffs(stat));
        if (Hp > HpMax)
            SetStat(Stat.Hp, HpMax);
    }

    void SetHindrances()
    {
        var wasSilenced = IsSilenced;
        hasStun = Has(BuffKind.Stun);
        hasRoot = Has(BuffKind.Root);
        IsSilenced = Has(BuffKind.Silence);
        if (hasStun || hasRoot)
            Halt();
        if (IsSilenced != wasSilenced)
            OnSilenceChanged();
    }

    private protected virtual void OnSilenceChanged() { }

    /// <summary>Called when a buff that unlocks additional skills begins or ends.</summary>
    private protected virtual void OnOffered(int[] skills, bool isOn) { }

    long WithBuffs(int stat)
    {
        var (added, percent) = (0f, stat == Stat.Speed ? SpeedBonus : 0);
        foreach (ref var buff in CollectionsMarshal.AsSpan(buffs))
            if (buff.Row.TAG?.No == stat)
                added += buff.Stacks;
            else if (buff.Row.Stat?.No == stat && buff.Row.KIND == BuffKind.Add)
                added += buff.Amount * buff.Stacks;
            else if (buff.Row.Stat?.No == stat && buff.Row.KIND == BuffKind.Percent)
                percent += buff.Amount * buff.Stacks;
        if (added == 0 && percent == 0)
            return baseStats[stat];
        var least = stat == Stat.HpMax ? 1 : 0;
        return Math.Max(least, (long)((baseStats[stat] + (double)added) * (100 + percent) / 100));
    }

    bool Has(BuffKind kind)
    {
        foreach (ref var buff in CollectionsMarshal.AsSpan(buffs))
            if (buff.Row.KIND == kind)
                return true;
        return false;
    }

    int IndexOfBuff(int buffIdx)
    {
        var index = buffs.Count - 1;
        while (index >= 0 && buffs[index].Row.BUFF_IDX != buffIdx)
            index--;
        return index;
    }

    // Reduces damage by the unit's shields. Returns the remaining damage.
    long Absorb(long damage)
    {
        for (var i = buffs.Count - 1; i >= 0 && damage > 0; i--)
        {
            ref var buff = ref CollectionsMarshal.AsSpan(buffs)[i];
            if (buff.Row.KIND != BuffKind.Shield)
                continue;
            var taken = Math.Min(damage, (long)buff.Amount);
            damage -= taken;
            buff.Amount -= taken;
            if (buff.Amount < 1)
                EndBuff(i);
        }
        return damage;
    }

    void StepBuffs()
    {
        for (var i = buffs.Count - 1; i >= 0; i--)
        {
            ref var buff = ref CollectionsMarshal.AsSpan(buffs)[i];
            if (buff.Row.EVERY > 0 && FightTime >= buff.RepeatsAt)
                Repeat(ref buff);
            if (FightTime >= buff.EndsAt)
                EndBuff(i);
        }
    }

    // Applies the skill of a repeating buff to this unit again, on behalf of the buff's giver.
    void Repeat(ref Buff buff)
    {
        buff.RepeatsAt += buff.Row.EVERY;
        if (buff.Giver.Id == buff.GiverId && Field.Content.Skills.TryGetValue(buff.Row.SKILL, out var skill))
            Field.Blows.Begin(skill, new(buff.Amount * buff.Stacks, 0, 0), buff.Giver, this, Heading, canBeBroken: false);
    }

    /// <summary>Ends all buffs. If `all` is false, as after a death, keeps those whose ONDEAD_END is "N".</summary>
    private protected void ClearBuffs(bool all)
    {
        for (var i = buffs.Count - 1; i >= 0; i--)
            if (all || buffs[i].Row.Shown.ONDEAD_END != "N")
                EndBuff(i);
    }

    void EndBuff(int index)
    {
        var buff = buffs[index];
        buffs.RemoveAt(index);
        if (buff.Effect != 0)
            Tell(Wire.Close(buff.Effect));
        if (buff.Presets != 0)
            Tell(Wire.Close(buff.Presets));
        OnOffered(buff.Row.OFFERS, isOn: false);
        ApplyBuffs();
        if (buff.Row.KIND == BuffKind.Stun && !hasStun && IsAlive)
            Play("Locomotion");
    }

    /// <summary>Sends clients the remaining time of all buffs with a countdown. Needed after a cut scene, during which
    /// the buffs were paused.</summary>
    private protected void TellBuffTimes()
    {
        foreach (var buff in buffs)
            if (buff.Row.TAG != null)
                Tell(Wire.TagTime(Id, buff.Row.TAG.No, buff.EndsAt - FightTime));
    }

    void IntroduceBuffs(Viewer viewer)
    {
        foreach (var buff in buffs)
        {
            if (buff.Row.TAG != null)
                viewer.Send(Wire.TagTime(Id, buff.Row.TAG.No, buff.EndsAt - FightTime));
            if (buff.Effect != 0)
                viewer.Send(Field.Effects.Opening(buff.Effect, buff.Row.LOOK!, buff.Giver, this, Heading));
            if (buff.Presets != 0)
                viewer.Send(Wire.Presets(buff.Presets, buff.GiverId, Id, buff.Row.LOOK!.PRESETS));
        }
    }

    void WithdrawBuffs(Viewer viewer)
    {
        foreach (var buff in buffs)
        {
            if (buff.Effect != 0)
                viewer.Send(Wire.Close(buff.Effect));
            if (buff.Presets != 0)
                viewer.Send(Wire.Close(buff.Presets));
        }
    }
}
