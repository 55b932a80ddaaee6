namespace Larkfield;

// Further overlays that fade the screen: white ones, and those for cut scenes.
public partial class QuestDialogueController
{
    public void FadeInWhite(FadeInController fade) => FadeIn("QuestSceneFadeIn_White");
    public void FadeIn_CUI(FadeInController fade) => FadeIn("QuestSceneFadeIn_CUI");
    public void FadeInWhite_CUI(FadeInController fade) => FadeIn("QuestSceneFadeIn_White_CUI");
    public void FadeOutWhite(FadeOutController fade) => FadeOut("QuestSceneFadeOut_White");
    public void FadeOut_CUI(FadeOutController fade) => FadeOut("QuestSceneFadeOut_CUI");
    public void FadeOutWhite_CUI(FadeOutController fade) => FadeOut("QuestSceneFadeOut_White_CUI");
    public void FadeInOutWhite(FadeInOutController fade) => FadeInOut("QuestSceneFadeInOut_White");
    public void FadeInOut_CUI(FadeInOutController fade) => FadeInOut("QuestSceneFadeInOut_WhiteCUI");
    public void FadeInOutWhite_CUI(FadeInOutController fade) => FadeInOut("QuestSceneFadeInOut_White_CUI");
}
