namespace Larkfield;

/// <summary>Shows the gifts that the selected NPC likes, and the bonus of each affinity rank.</summary>
public class CommunityController : Component
{
    protected override void OnEnabled() => Show();

    public void Show()
    {
        if (SelectedNpc.Row is { } npc && MainDataProvider.getCommunityProvider()?.getInfo(npc.NPC_IDX) is { } community)
            Object.Bind(community);
    }
}

/// <summary>A slot in the list of all NPCs that accept gifts.</summary>
public class CommunityListSlotController : Component
{
    rk.Npc? npc;

    protected override void OnEnabled() => npc = this.Bound<rk.Npc>();

    public void showCommunityInfo()
    {
        if (npc != null && MainDataProvider.getCommunityProvider()?.getInfo(npc.NPC_IDX) is { } community)
            PopupManager.showPopup("CommunityInfoPopup", isFirst: true).Bind(community);
    }

    public void traceNpc()
    {
        var list = GetComponentAbove<DeviceBackController>();
        if (npc != null && NpcVisit.BeginAtNearestPlace(npc))
            list.OrNull()?.RunEvent();   // closes the list, as in `NpcNaviController`
    }
}

/// <summary>A slot with an item, or a type of items, that an NPC likes.</summary>
public class NpcFavItemSlotController : Component
{
    public void showFavItemInfo()
    {
        if (this.Bound<rk.FAVOR_INFO>()?.ITEM is not { } item)
            return;
        PopupManager.showInfoPopup(item.ITEM_CATEGORY2).OrNull()?.GetComponentBelow<DataMapper>(true)
            .OrNull()?.setData(new rk.UserItem
            {
                ITEM_IDX = item.ITEM_IDX, ITEM_TYPE_IDX = item.ITEM_TYPE_IDX, ITEM_GRADE = item.GRADE, ITEM_CNT = 1,
                STACK_TYPE = item.STACK_TYPE,
            });
    }

    public void showFavItemTypeInfo()
    {
        if (this.Bound<rk.FAVOR_INFO>() is { } favor)
            PopupManager.showPopup("FavItemTypeInfoPopup", isFirst: true).Bind(favor);
    }
}

/// <summary>Scrolls the list of bonuses for the player's affinity with an NPC to the current affinity rank.</summary>
public class NpcStatGridCallBack : GridCallBack
{
    const float BottomMargin = 10;

    /// <summary>The local y coordinate of the lower edge of the grid with the rank bonuses.</summary>
    [State] public float max_height;

    public override void Focus()
    {
        if (GetComponent<GridMapper>() is not { grid: { } grid } mapper)
            return;
        DataMapper? focus = null;
        foreach (var item in mapper.getDrawedDataMapperList())
        {
            if (item.getData<rk.LevelStatGroup>() is { SELECTED: true })
                focus = item;
            if (item.Transform.LocalPosition.Y < max_height)
                max_height = item.Transform.LocalPosition.Y - grid.cellHeight - BottomMargin;
        }
        focus.OrNull()?.Object.Send("_onclick");
    }

    /// <summary>Scrolls the item to the top.</summary>
    public void setScrollSelected(DataMapper dm) => scroll_to(-dm.Transform.LocalPosition.Y);

    public void scroll_to(float to_y)
    {
        if (GetComponentAbove<ScrollView>() is { } view)
            view.MoveRelative(new(0, to_y - view.Transform.LocalPosition.Y, 0));
    }

    /// <summary>Corrects the scroll position if it is above the list's first row or below its last one.</summary>
    public void rearrangeTreeview()
    {
        if (GetComponentAbove<ScrollView>() is not { } view || GetComponentAbove<Panel>() is not { } panel)
            return;
        if (panel.ViewHeight + view.Transform.LocalPosition.Y + max_height is > 0 and var beyond)
            view.MoveRelative(new(0, -beyond, 0));
        if (view.Transform.LocalPosition.Y is < 0 and var height)
        {
            Log.Error($"{height}");
            view.MoveRelative(new(0, -height, 0));
        }
    }
}
