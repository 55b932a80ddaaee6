namespace Larkfield;

/// <summary>Fills the loading screen with the stage's texts and picture, and a progress bar that runs on a
/// timer.</summary>
public class LoadingSettingController : Component
{
    // Fraction of the bar per second. The real progress is unknown, so the bar always takes two seconds.
    const float BarSpeed = 0.5f;

    public ProgressBar? slider;
    public TextureWidget? LoadingImage;

    protected override void OnEnabled()
    {
        if (slider.Alive())
            slider.value = 0;
        if (GetComponent<DataMapper>() is not { } mapper)
        {
            Log.Error("no datamappaer");
            return;
        }
        if (MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is not { } stage)
            return;
        mapper.setData(stage);
        ShowPicture(stage.LOADING_IMG);
    }

    // Shows a picture for the stage. If there is none, keeps the layout's default.
    void ShowPicture(string? key)
    {
        if (!LoadingImage.Alive() || MainDataManager.GetRandomLoadingResourceAssetName(key) is not { } name)
            return;
        if (VLAssetBundleManager.GetAsset<Texture>(MainDataManager.LOADING_RESOURCE_ASSETBUNDLE_NAME, name) is { } picture)
            LoadingImage.mainTexture = picture;
    }

    protected override void OnUpdate()
    {
        if (slider.Alive() && slider.value < 1)
            slider.value += Clock.GameDelta * BarSpeed;
    }
}
