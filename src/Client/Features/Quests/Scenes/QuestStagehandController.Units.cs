namespace Larkfield;

public partial class QuestStagehandController
{
    static bool HasTables => MainDataProvider.instance.Alive();

    Transform? UnitRoot => is_edit_mode ? new SceneObject("broot").Transform : KBattleScript.s_instance.OrNull()?.broot;

    void setHeroUnit(NPCUnitObject o, string id, bool is_del)
    {
        dialogUnitDic[id] = o;
        if (is_del)
            new_list.Add(o);
        if (o.mgo.rt.Alive())
            VLUtil.ChangeLayers(o.mgo.rt.Object, "NPC");
    }

    public void LoadHero(HeroLoader hl)
    {
        if (HasTables && getHeroUnit(hl.ID) is { } known)
        {
            SceneUnits.ShowAgain(known);
        }
        else if (HasTables && SceneUnits.IndexOf(hl.HERO_ID) is not 0 and var hero)
        {
            if (NPCUnitObject.CreateHeroUnit(hero, UnitRoot, hl.NO_WEAPON, hl.IS_PLAYER) is { } unit)
            {
                SceneUnits.Place(unit, hl, hl.SPOT_NAME);
                setHeroUnit(unit, hl.ID, true);
                SceneUnits.ShowAgain(unit);
            }
            else
            {
                Log.Error("NPC ERROR :" + hl.HERO_ID);
            }
        }
        NextScene();
    }

    public void LoadNPC(NPCLoader nl)
    {
        if (HasTables && getHeroUnit(nl.ID) is { } known)
        {
            SceneUnits.ShowAgain(known);
        }
        else if (HasTables)
        {
            var npc = SceneUnits.IndexOf(nl.NPC_ID);
            var unit = nl.use_field_npc ? NPCFactory.getNpcUnitObject(npc) : null;
            if (unit == null)
            {
                unit = NPCUnitObject.CreateNPCUnit(npc, SceneUnits.IndexOf(nl.JOB_ID), UnitRoot);
                SceneUnits.Place(unit, nl, nl.SPOT_NAME);
            }
            setHeroUnit(unit, nl.ID, !nl.use_field_npc);
        }
        NextScene();
    }

    public void LoadMonster(MonsterLoader nl)
    {
        if (HasTables && getHeroUnit(nl.ID) is { } known)
        {
            SceneUnits.ShowAgain(known);
        }
        else if (HasTables && MainDataProvider.getMonsterProvider()?.getInfo(SceneUnits.IndexOf(nl.MONSTER_ID)) is { } row)
        {
            var unit = NPCUnitObject.CreateMonsterUnit(row.MOB_IDX, row.BASE_MOB_IDX, UnitRoot);
            SceneUnits.Place(unit, nl, nl.SPOT_NAME);
            setHeroUnit(unit, nl.ID, true);
        }
        NextScene();
    }

    public void CloseHero(HeroCloser hc)
    {
        if (HasTables && getHeroUnit(hc.ID) is { } unit)
            SceneUnits.Show(unit, !hc.hide);
        NextScene();
    }

    public void MoveHero(HeroMover hm)
    {
        if (HasTables && getHeroUnit(hm.ID) is { } unit && SceneUnits.PointOf(hm, hm.SPOT_NAME) is { } target)
        {
            SceneUnits.Walk(unit, target, hm.DURATION, hm.MOTION_SPEED, () =>
            {
                if (this.Alive())
                    CallLater(nameof(NextScene), 0.3f);
            });
            return;
        }
        if (HasTables)
            Log.Error(SceneUnits.NoUnit + hm.ID);
        NextScene();
    }

    public void HeroEmotion(HeroEmotionSetter he)
    {
        if (!HasTables)
            return;
        if (getHeroUnit(he.ID) is { } unit)
            SceneUnits.Emote(unit, he.EMOTION, he.DURATION, he.isLoop);
        else
            Log.Error(SceneUnits.NoUnit + he.ID);
    }

    public void HeroWeaponDisplay(HeroShortCutDisplay hc)
    {
        if (HasTables && getHeroUnit(hc.ID) is { } unit)
            Guard.Run(() => SceneUnits.ShowWeapons(unit, !hc.hide));
        NextScene();
    }
}
