namespace Larkfield;

/// <summary>The search for players by name.</summary>
public class FriendSearchController : Component
{
    public string tabKey_friend = "", tabKey_guild = "";

    public void SearchFriend(InputField input) => MainDataManager.getFriendDataManager()?.SearchFriendList(input.value);
    public void clearSearchFriend(InputField input) => input.value = "";

    /// <summary>Chooses the notice of a tab with an empty list.</summary>
    public void setGridByTabName(string now_TabKey, SceneObject normal, SceneObject search, SceneObject friend_empty,
        SceneObject guild_empty, SceneObject g_member_empty)
    {
        var isSearch = now_TabKey.Contains("SEARCH", StringComparison.Ordinal);
        normal.SetActive(!isSearch);
        search.SetActive(isSearch);
        if (isSearch)
            return;
        var inGuild = MainDataManager.userInfoMgr?.getUserInfo()?.IN_GUILD == true;
        friend_empty.SetActive(now_TabKey == tabKey_friend);
        guild_empty.SetActive(now_TabKey == tabKey_guild && !inGuild);
        g_member_empty.SetActive(now_TabKey == tabKey_guild && inGuild);
    }
}

/// <summary>Redraws a list of friends once after any number of changes.</summary>
public class FriendsInfoController : Component
{
    [State] public bool isFriendUpdate;
    Action? ev_FriendUpdate;

    protected override void OnCreated()
    {
        ev_FriendUpdate = () => isFriendUpdate = true;
        MainDataManager.getFriendDataManager()?.setVoidDelegate("onFriendListUpdate", ev_FriendUpdate);
    }

    protected override void OnDestroyed()
    {
        if (ev_FriendUpdate != null)
            MainDataManager.getFriendDataManager()?.removeVoidDelegate("onFriendListUpdate", ev_FriendUpdate);
    }

    public void CheckFriendListUpdate(GridMapper? g)
    {
        if (!isFriendUpdate || !g.Alive() || !g.Object.ActiveInHierarchy)
            return;
        g.reloadDrawedData();
        isFriendUpdate = false;
    }
}

/// <summary>Clears the found players when its screen is closed, so that the next search begins empty.</summary>
public class ResetSearchedList : Component
{
    protected override void OnDestroyed() => MainDataManager.getFriendDataManager()?.clearSearchFriendList();
}

/// <summary>Players around who may become friends.</summary>
public class RecommendFriendListController : Component
{
    public GridMapper? recommendGridMapper;
    public SceneObject? recommendLayer;

    protected override void OnEnabled() => DrawRecommendFriendList();
    public void doRedraw() => DrawRecommendFriendList();
    public void DisableRecommend() => recommendLayer.OrNull()?.SetActive(false);

    public void DrawRecommendFriendList() => MainDataManager.getFriendDataManager()?.LoadRecommendFriendList(list =>
    {
        if (!this.Alive())
            return;
        recommendLayer.OrNull()?.SetActive(true);
        recommendGridMapper.OrNull()?.setData(list, false);
    });
}
