namespace Larkfield;

/// <summary>The result of loading an asset in the background. `asset` stays null if the asset is missing.</summary>
public class AssetAsnycT<T> where T : class
{
    public bool isDone;
    public T? asset;
}

public sealed class AssetAsync<T> : AssetAsnycT<T> where T : class;

/// <summary>An asset that only wraps the object that the game uses.</summary>
public interface IUnpack<out U> where U : class
{
    U? UnpackAsset();
}

public abstract class AssetAsync2T
{
    public abstract bool isDone { get; }
}

/// <summary>Loads an asset of type `T` in the background and converts it to a `U` with `UnpackAsset`. Read `isDone`
/// until it is true; this also sets `asset`.</summary>
[UnusedHere]
public sealed class AssetAsync2<T, U> : AssetAsync2T where T : class, IUnpack<U> where U : class
{
    AsyncAssetRequest<T>? loader;

    /// <summary>The loaded asset. Null until loading is done, or if the asset is missing.</summary>
    public U? asset;

    public static AssetAsync2<T, U> LoadAsset(string bundleName, string assetName)
    {
        if (UnitAsyncLoader.IsSyncLoading)
            return new() { asset = VLAssetManager.Load<T>(bundleName, assetName)?.UnpackAsset() };
        var handle = new AssetAsync2<T, U> { loader = VLAssetManager.LoadAsync<T>(bundleName, assetName) };
        UnitAsyncLoader.jjj.Add(handle);
        return handle;
    }

    public override bool isDone
    {
        get
        {
            if (loader is { isDone: true })
                (asset, loader) = (loader.asset?.UnpackAsset(), null);
            return loader == null;
        }
    }
}
