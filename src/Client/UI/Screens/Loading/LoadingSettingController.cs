namespace Larkfield;

/// <summary>Fills the loading screen: the stage's texts and picture, and a bar that moves on its own.</summary>
public class LoadingSettingController : Component
{
    const float BarSpeed = 0.5f;   // nobody knows how long it will take: two seconds feel right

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

    // Shows the stage's picture. Without one the picture of the layout stays.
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
