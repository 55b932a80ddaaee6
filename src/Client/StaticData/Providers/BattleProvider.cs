namespace Larkfield;

/// What battles need of the static data: configurations of jobs, skills, fields and effects, as the battle server writes them.
public partial class BattleProvider : DataProvider
{
    public override string RESOURCE_NAME => "B_JOB";
}
