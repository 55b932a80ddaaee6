namespace Larkfield;

// The units that the actions of state machines load. A scene that has any begins with InitCutScene and ends with
// ClearCutScene.
public partial class QuestDataManager
{
    Dictionary<string, NPCUnitObject> dialogUnitDic = [];
    List<NPCUnitObject> new_list = [];

    public NPCUnitObject? getHeroUnit(string id) => dialogUnitDic.GetValueOrDefault(id);

    /// <summary>Registers a hero's unit; with `is_del` it is removed at the end of the scene.</summary>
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
