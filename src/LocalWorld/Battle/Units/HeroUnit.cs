namespace Larkfield.LocalWorld.Battle;

/// <summary>A player's hero in a field. This part contains his level and stats, his death and his revival.</summary>
public sealed partial class HeroUnit : Unit
{
    // Milliseconds of invulnerability after arriving or being revived. It ends early if the hero attacks.
    const int Grace = 3000;

    long safeUntil, revivesAt = long.MaxValue, penaltyEndsAt, drinksAt;
    bool toldRooted;

    // The time of the world's clock when the field's own time was 0, in Unix milliseconds.
    readonly long clockStart;

    internal HeroUnit(Field field, HeroSheet sheet, Arrival arrival, Viewer? viewer) : base(field)
    {
        Sheet = sheet;
        Viewer = viewer;
        clockStart = arrival.Clock - field.Now;
        CameAt = field.Now;
        IsBack = arrival.Before != null;
        Radius = field.Content.RadiusOf(sheet.HeroIdx);
        IsLoading = viewer != null;
        Begin(arrival.Spot with { Position = field.Ground.Nearest(arrival.Spot.Position) }, arrival.Camp, sheet.Stats);
        foreach (var skill in sheet.Skills)
            Slots.Add(Fit(new((byte)Slots.Count, field.Content.Skills[skill.SkillIdx]), skill));
        foreach (var (slot, remain) in Slots.Zip(arrival.Cooldowns))
            slot.ReadyAt = FightTime + remain;
        Stats[Stat.Hp] = arrival.Health > 0 ? Math.Clamp((long)(HpMax * arrival.Health), 1, Math.Max(1, HpMax)) : 0;
        penaltyEndsAt = arrival.Penalty > 0 ? Now + arrival.Penalty : 0;
        ApplyLastingBuffs();
    }

    public HeroSheet Sheet { get; private set; }
    public Viewer? Viewer { get; }

    /// <summary>Whether the hero's client is still loading the level.</summary>
    public bool IsLoading { get; private set; }

    /// <summary>When the hero entered the field, in milliseconds since the field was created.</summary>
    internal long CameAt { get; }

    /// <summary>Whether the hero has returned to this field after his client reconnected.</summary>
    internal bool IsBack { get; }

    /// <summary>Whether the hero's player has left the field. Some stages keep the hero until his fight is
    /// over.</summary>
    internal bool IsDeserted { get; set; }

    /// <summary>The mount that the hero is riding, or 0 for none.</summary>
    public int Riding { get; private set; }

    // The hero's statistics in this field.
    public long DamageDealt { get; private set; }
    public long DamageTaken { get; private set; }
    public int Kills { get; private set; }
    public int Deaths { get; private set; }

    internal Fact FactOf(FactKind kind)
        => new(kind, Sheet.UserSeq, Field.Stage.Idx) { HeroSeq = Sheet.HeroSeq, Camp = Camp };

    internal Fighter Figures => new(Sheet.UserSeq, Camp, DamageDealt, DamageTaken, Kills, Deaths);

    public override string Name => Sheet.Name;
    public override int Level => Sheet.Level;

    /// <summary>The player's id in messages. The client accepts any number except 0. Since each player has exactly one
    /// unit, the unit's id is used.</summary>
    public uint PlayerId => Id;

    internal override int PartyId => Sheet.PartyId;
    internal override bool IsSafe => IsLoading && Field.Rules.ShieldsLoading(this) || flight != null || Now < safeUntil
        || IsLeftAlone || base.IsSafe;
    internal override bool IsRooted => base.IsRooted || flight != null;

    /// <summary>Returns list 1, which contains all visual effects, for the player who controls this hero. The clients
    /// of other players load no effects in advance.</summary>
    private protected override uint EffectListFor(Viewer viewer) => viewer == Viewer ? 1u : 0;

    private protected override bool Flinches => !IsSteering && Riding == 0 && errand == null;

    // No regeneration while the hero is invulnerable during and after loading. Otherwise, players could recover in any
    // fight by reconnecting.
    private protected override bool Recovers => !IsLoading && Now >= safeUntil;

    private protected override float SpeedBonus => Riding != 0 ? Field.Rule("ride", this) : 0;

    /// <summary>Copies the statistics, the buffs and what a field boss knows of the hero from his previous unit after the
    /// player has reconnected.</summary>
    internal void TakeOver(HeroUnit before)
    {
        (DamageDealt, DamageTaken) = (before.DamageDealt, before.DamageTaken);
        (Kills, Deaths, RivalKills) = (before.Kills, before.Deaths, before.RivalKills);
        mayLeaveAt = before.mayLeaveAt;
        (finished, LastFoe) = (before.finished, before.LastFoe);
        drinksAt = FightTime + before.drinksAt - before.FightTime;
        if (IsAlive)
            TakeBuffs(before);
    }

    public void ChangeSheet(HeroSheet sheet)
    {
        // If the player has switched to another hero, the field keeps the old one until the player enters a field
        // again. Clients create their skill bar only then.
        if (sheet.HeroIdx != Sheet.HeroIdx)
            return;
        var before = Sheet;
        Sheet = sheet;
        SetBaseStats(sheet.Stats);
        foreach (var skill in sheet.Skills)
            if (Slots.Find(slot => slot.Skill.SKILL_IDX == skill.SkillIdx) is { } slot)
                ChangeSlot(slot, skill);
        TellLooks(before);
        if (Riding != 0)
            SetRiding(sheet.Ride);
        if (sheet.Seal != before.Seal)
            RemoveBuff(before.Seal);
        foreach (var boon in before.Boons.Except(sheet.Boons))
            RemoveBuff(boon.BuffIdx);
        if (!IsAlive)
            return;
        ApplyLastingBuffs();
        if (sheet.Level > before.Level)
        {
            SetStat(Stat.Hp, HpMax);
            Field.Effects.Show("LevelUp", this);
        }
    }

    /// <summary>Makes the hero drink a potion, which applies the skill `skillIdx` to him. `amount` is the value V1 in
    /// the skill's formulas. He can drink the next potion after `coolTime` seconds.</summary>
    public void Consume(int skillIdx, float amount, int coolTime)
    {
        if (!IsAlive || !Field.Content.Skills.TryGetValue(skillIdx, out var skill))
            return;
        // Allow the next potion one second early, because the client's clock may be slightly ahead.
        drinksAt = FightTime + 1000 * (coolTime - 1);
        Field.Blows.Begin(skill, new(amount, 0, 0), this, this, Heading, canBeBroken: false);
    }

    /// <summary>Whether the cooldown of the last potion has ended.</summary>
    internal bool MayDrink => FightTime >= drinksAt;

    /// <summary>The remaining cooldown of each skill in milliseconds. Negative values mean that the skill is
    /// ready.</summary>
    internal IEnumerable<long> Cooldowns => Slots.Select(slot => slot.ReadyAt - FightTime);

    /// <summary>Revives the hero where he died, or at his camp's start.</summary>
    public void Revive(bool atStart)
    {
        if (Hp > 0 || !IsInField)
            return;
        revivesAt = long.MaxValue;
        safeUntil = Now + Grace;
        var spot = atStart ? Field.Stage.StartOf(Camp) : new(Position, Heading);
        Place(Field.Ground.Nearest(spot.Position), spot.Heading);
        SetStat(Stat.Hp, HpMax);
        Play("Locomotion");
        TellOwner(Wire.Revived());
        Field.Effects.Show("Revive", this);
        ApplyLastingBuffs();
    }

    /// <summary>Sets the remaining time of the penalty for a free revival, in milliseconds. 0 removes it.</summary>
    public void SetPenalty(long time)
    {
        penaltyEndsAt = time > 0 ? Now + time : 0;
        ApplyPenalty();
        TellPenalty();
    }

    internal void TellSlots()
    {
        foreach (var slot in Slots)
            TellOwner(Wire.Rare(new vq.VMsgSkillInfo
            {
                ObjId = Id, SkillIdx = slot.Index, ActivateType = (byte)slot.Skill.AUTO, SkillGIdx = slot.Skill.SKILL_IDX,
                Blinks = slot.Skill.BLINKS, CoolDown = new((uint)CooldownOf(slot.Skill)), Opened = slot.IsOpen,
                SkillLevel = (uint)slot.Level, Remain = new((uint)Math.Max(0, slot.ReadyAt - FightTime)),
            }));
    }

    internal override void TellOwner(WireWriter message) => Viewer?.Send(message);

    private protected override void WriteIdentity(WireWriter to)
    {
        to.Text(Name).Long(Sheet.GuildSeq).Text(Sheet.GuildName).Int(Sheet.GuildEmblem)
            .Bool(IsInBattle).Bool(true).Bool(false).Int(0).Int(0).UInt(Camp).UInt(PlayerId)
            .Int(Sheet.Pet).Long(Sheet.UserSeq).Long(Sheet.HeroSeq).Int(Sheet.HeroIdx).Int(Sheet.Title).Int(0)
            .Leb((ulong)Sheet.Gear.Length);
        foreach (var item in Sheet.Gear)
            to.Int(item);
        to.Bool(false).Int(Riding).Int(Sheet.PartyId).Bool(false).Int(0);
    }

    private protected override void Think()
    {
        if (IsDeserted)
        {
            // The player is gone. His hero leaves the field too, unless a boss or another hero has hit him recently.
            Field.Leave(this);
            return;
        }
        if (penaltyEndsAt != 0 && Now >= penaltyEndsAt)
            SetPenalty(0);
        if (Now >= revivesAt)
            Revive(atStart: true);
        TellRooted();
        StepTravel();
        if (IsAlive && !IsLoading && flight == null)   // no fighting during a flight, when the hero is invulnerable
            Hunt();
        StepStick();
        if (held == null)
            SetHolding(false);
        StepBossFight();
    }

    private protected override void OnOffered(int[] skills, bool isOn)
    {
        foreach (var slot in Slots)
            if (skills.Contains(slot.Skill.SKILL_IDX))
                TellOwner(Wire.Offer(Id, slot.Index, isOn));
    }

    private protected override void OnRooted() => TellRooted();

    private protected override void OnSilenceChanged()
    {
        foreach (var slot in Slots)
            if (slot.Skill.AUTO != SkillUse.Basic)
                TellOwner(Wire.SkillEnabled(Id, slot.Index, !IsSilenced));
    }

    private protected override void OnDealt(long damage, bool isKill)
    {
        DamageDealt += damage;
        Kills += isKill ? 1 : 0;
    }

    private protected override void OnAttacked(Unit attacker, long damage)
    {
        DamageTaken += damage;
        if (attacker is HeroUnit or MonsterUnit { Kind.IsBoss: true })
            mayLeaveAt = Now + HeldAfterHit;
        CancelWalkIfCasting();
    }

    private protected override string DeathLook => "HeroFalls";

    private protected override void OnDied(Unit? killer)
    {
        Deaths++;
        SetRiding(0);
        LastFoe = null;
        GiveUpOrders();
        AwaitRevival(killer);
        if (killer is HeroUnit rival && rival != this)
        {
            rival.AnnounceKill(this);
            Field.Facts.Add(rival.FactOf(FactKind.BeatHero));
        }
        killsInLife = 0;
        Field.Facts.Add(FactOf(FactKind.Died) with { MobIdx = (killer as MonsterUnit)?.Kind.Row.MOB_IDX ?? 0 });
    }

    void AwaitRevival(Unit? killer)
    {
        TellRooted();
        TellOwner(Wire.Died(killer?.Name ?? ""));
        if (Field.Stage.Row.ON_DEAD != "REBIRTH_AUTO")
            return;
        var settings = Field.Content.Settings;
        var delay = settings.GetValueOrDefault("REBIRTH_DELAY_" + Field.Stage.Row.STAGE_TYPE)
            ?? settings.GetValueOrDefault("REBIRTH_DELAY_AUTO");
        revivesAt = Now + (float.TryParse(delay, out var seconds) ? (long)(seconds * 1000) : 0);
    }

    void TellRooted()
    {
        if (toldRooted != IsRooted)
            TellOwner(Wire.Steerable(Id, isFree: !IsRooted));
        toldRooted = IsRooted;
    }

    void SetRiding(int ride)
    {
        if (ride == Riding)
            return;
        Riding = ride;
        Tell(Wire.Ride(Id, ride));
        ApplyBuffs();
    }

    // Applies all lasting effects: passive skills, the seal's buff, temporary buffs and the revival penalty. Called
    // after each revival, and when the hero's data in `Sheet` changes.
    void ApplyLastingBuffs()
    {
        foreach (var slot in Slots)
            if (slot is { IsOpen: true, Skill.IsPassive: true })
                Field.Blows.Begin(slot.Skill, slot.Values, this, this, Heading, canBeBroken: false);
        if (Field.Content.Buffs.TryGetValue(Sheet.Seal, out var seal) && !HasBuff(seal.BUFF_IDX))
            AddBuff(seal, this, seal.Shown.STAT_VALUE, 0);
        foreach (var boon in Sheet.Boons)
        {
            var left = boon.Until * 1000 - clockStart - Now;
            if (left > 0 && !HasBuff(boon.BuffIdx) && Field.Content.Buffs.TryGetValue(boon.BuffIdx, out var row))
                AddBuff(row, this, row.Shown.STAT_VALUE, left);
        }
        ApplyPenalty();
    }

    // Adds or removes the revival penalty, which is the buff whose GROUP is "REBIRTH".
    void ApplyPenalty()
    {
        foreach (var buff in Field.Content.Buffs.Values.Where(buff => buff.Shown.GROUP == "REBIRTH"))
            if (penaltyEndsAt > Now)
                AddBuff(buff, this, buff.Shown.STAT_VALUE, penaltyEndsAt - Now);
            else
                RemoveBuff(buff.BUFF_IDX);
    }

    void TellPenalty() => TellOwner(Wire.Rare(new vq.VMsgRebirthDebuff
    {
        DebuffOn = penaltyEndsAt > Now, Until = Math.Max(0, penaltyEndsAt - Now) / 1000f,
    }));

    static Slot Fit(Slot slot, SheetSkill skill)
    {
        slot.Level = skill.Level;
        slot.IsOpen = skill.IsOpen;
        slot.Values = BattleContent.ValuesOf(slot.Skill, skill.Level);
        return slot;
    }

    void ChangeSlot(Slot slot, SheetSkill skill)
    {
        if (slot.Level != skill.Level)
            TellOwner(Wire.Rare(new vq.VMsgSkillLevelUpdate
            {
                ObjId = Id, SkillGUID = skill.SkillIdx, SkillLevel = (uint)skill.Level
            }));
        if (slot.IsOpen != skill.IsOpen)
        {
            // Variants of a skill share their cooldown. Otherwise, the player could switch to another variant and use
            // it at once.
            slot.ReadyAt = Slots.Where(other => other.Skill.Shown?.SKILL_GROUP == slot.Skill.Shown?.SKILL_GROUP)
                .Max(other => other.ReadyAt);
            TellOwner(Wire.SkillOpen(Id, slot.Index, skill.IsOpen));
            TellReady(slot);
        }
        Fit(slot, skill);
    }

    void TellLooks(HeroSheet before)
    {
        if (!Sheet.Gear.SequenceEqual(before.Gear))
            Tell(Wire.Rare(new vq.VMsgPartChanged { ObjId = Id, ITEM_IDX = Sheet.Gear }));
        if (Sheet.Pet != before.Pet)
            Tell(Wire.Rare(new vq.VMsgPetUpdate { ObjId = Id, PetIdx = Sheet.Pet }));
        if (Sheet.Title != before.Title)
            Tell(Wire.Rare(new vq.VMsgTitleChanged { ObjId = Id, TITLE_IDX = Sheet.Title }));
        if (Sheet.PartyId != before.PartyId)
            Tell(Wire.Rare(new vq.VMsgPartyIdChanged { ObjId = Id, PartyId = Sheet.PartyId }));
        if ((Sheet.GuildSeq, Sheet.GuildName, Sheet.GuildEmblem) != (before.GuildSeq, before.GuildName, before.GuildEmblem))
            Tell(Wire.Rare(new vq.VMsgGuildChanged
            {
                ObjId = Id, GuildSeq = Sheet.GuildSeq, GuildName = Sheet.GuildName, GuildEmblem = Sheet.GuildEmblem,
            }));
    }
}
