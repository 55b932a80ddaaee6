namespace Larkfield;

/// <summary>Rotates the image of its sprite continuously.</summary>
[UnusedHere]
public class VLUISpriteRotationVerts : Component
{
    public float angle;

    /// <summary>Degrees a second by which the picture turns.</summary>
    public float speed = 90;
    Sprite? sprite;

    protected override void OnCreated() => sprite = Object.GetComponent<Sprite>();

    protected override void OnUpdate()
    {
        angle += speed * Clock.GameDelta;
        angle += angle > 360 ? -360 : angle < -360 ? 360 : 0;
        if (sprite.Alive())
            sprite.rotationAngle = angle;
    }
}

/// <summary>Resizes its sprite to the original size of the image.</summary>
[UnusedHere]
public class VLUISpriteSizeSnap : Component
{
    public bool isPlayOnEnable;

    protected override void OnEnabled()
    {
        if (isPlayOnEnable)
            SnapSize();
    }

    public void SnapSize()
    {
        if (Object.GetComponent<Sprite>() is { } sprite)
            sprite.MakePixelPerfect();
    }
}

/// <summary>Destroys the large image of an object that is shown only once, to free its memory.</summary>
[UnusedHere]
public class VLTextureFree : Component
{
    const int FreedAtOnce = 3;
    static int FREE_CNT;
    TextureWidget? texture;

    protected override void OnCreated() => texture = Object.GetComponentBelow<TextureWidget>(includeInactive: true);

    protected override void OnDisabled()
    {
        if (texture.Alive())
        {
            texture.mainTexture = null;
            texture.Destroy();
            FREE_CNT++;
        }
        if (FREE_CNT < FreedAtOnce)
            return;
        FREE_CNT = 0;
        MainDataManager.ClearMemory();
    }
}

/// <summary>Sets the render order of the model on the same object.</summary>
[UnusedHere]
public class VLOrderInLayer : Component
{
    public int OrderInLayer = 3000;

    protected override void OnEnabled()
    {
        if (Object.GetComponent<ModelRenderer>() is { } renderer)
            renderer.SortingOrder = OrderInLayer;
    }
}
