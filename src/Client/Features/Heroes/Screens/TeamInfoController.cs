namespace Larkfield;

[UnusedHere]
public class TeamInfoController : Component
{
    public string teamType = "";
    public DataMapper? datamapper;

    protected override void OnCreated() => datamapper = GetComponent<DataMapper>();
    protected override void OnEnabled() => setTeamInfo();

    public void setTeamInfo()
    {
        if (datamapper.Alive())
            Log.Error("TEAM 삭제중");
    }
}
