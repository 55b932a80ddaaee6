using System.Globalization;

namespace Larkfield;

// The list of worlds and the selection of one.
public partial class LoginController
{
    public void ShowWorldList() => PreLogin(null);

    /// <summary>Loads and shows the list of game worlds. A null `l_type` keeps the current sign-in type, and shows the
    /// last list again if it is still recent.</summary>
    public void PreLogin(string? l_type)
    {
        if (l_type == null && Clock.Now - dtPreLogin < TimeSpan.FromSeconds(FreshFor))
        {
            setActiveLoginStep(LOGIN_STEP.SERVER_LIST);
            return;
        }
        login_type = l_type ?? login_type;
        dtPreLogin = Clock.Now;
        var form = new WebForm().Add("id", PlayerId).Add("where", login_type);
        Ask<rk.WorldListInfo>(UrlManager.GetURLPreLogin(InfoServer), form, "1",
            (refusal, _) => ShowPopup(null, refusal, isClose: true), worlds => ListWorlds(worlds, l_type != null));
        if (l_type == Developer)
            SDKManager.SetVLPID(PlayerId);
        SDKManager.PreloginPID = PlayerId;
    }

    void ListWorlds(rk.WorldListInfo reply, bool isLogin)
    {
        rk.WorldInfo[] worlds = [.. (reply.AllWorldList ?? []).OfType<rk.WorldInfo>()];
        var heroes = new Dictionary<int, rk.UserWorldInfo>();
        foreach (var hero in (reply.UserWorldList ?? []).OfType<rk.UserWorldInfo>())
            heroes[hero.WORLD_ID] = hero;
        VLUtil.DestroyAllChildren(grid);
        slot_list.Clear();
        if (Array.TrueForAll(worlds, w => w.WORLD_STATUS == Maintenance))
        {
            TellAllClosed(worlds);
            return;
        }
        foreach (var world in worlds)
        {
            world.USER_WORLD_INFO = heroes.GetValueOrDefault(world.WORLD_ID) ?? new();
            if (PrefabMananger.SlotInstantiateToParentLocalZero("WorldSelectSlot", grid!.Transform) is { } slot)
                slot_list.Add(new(slot, world));
        }
        setRecommendWorld(Recommend(worlds)!);
        grid!.Reposition();
        VLUtil.ResetPosition(grid);
        Log.Info($"Worlds: {worlds.Length}");
        if (isLogin)
            ShowWorldSelect();
        else
            setActiveLoginStep(LOGIN_STEP.SERVER_LIST);
        Publisher.OrNull()?.ShowPromotion(PromotionOfLogin, null);
    }

    void TellAllClosed(rk.WorldInfo[] worlds)
    {
        ShowBanner(ServerNameCheckLayer);
        var notice = worlds.Select(w => w.CHECK_MESSAGE).FirstOrDefault(text => !string.IsNullOrEmpty(text));
        ShowPopup(null, notice == null ? "현재 모든 서버가 점검 중입니다.\n잠시 후 다시 접속해 주시기 바랍니다." : WithLineBreaks(notice), isClose: true);
    }

    /// <summary>Converts the characters `\n` to line breaks, because the info server sends them in this form.</summary>
    internal static string WithLineBreaks(string text) => text.Replace(@"\n", "\n", StringComparison.Ordinal);

    /// <summary>Returns the world to suggest: the one with the fewest players among the worlds that the server
    /// recommends. If there are none, chooses among all open worlds.</summary>
    internal static rk.WorldInfo? Recommend(rk.WorldInfo[] worlds)
        => worlds.Where(w => w.WORLD_STATUS != Maintenance).OrderBy(w => w.WORLD_STATUS == Recommended ? 0 : 1)
            .ThenBy(w => w.WORLD_CONNECTED_TOTAL).FirstOrDefault();

    void setRecommendWorld(rk.WorldInfo recommendWorldInfo)
    {
        recommendWorldId = recommendWorldInfo.WORLD_ID;
        recommendWorldInfo.WORLD_STATUS = Recommended;
        var last = KeyValueStore.GetInt("LASTLOGIN_WORLD", -1);
        // Prefer the world of the last login, then the current selection, which must survive a reload of the list.
        var chosen = slot_list.Find(s => s.worldInfo.WORLD_ID == last)
            ?? slot_list.Find(s => s.worldInfo.WORLD_ID == selectedWorld?.WORLD_ID);
        Select(chosen?.worldInfo ?? recommendWorldInfo);
    }

    public void SetSelectedWorld(int worldid)
    {
        if (slot_list.Find(s => s.worldInfo.WORLD_ID == worldid) is { } slot)
            Select(slot.worldInfo);
    }

    void Select(rk.WorldInfo world)
    {
        selectedWorld = world;
        foreach (var slot in slot_list)
        {
            slot.worldInfo.SELECTED_WORLD = slot.worldInfo == world;
            slot.gameObject.GetComponent<DataMapper>().OrNull()?.setData(slot.worldInfo);
        }
        setWorldText();
    }

    public void setWorldText()
    {
        if (selectedWorld is not { } world)
            return;
        foreach (var label in (Label?[])[ServerNameRecommendLabel, ServerNameCheckLabel, ServerNameNormalLabel])
            if (label.Alive())
                label.text = world.WORLD_NAME ?? "";
        KeyValueStore.Set("CONNECT_WORLD_NAME", world.WORLD_NAME ?? "");
        if (usernameLabel.Alive())
            usernameLabel.text = HasHero(world) ? world.USER_WORLD_INFO!.USER_NAME ?? ""
                : world.WORLD_STATUS == Maintenance ? "점검 중" : "생성된 영웅이 없습니다";
        ShowBanner(world.WORLD_STATUS == Maintenance ? ServerNameCheckLayer
            : world.WORLD_ID == recommendWorldId ? ServerNameRecommendLayer : ServerNameNormalLayer);
    }

    void ShowBanner(SceneObject? banner)
    {
        foreach (var layer in (SceneObject?[])[ServerNameRecommendLayer, ServerNameCheckLayer, ServerNameNormalLayer])
            layer.OrNull()?.SetActive(layer == banner);
    }

    static bool HasHero(rk.WorldInfo world) => world.USER_WORLD_INFO is { USER_SEQ: > 0 };

    public void ShowWorldSelect()
    {
        pastWorldId = selectedWorld?.WORLD_ID ?? 0;
        setActiveLoginStep(LOGIN_STEP.SERVER_SELECT);
    }

    public void CloseWorldSelect()
    {
        SetSelectedWorld(pastWorldId);
        setActiveLoginStep(LOGIN_STEP.SERVER_SELECT);
    }

    /// <summary>Handles the enter button: logs in to the selected world, or first asks for a hero's name if there is no
    /// hero yet.</summary>
    public void LoginEvent()
    {
        if (selectedWorld is not { } world)
            return;
        if (world.WORLD_STATUS == Maintenance)
            TellClosed(world);
        else if (!HasHero(world))
            ShowUserNameLayer();
        else
            Login(world.STR_WORLD_STATUS == Full, world.USER_WORLD_INFO!.USER_SEQ, world.WORLD_ID, "", world.WORLD_NAME);
    }

    internal void TellClosed(rk.WorldInfo world)
        => ShowPopup(null, string.IsNullOrEmpty(world.CHECK_MESSAGE)
            ? L.T("점검 중입니다.") : WithLineBreaks(world.CHECK_MESSAGE), isClose: false);

    static string Decimal(long number) => number.ToString(CultureInfo.InvariantCulture);
}

/// <summary>A selectable entry in the list of worlds.</summary>
public class WorldSelectInfoController : Component
{
    public void EnterWorld()
    {
        if (GetComponentAbove<LoginController>() is not { } login
            || GetComponent<DataMapper>().OrNull()?.getData<rk.WorldInfo>() is not { } world)
            return;
        if (world.WORLD_STATUS == "CHECK")
            login.TellClosed(world);
        else
            login.SetSelectedWorld(world.WORLD_ID);
    }
}
