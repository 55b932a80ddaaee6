namespace Larkfield.LocalWorld.Battle;

// Damage, healing and death.
public abstract partial class Unit
{
    // Milliseconds for which a unit stays in battle mode after it last attacked or was attacked.
    const int BattleLingers = 5000;

    long battleEndsAt;

    public long Hp => Stats[Stat.Hp];
    public long HpMax => Stats[Stat.HpMax];
    public bool IsAlive => IsInField && Hp > 0;
    public bool IsInBattle { get; private set; }

    /// <summary>Handles an attack with the strength `amount`. The formulas in the table S_RULE determine whether it
    /// hits, and the damage. Returns false if it missed.</summary>
    internal bool Suffer(Unit attacker, float amount, StatId? defence)
    {
        var content = Field.Content;
        attacker.StayInBattle();
        StayInBattle();
        if (!Happens(Field.Rule("hit", attacker, this)))
        {
            TellFighters(attacker, Wire.Miss(Id, content.Look("Miss").ASSET));
            OnAttacked(attacker, 0);
            return false;
        }
        var isCritical = Happens(Field.Rule("critical", attacker, this));
        if (isCritical)
            amount *= Math.Max(100, attacker.Stats[Stat.CriticalDamage]) / 100f;
        if (attacker is HeroUnit && this is HeroUnit)
            amount *= Field.Rule("duel", attacker, this) / 100;
        var damage = Math.Max(1, (long)Field.Rule("damage", attacker, this, amount, defence == null ? 0 : Stats[defence.No]));
        damage = Absorb(damage);
        TellOwner(Wire.Hit(Id, attacker.Id, content.Look("Hurt").ASSET, damage));
        attacker.TellOwner(Wire.Hit(Id, attacker.Id, content.Look(isCritical ? "Critical" : "Damage").ASSET, damage));
        Lose(damage, attacker);
        return true;
    }

    /// <summary>Reduces the unit's health directly, ignoring its defence and shields.</summary>
    public void Lose(long damage, Unit? attacker)
    {
        if (!IsAlive)
            return;
        damage = Math.Min(damage, Hp);
        SetStat(Stat.Hp, Hp - damage);
        if (attacker != null)
        {
            attacker.OnDealt(damage, isKill: Hp == 0);
            OnAttacked(attacker, damage);
        }
        if (Hp == 0)
            Die(attacker);
        else if (Flinches && !IsBusy && !IsMoving && Field.Content.Names.Find(BattleNames.Trigger, "Hit") is { } trigger)
            Tell(Wire.Trigger(Id, (byte)trigger));
    }

    public void Heal(long amount)
    {
        amount = Math.Min(amount, HpMax - Hp);
        if (!IsAlive || amount <= 0)
            return;
        SetStat(Stat.Hp, Hp + amount);
        Tell(Wire.Number(Id, Field.Content.Look("Healed"), amount));
    }

    private protected abstract bool Flinches { get; }

    /// <summary>Whether the unit regenerates health.</summary>
    private protected virtual bool Recovers => true;

    private protected abstract void OnAttacked(Unit attacker, long damage);
    private protected virtual void OnDealt(long damage, bool isKill) { }
    private protected abstract void OnDied(Unit? killer);

    private protected void StayInBattle()
    {
        battleEndsAt = FightTime + BattleLingers;
        SetInBattle(true);
    }

    private protected void SetInBattle(bool isOn)
    {
        if (IsInBattle != isOn)
            Tell(Wire.BattleMode(Id, isOn));
        IsInBattle = isOn;
    }

    void StepHealth()
    {
        if (IsInBattle && FightTime >= battleEndsAt)
            SetInBattle(false);
        if (FightTime % 1000 == 0 && !Field.IsResting && Hp > 0 && Hp < HpMax && Recovers)
            SetStat(Stat.Hp, Math.Min(HpMax, Hp + Math.Max(0, (long)Field.Rule("regeneration", this))));
    }

    void Die(Unit? killer)
    {
        Interrupt();
        Halt();
        ClearBuffs(all: false);
        SetTarget(null);
        SetInBattle(false);
        OnDied(killer);
        Play("Dead");
        if (DeathLook is { } look)
            Field.Effects.Show(look, this);
        Field.Rules.OnDeath(this, killer);
    }

    /// <summary>The row of the table S_LOOK with the effect to show when the unit dies, or null for none.</summary>
    private protected virtual string? DeathLook => null;

    bool Happens(float percent) => Field.Chance.NextSingle() * 100 < percent;

    // Sends a message only to the two opponents. If everyone saw all damage numbers, they would cover a crowded field.
    void TellFighters(Unit attacker, WireWriter message)
    {
        TellOwner(message);
        attacker.TellOwner(message);
    }
}
