namespace Larkfield;

// The units of a scene. Most exist only in the client. Those that other players must see are created on the battle
// server.
public partial class QuestDialogueController
{
    /// <summary>The units that are removed when the quest scene ends.</summary>
    public readonly List<NPCUnitObject> new_list = [];

    /// <summary>The animation controllers that the scene has replaced, by the unit's id. The units get them back when
    /// the scene ends.</summary>
    public readonly Dictionary<string, AnimationController> animOverrideDic = [];
    public readonly List<string> npc_key_list = [];
    [State] public bool hide_hero;

    static bool HasTables => MainDataProvider.instance.Alive();

    void setHeroUnit(NPCUnitObject o, string id, bool is_del)
    {
        dialogUnitDic[id] = o;
        if (is_del)
            new_list.Add(o);
    }

    // The parent of the scene's units: the field's root, or a new object when the scene is tested outside the game.
    Transform? UnitRoot => is_edit_mode ? new SceneObject("broot").Transform : KBattleScript.s_instance.OrNull()?.broot;

    public void LoadHero(HeroLoader hl)
    {
        if (!HasTables)
        {
            NextScene();
            return;
        }
        if (getHeroUnit(hl.ID) is { } known && known.mgo.rt.Alive())
        {
            SceneUnits.ShowAgain(known);
            NextScene();
            return;
        }
        var hero = hl.IS_PLAYER ? MainDataManager.getUnitDataManager()?.getMainUnit()?.HERO_IDX ?? 0
            : SceneUnits.IndexOf(hl.HERO_ID);
        if (NPCUnitObject.CreateHeroUnit(hero, UnitRoot, hl.NO_WEAPON, hl.IS_PLAYER) is { mgo.rt: { } root } unit)
        {
            SceneUnits.Place(unit, hl, hl.SPOT_NAME);
            setHeroUnit(unit, hl.ID, true);
            VLUtil.ChangeLayers(root.Object, "SceneNPC");
            unit.mgo.AddOnRealizedChanged(() => DressHero(unit, hl));
        }
        else
        {
            Log.Error("NPC ERROR :" + hl.HERO_ID);
        }
        NextScene();
    }

    void DressHero(NPCUnitObject unit, HeroLoader hl)
    {
        if (!unit.mgo.IsRealized)
            return;
        if (hl.ANI_OVERRIDER.Alive() && unit.mgo.animator.OrNull() is { Controller: { } own } animator
            && own != hl.ANI_OVERRIDER)
        {
            animOverrideDic[hl.ID] = own;
            animator.Controller = hl.ANI_OVERRIDER;
        }
        SceneUnits.KeepDetail(unit);
    }

    public void LoadNPC(NPCLoader nl, string unitAnimType)
    {
        if (!HasTables)
        {
            NextScene();
            return;
        }
        var (npc, job) = (SceneUnits.IndexOf(nl.NPC_ID), SceneUnits.IndexOf(nl.JOB_ID));
        if (npc == 0)
            Log.Error("npc_guid is null !! : " + nl.NPC_ID);
        if (getHeroUnit(nl.ID) is { } known)
        {
            SceneUnits.ShowAgain(known);
            NextScene();
            return;
        }
        var unit = nl.use_field_npc ? NPCFactory.getNpcUnitObject(npc) : null;
        if (unit == null)
        {
            if (job == 0)
                Log.Error("job_guid is null !! : " + nl.JOB_ID);
            unit = NPCUnitObject.CreateNPCUnit(npc, job, UnitRoot, unitAnimType);
            SceneUnits.Place(unit, nl, nl.SPOT_NAME);
        }
        AddStranger(unit, nl.ID, !nl.use_field_npc);
    }

    public void LoadMonster(MonsterLoader nl)
    {
        if (!HasTables)
        {
            NextScene();
            return;
        }
        if (getHeroUnit(nl.ID) is { } known)
        {
            SceneUnits.ShowAgain(known);
            NextScene();
            return;
        }
        var index = SceneUnits.IndexOf(nl.MONSTER_ID);
        if (index == 0 || BattleProvider.Current?.GetJobConfig(index) is not { } job)
        {
            Log.Error(index == 0 ? $"NO GUID INFO :[{nl.MONSTER_ID}]" : $"NO Job config :[{index}  {index}]");
            NextScene();   // This unit can't be created, so continue the scene without it.
            return;
        }
        var unit = NPCUnitObject.CreateMonsterUnit(index, job.ModelIndex(), UnitRoot);
        SceneUnits.Place(unit, nl, nl.SPOT_NAME);
        AddStranger(unit, nl.ID, true);
    }

    // Adds a unit to the scene. The scene continues when the unit's model is loaded.
    void AddStranger(NPCUnitObject unit, string id, bool isOwn)
    {
        if (unit.mgo.rt.Alive())
            VLUtil.ChangeLayers(unit.mgo.rt.Object, "SceneNPC");
        setHeroUnit(unit, id, isOwn);
        SceneUnits.WhenReady(this, unit, () =>
        {
            SceneUnits.KeepDetail(unit);
            NextScene();
        });
    }

    public void CloseHero(HeroCloser hc)
    {
        HideUnit(hc.ID, hc.hide);
        NextScene();
    }

    void HideUnit(string id, bool hide)
    {
        if (HasTables && getHeroUnit(id) is { } unit)
            SceneUnits.Show(unit, !hide);
    }

    public void MoveHero(HeroMover hm)
    {
        if (!HasTables)
        {
            NextScene();
        }
        else if (getHeroUnit(hm.ID) is not { } unit)
        {
            Log.Error(SceneUnits.NoUnit + hm.ID);
            NextScene();
        }
        else if (SceneUnits.PointOf(hm, hm.SPOT_NAME) is not { } target)
        {
            Log.Error($"The field has no spot {hm.SPOT_NAME} for {hm.ID}");
            NextScene();
        }
        else
        {
            SceneUnits.Walk(unit, target, hm.DURATION, hm.MOTION_SPEED, () => CallLaterIfAlive(0.3f));
        }
    }

    void CallLaterIfAlive(float seconds)
    {
        if (this.Alive())
            CallLater(nameof(NextScene), seconds);
    }

    public void HeroEmotion(HeroEmotionSetter he) => Emote(he.ID, he.EMOTION, he.DURATION, he.isLoop, "");

    void HeroEmotion2(HeroEmotionSetterController he)
        => Emote(he.ID, he.EMOTION, he.DURATION, he.isLoop, "  " + Object.Name);

    void Emote(string id, string emotion, float seconds, bool isLoop, string where)
    {
        if (!HasTables)
            return;
        if (getHeroUnit(id) is { } unit)
            SceneUnits.Emote(unit, emotion, seconds, isLoop);
        else
            Log.Error(SceneUnits.NoUnit + id + where);
    }

    public void HeroWeaponDisplay(HeroShortCutDisplay hc)
    {
        if (HasTables && getHeroUnit(hc.ID) is { } unit)
            Guard.Run(() => SceneUnits.ShowWeapons(unit, !hc.hide));
        NextScene();
    }

    void RemoveUnits()
    {
        foreach (var (id, own) in animOverrideDic)
            if (getHeroUnit(id)?.mgo.animator.OrNull() is { } animator)
                animator.Controller = own;
        animOverrideDic.Clear();
        foreach (var unit in new_list)
            Guard.Run(unit.setEnd);
        new_list.Clear();
        dialogUnitDic.Clear();
    }

    // --- NPCs that the battle server creates, moves and removes for the scene

    static void Send(vq.IPacketEncoder message) => KBattleScript.s_instance.OrNull()?.Send(message);

    public void ServerNpcMaker(NpcMaker nl)
    {
        if (HasTables)
        {
            var index = SceneUnits.IndexOf(nl.MONSTER_ID);
            if (index == 0)
                Log.Error("MONSTER GUID IS NULL : " + nl.MONSTER_ID);
            else
                Send(new vq.CNewNpcMonster
                {
                    NpcIdx = index, NpcKey = nl.NPC_KEY, Pos = SceneUnits.PointOf(nl, nl.SPOT_NAME) ?? default
                });
        }
        NextScene();
    }

    public void ServerNpcMover(NpcMover nl)
    {
        if (!HasTables || MainDataManager.getQuestDataManager() is not { } quests)
        {
            NextScene();
            return;
        }
        var way = new List<vq.GPoint>();
        foreach (var point in nl.Object.Children.ToArray())
        {
            point.SetActive(false);
            way.Add(SceneUnits.PointOf(point.Transform));
        }
        quests.AddNpcMoveDone(nl.NPC_KEY, NextScene);
        npc_key_list.Add(nl.NPC_KEY);
        Send(new vq.CNpcMonsterMove { NpcIdx = SceneUnits.IndexOf(nl.MONSTER_ID), NpcKey = nl.NPC_KEY, PosList = [.. way] });
    }

    public void ServerNpcClear(NpcClear nc)
    {
        RemoveServerNpc(nc.NPC_KEY);
        NextScene();
    }

    static void RemoveServerNpc(string key) => Send(new vq.CNpcMonsterClear { NpcKey = key });

    void ForgetServerNpcs()
    {
        foreach (var key in npc_key_list)
            MainDataManager.getQuestDataManager()?.RemoveNpcMoveDone(key);
        npc_key_list.Clear();
    }
}

/// <summary>The animation with which a unit expresses an emotion during a dialogue line.</summary>
sealed class HeroEmotionSetterController
{
    public string ID = "", EMOTION = "";
    public float DURATION = 3;
    public bool isLoop;
}
