using System.Text;
using vq;

namespace Larkfield;

// Handlers of hits, floating texts and kills, and of the server's debug messages.
public partial class KBattleScript
{
    void CMD_Damaged(VMsgDamaged m)
    {
        if (FindUnit(m.ObjId) is not { } victim || GetTemplate(m.Prefab) is not { } template)
            return;
        if (getCurrentUnitObject() is { } hero)
        {
            var isByHero = m.CasterId == hero.getId;
            if (victim == hero && !isByHero)
            {
                hitByVQ = true;
                WarnIfHidden(hero);
            }
            if (victim == hero.target && isByHero && hero.jobConfigSet.CLEAR_TARGETING_EFFECT_ON_ATTACK)
            {
                targettingEffect?.setEnd();
                targettingEffect = null;
            }
        }
        ShowFloatingText(victim, template, m.Damage.ToString());
    }

    // The real time from which the player may be warned again.
    double warnsAgainAt;

    // Tells a player who can't see the field that his hero is being hit. Says nothing of a hero who defends himself
    // well.
    void WarnIfHidden(ZUnitObject hero)
    {
        const float weak = 0.5f;
        const double betweenWarnings = 8;
        var isSafe = (IsLed || autoMode != PlayerAutoMode.MANUAL) && hero.hpRatio?.ex.Eval() >= weak;
        if (!IsFieldHidden || isSafe || hero.isDead || Clock.RealTime < warnsAgainAt)
            return;
        warnsAgainAt = Clock.RealTime + betweenWarnings;
        PopupManager.ToastAlert(L.T("지금 공격받고 있습니다!"), 3f);
    }

    void CMD_NoDamaged(VMsgNoDamaged m)
    {
        if (FindUnit(m.ObjId) is { } unit && GetTemplate(m.Prefab) is { } template)
            ShowFloatingText(unit, template, null);
    }

    void CMD_TextUp(VMsgTextUp m)
    {
        if (FindUnit(m.ObjId) is { } unit && GetTemplate(m.Prefab) is { } template
            && BattleProvider.GetPivotString(m.Format) is { Length: > 0 } format)
            ShowFloatingText(unit, template, string.Format(format, m.Value));
    }

    // Shows a copy of the template above a unit. The copy moves and removes itself. If `text` is null, it keeps the
    // template's text.
    void ShowFloatingText(ZUnitObject unit, SceneObject template, string? text)
    {
        var instance = unit.Insert3At(broot, "Pivot/Center", new NormalBattlePrefabMgr(template, false), asChild: false);
        if (text == null)
            return;
        instance.SetOnCreate(o =>
        {
            if (o.GetComponentBelow<Label>() is { } label)
                label.text = text;
            if (o.GetComponentBelow<TextMesh>() is { } mesh)
                mesh.text = text;
            if (o.GetComponentBelow<BitmapTextMesh>() is { } bitmap)
                bitmap.text = text;
        });
    }

    void CMD_BattleMode(VMsgBattleMode m) => FindUnit(m.ObjId)?.SetBattleMode(m.BattleMode);

    void CMD_KillingSpree(VMsgKillingSpree m)
    {
        MainDataManager.getPvpDataManager()?.AddKill(new()
        {
            KillerCamp = m.KillerCamp,
            KillerHero = m.KillerHero,
            KillerSeq = m.KillerSeq,
            KillerName = m.KillerName,
            KillerGuild = m.KillerGuild,
            VictimCamp = m.VictimCamp,
            VictimHero = m.VictimHero,
            VictimSeq = m.VictimSeq,
            VictimName = m.VictimName,
            VictimGuild = m.VictimGuild,
            MultiKill = m.MultiKill,
            ChainKill = m.ChainKill,
            Shutdown = m.Shutdown,
        });
        if (GetCampBoss((uint)m.KillerCamp) is { } boss)
            boss.POINT.value++;
    }

    // --- Debug messages from the server. The client ignores `VMsgDebugArea`

    void CMD_DebugArea(VMsgDebugArea m) { }

    void DebugMsg(VMsgDebugMsg m)
    {
        if (m is { Code: "DELAY", Msg: [var milliseconds, ..] })
            KBattleNetConnect.MAX_DELAY = milliseconds * 1000L;
    }

    // Writes the fight's damage and healing to two CSV files in the player's data folder.
    void CMD_DebugDPS(VMsgDebugDPS m)
    {
        StringBuilder damage = new(), healing = new();
        foreach (var item in m.DPS ?? [])
        {
            var skill = MainDataProvider.getHeroSkillProvider()?.getInfo(item.SkillGUID)?.SKILL_NAME
                ?? $"??GUID={item.SkillGUID}";
            var table = item.Aggro < 0 ? healing : damage;
            table.AppendLine($"{item.Tick - m.DPS![0].Tick},{skill},{item.Dmg}, {item.Aggro}");
        }
        if (KeyValueStore.Folder is { } folder)
        {
            var time = Clock.Now.ToString("MMddhhmmss");
            File.WriteAllText(Path.Combine(folder, $"dps-{time}.csv"), damage.ToString());
            File.WriteAllText(Path.Combine(folder, $"hps-{time}.csv"), healing.ToString());
        }
        Log.Info(damage.ToString());
        Log.Info(healing.ToString());
    }
}
