namespace Larkfield;

// The emoticon to send with the next chat message.
public partial class ChatDataManager
{
    public string EMOTICON_ASSETBUNDLE_NAME = "emoticon";
    public rk.Emoticon? Select_Emoticon;
    List<rk.Emoticon>? thumbnail_list;

    public rk.Emoticon? GetSelectEmoticon() => Select_Emoticon;

    public void SelectEmoticon(rk.Emoticon? emoticon)
    {
        Select_Emoticon = emoticon;
        onSelectEmoticon.Raise();
    }

    public void SelectEmoticonClear() => SelectEmoticon(null);

    /// <summary>Returns the thumbnails of the emoticon groups, one for each group.</summary>
    public List<rk.Emoticon> getEmoticonThumbnailList()
        => thumbnail_list ??= MainDataProvider.getEmoticonProvider()?.getList().FindAll(row => row.THUMB_TYPE == "THUMBNAIL") ?? [];

    /// <summary>Returns the thumbnail of the emoticon group that is selected at first.</summary>
    public rk.Emoticon? getDefaultThumbnail() => getEmoticonThumbnailList().Find(row => row.EMOTICON_TYPE == "EMO_DEFAULT");

    public Texture? GetEmoticonTexture(string url_key) => VLAssetBundleManager.GetAsset<Texture>(EMOTICON_ASSETBUNDLE_NAME, url_key);
}
