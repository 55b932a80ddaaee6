namespace Larkfield;

[UnusedHere]
public class ChapterOnClickEventHandler : Component
{
    public void OnClick() => MainDataManager.getQuestDataManager()?.Fire("onChapterSelected");
}
