namespace Larkfield;

public class PVPFieldLoadingController : MatchLoadingController
{
    protected override string TimeOut => "pvploading";
    public override void OnLoadDone() => MainDataManager.getPvpDataManager()?.sendLoadingDoneMsg();
}
