namespace Larkfield;

/// <summary>The large preview picture of the emoticon list.</summary>
public class EmoticonThumbController : Component
{
    public TextureWidget? Thumbnail;

    /// <summary>The area that the emoticon's preview picture fills.</summary>
    public Panel? viewLayer;
    public DataMapper? dm;

    public void SetThumbnail()
    {
        if (!Thumbnail.Alive() || !viewLayer.Alive() || dm.OrNull()?.data is not rk.Emoticon emoticon)
            return;
        Thumbnail.mainTexture = MainDataManager.getChatDataManager()?.GetEmoticonTexture(emoticon.EMOTICON_PATH ?? "");
        (Thumbnail.width, Thumbnail.height) = ((int)viewLayer.ViewWidth, (int)viewLayer.ViewHeight);
    }
}

/// <summary>An entry of the emoticon list.</summary>
public class EmoticonSlotController : Component
{
    /// <summary>Whether the slot takes its emoticon from the `DataMapper` on this object.</summary>
    public bool IsEmoticonSlot = true;
    [State] public rk.Emoticon? emoticon;

    protected override void OnEnabled()
    {
        if (IsEmoticonSlot)
            RefreshData();
    }

    public void RefreshData()
    {
        if (Object.GetComponent<DataMapper>() is { } mapper)
            emoticon = mapper.data as rk.Emoticon;
    }

    /// <summary>Selects the emoticon for the next message.</summary>
    public void SelectEmoticon()
    {
        RefreshData();   // The list may show another emoticon in this slot by now, so read it again.
        MainDataManager.getChatDataManager()?.SelectEmoticon(emoticon);
    }

    public void SelectThumbnail()
    {
        RefreshData();
        if (emoticon == null || Object.GetComponentAbove<EmoticonThumbController>() is not { } thumbs)
            return;
        thumbs.dm.OrNull()?.setData(emoticon);
        thumbs.SetThumbnail();
    }
}

/// <summary>Shows the emoticon that will be sent with the next message.</summary>
public class EmoticonController : Component
{
    public SceneObject? prev_layer;

    static ChatDataManager? Chat => MainDataManager.getChatDataManager();

    public void PrevLayerOnOff()
    {
        if (!prev_layer.Alive())
            return;
        prev_layer.SetActive(Chat?.GetSelectEmoticon() != null);
        if (prev_layer.ActiveSelf)
            SetEmoticon();
    }

    public void SetEmoticon()
    {
        if (!prev_layer.Alive() || prev_layer.GetComponent<DataMapper>() is not { } mapper || Chat?.GetSelectEmoticon() is not { } picked)
            return;
        mapper.setData(picked);
        prev_layer.GetComponent<EmoticonTextureController>().OrNull()?.SetEmoticon();
    }

    public void ClosePrevLayer()
    {
        Chat?.SelectEmoticonClear();
        prev_layer.OrNull()?.SetActive(false);
    }
}

/// <summary>Draws the emoticon of a list entry when the entry is shown.</summary>
public class EmoticonSlotPicture : Component
{
    protected override void OnEnabled() => Object.GetComponent<EmoticonTextureController>().OrNull()?.SetEmoticon();
}

/// <summary>Shows the first frame of an emoticon.</summary>
public class EmoticonTextureController : Component
{
    public TextureWidget? emoticon_texture;
    public Panel? view_layer;

    /// <summary>How many frames the emoticon's picture has. Only the first one is shown.</summary>
    public int FRAME_COUNT = 1;
    [State] public string key = "";
    [State] public rk.Emoticon? emoticon;

    public void SetEmoticon() => InitEmoticonData();

    public void InitEmoticonData()
    {
        if (Object.GetComponent<DataMapper>() is not { } mapper)
            return;
        emoticon = mapper.data as rk.Emoticon;
        if (emoticon == null)
            Log.Info("emoticon null");
        else
            InitEmoticon(emoticon);
    }

    void InitEmoticon(rk.Emoticon row)
    {
        key = row.EMOTICON_PATH ?? "";
        if (!emoticon_texture.Alive() || MainDataManager.getChatDataManager()?.GetEmoticonTexture(key) is not { } picture)
            return;
        emoticon_texture.mainTexture = picture;
        (emoticon_texture.width, emoticon_texture.height) = (picture.Width, picture.Height);
        if (view_layer.Alive())
            view_layer.baseClipRegion = new(0, 0, row.WIDTH, row.HEIGHT);
        if (FRAME_COUNT <= 1)
            emoticon_texture.Transform.LocalPosition = new(-row.WIDTH / 2f, row.HEIGHT / 2f, 0);
    }
}

/// <summary>Shows the emoticon of a chat message. Its object is only active for messages that have one.</summary>
public class ChatMsgSlotController : Component
{
    public DataMapper? chatMsg_dm, emoticon_dm;
    public Table? table;
    public EmoticonTextureController? emo_texture_controller;

    protected override void OnEnabled()
    {
        if (chatMsg_dm.OrNull()?.data is not rk.ChatMsg { CHAT_EMOTICON_KEY: { Length: > 0 } key }
            || MainDataProvider.getEmoticonProvider()?.getEmoticonByKey(key) is not { } row)
            return;
        emoticon_dm.OrNull()?.setData(row);
        emo_texture_controller.OrNull()?.SetEmoticon();
        if (!table.Alive())
            return;
        table.Reposition();
        VLUtil.ResetPosition(table);
    }
}

/// <summary>Hides the emoticon of a message that is scrolled out of view.</summary>
public class TableChildOnOffController : Component
{
    public SceneObject? Emoticon_Layer;
    public float top_offset = 110;

    [State] public Transform? Parent_Tr, super_parent;
    [State] public Panel? p;
    rk.ChatMsg? msg;

    protected override void OnStarted()
    {
        if (Object.Parent is not { } slots || slots.Parent is not { } list)
            return;
        (Parent_Tr, super_parent, p) = (slots.Transform, list.Transform, list.GetComponent<Panel>());
        msg = Object.GetComponent<DataMapper>().OrNull()?.data as rk.ChatMsg;
    }

    protected override void OnUpdate()
    {
        if (string.IsNullOrEmpty(msg?.CHAT_EMOTICON_KEY) || !Emoticon_Layer.Alive())
            return;
        var isInView = !VLUtil.CheckOffsetOver(Transform, p, top_offset);
        if (Emoticon_Layer.ActiveSelf != isInView)
            Emoticon_Layer.SetActive(isInView);
    }
}

/// <summary>The menu of emotions that the hero can perform in the field.</summary>
public class EmotionController : Component
{
    const float TimeToStand = 0.4f;

    public void emotionClick(string key)
    {
        TraceUtil.StopLeading();
        VLUtil.Invoke2(this, () =>
        {
            KBattleScript.s_instance.OrNull()?.SetIdleEmotion(key);
            Log.Info("emotionClick key : " + key);
        }, TimeToStand, "");
    }

    public void closeEmotionMenu() => Log.Info("closeEmotionMenu");
}
