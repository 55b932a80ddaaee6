namespace Larkfield;

// The heroes and NPCs that appear in quest scenes built as state machines. Such a scene begins with `InitCutScene` and
// ends with `ClearCutScene`.
public partial class QuestDataManager
{
    Dictionary<string, NPCUnitObject> dialogUnitDic = [];
    List<NPCUnitObject> new_list = [];

    public NPCUnitObject? getHeroUnit(string id) => dialogUnitDic.GetValueOrDefault(id);

    /// <summary>Registers a hero's unit. If `is_del` is set, it is removed at the end of the scene.</summary>
    public void setHeroUnit(NPCUnitObject o, string id, bool is_del)
    {
        dialogUnitDic[id] = o;
        if (is_del)
            new_list.Add(o);
    }

    public void InitCutScene() => (dialogUnitDic, new_list) = ([], []);

    public void ClearCutScene()
    {
        foreach (var unit in new_list)
            Guard.Run(unit.mgo.Destroy);
        InitCutScene();
    }
}
