namespace Larkfield;

/// <summary>On an empty place for gear: a touch shows the bag's items for it.</summary>
public class BagTabOpener : Component
{
    const string Bag = "UI_Hero_Equip";

    public string TabGroup = "HERO_INVEN", TabKey = "";

    void OnClick()
    {
        if (MainSceneItem.peek_scene() == Bag)
        {
            VLTabManager.changeTabMenu(TabGroup, TabKey);
            return;
        }
        VLTabManager.setTabMenu(TabGroup, TabKey);
        MainSceneItem.LoadScenes(Bag, true, null, true);
    }
}
