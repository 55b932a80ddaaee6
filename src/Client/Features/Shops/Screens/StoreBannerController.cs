using System.Collections;

namespace Larkfield;

/// <summary>The store's banners. Shows images from the server one after the other. A click opens what the banner
/// advertises.</summary>
public class StoreBannerController : Component
{
    const int LargestPicture = 8 << 20;

    public TextureWidget? banner_texture;

    /// <summary>The name of the template for the dots that show the position of the current banner, one dot for each
    /// banner.</summary>
    public string dp_slot_name = "";
    public UIGrid? grid;

    /// <summary>How long each banner is shown, in seconds.</summary>
    public float delayTime = 3;
    public SceneObject? rightBtn, leftBtn;

    [State] public int selected_idx;
    [State] public VLTabManager[]? managerList;
    [State] public List<rk.StoreBannerInfo> banner_list = [];
    [State] public List<SceneObject> dp_list = [];
    [State] public Routine? advanceRoutine;

    static UserInfoDataManager? Manager => MainDataManager.userInfoMgr;

    protected override void OnEnabled()
    {
        Manager?.LoadStoreBannerList(() =>
        {
            if (this.Alive() && Object.ActiveInHierarchy)
                DrawBanner();
        });
        managerList = [.. Object.Root.GetComponentsBelow<VLTabManager>(includeInactive: true)];
    }

    public void DrawBanner()
    {
        advanceRoutine?.Stop();
        if (Manager?.GetStoreBannerList() is not { } banners)
        {
            Log.Error("banner list is null");
            return;
        }
        banner_list = banners;
        if (rightBtn.Alive())
            rightBtn.SetActive(banners.Count > 1);
        if (leftBtn.Alive())
            leftBtn.SetActive(banners.Count > 1);
        DrawDots();
        SetBanner(0);
    }

    void DrawDots()
    {
        foreach (var dot in dp_list)
            dot.Destroy();
        dp_list.Clear();
        if (!grid.Alive())
        {
            Log.Error("grid is null");
            return;
        }
        foreach (var _ in banner_list)
            if (PopupManager.getSlotWithParent(dp_slot_name, grid.Transform) is { } dot)
            {
                dot.SetActive(true);
                dp_list.Add(dot);
            }
        grid.Reposition(true);
        VLUtil.ResetPosition(grid);
    }

    // Shows the banner with index `i`, which wraps around at both ends.
    void SetBanner(int i)
    {
        selected_idx = i >= banner_list.Count ? 0 : i < 0 ? banner_list.Count - 1 : i;
        if (dp_list.Count == 0)
            return;
        Tick(true);
        var url = banner_list[selected_idx].BANNER_URL ?? "";
        if (Manager?.getStoreBannerTexture(url) is { } known && known.Alive())
            Show(known);
        else
            StartRoutine(Fetch(url));
        advanceRoutine = StartRoutine(Advance());
    }

    void Tick(bool isOn) => dp_list.ElementAtOrDefault(selected_idx).OrNull()?.GetComponent<VLCheckBox>().OrNull()?.setChecked(isOn);

    void Show(Texture picture)
    {
        if (banner_texture.Alive())
            banner_texture.mainTexture = picture;
    }

    // Downloads an image. Only valid images are cached; others are downloaded again the next time.
    IEnumerator Fetch(string url)
    {
        // A path belongs to the content server. The world doesn't know by which address each player reaches it.
        if (!Uri.TryCreate(new Uri($"{VLAssetBundleManager.DefaultBaseURL}/"), url, out var address)
            || address.Scheme is not ("http" or "https"))
        {
            Log.Warning("A banner has no address of the web");
            yield break;
        }
        using var request = WebRequest.Send(address.AbsoluteUri);
        yield return request;
        if (request.Error != null || request.Bytes.Length is 0 or > LargestPicture)
        {
            Log.Warning($"A banner's picture didn't come: {request.Error ?? $"{request.Bytes.Length} bytes"}");
            yield break;
        }
        var bytes = request.Bytes;
        var reading = Task.Run(() => Pictures.Read(address.Segments[^1], bytes));
        while (!reading.IsCompleted)
            yield return null;
        if (!reading.IsCompletedSuccessfully)
        {
            Log.Warning($"A banner's picture can't be read: {reading.Exception?.InnerException?.Message}");
            yield break;
        }
        Manager?.setStoreBannerTexture(url, reading.Result);
        if (banner_list.ElementAtOrDefault(selected_idx)?.BANNER_URL == url)
            Show(reading.Result);
    }

    IEnumerator Advance()
    {
        yield return new WaitSeconds(delayTime);
        Tick(false);
        SetBanner(selected_idx + 1);
    }

    public void DoNext() => Go(1);
    public void DoPrev() => Go(-1);

    void Go(int by)
    {
        if (dp_list.Count == 0)
            return;
        advanceRoutine?.Stop();
        Tick(false);
        SetBanner(selected_idx + by);
    }

    public void ClickBanner()
    {
        if (managerList == null)
        {
            Log.Error("managerList is null");
            return;
        }
        if (banner_list.ElementAtOrDefault(selected_idx) is { MAIN_TAB_NAME: { } main, SUB_TAB_NAME: { } sub })
            CostUtil.SelectTabs([.. managerList.Where(manager => manager.Alive())], main, sub);
    }
}
