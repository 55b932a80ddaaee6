namespace Larkfield;

/// <summary>The search for players by name.</summary>
public class FriendSearchController : Component
{
    public string tabKey_friend = "", tabKey_guild = "";

    public void SearchFriend(InputField input) => MainDataManager.getFriendDataManager()?.SearchFriendList(input.value);
    public void clearSearchFriend(InputField input) => input.value = "";

    /// <summary>On the search tab, shows the search. On the other tabs, shows the list, and selects the notice for when
    /// it is empty: no friends, no guild or no guild members.</summary>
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

/// <summary>Redraws a list of friends after changes, at most once per frame.</summary>
[UnusedHere]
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

/// <summary>Clears the search results when its screen is closed, so that the next search starts empty.</summary>
public class ResetSearchedList : Component
{
    protected override void OnDestroyed() => MainDataManager.getFriendDataManager()?.clearSearchFriendList();
}

/// <summary>Lists players in the same field who could become friends.</summary>
public class RecommendFriendListController : Component
{
    public GridMapper? recommendGridMapper;
    public SceneObject? recommendLayer;

    // How often to look for newcomers while nobody is listed, in seconds.
    const float LookEvery = 2;

    protected override void OnEnabled()
    {
        DrawRecommendFriendList();
        CallRepeatedly(nameof(LookForNewcomers), LookEvery, LookEvery);
    }

    protected override void OnDisabled() => CancelCalls(nameof(LookForNewcomers));

    public void LookForNewcomers()
    {
        if (recommendGridMapper.Alive() && recommendGridMapper.Object.Children.Count == 0)
            DrawRecommendFriendList();
    }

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
