namespace Larkfield;

/// <summary>An empty equipment slot. A tap opens the bag tab with the items that fit.</summary>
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
