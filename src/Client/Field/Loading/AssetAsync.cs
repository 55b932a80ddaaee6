namespace Larkfield;

/// <summary>An asset that a job of the loader fills in. It stays null if the asset is missing.</summary>
public class AssetAsnycT<T> where T : class
{
    public bool isDone;
    public T? asset;
}

public sealed class AssetAsync<T> : AssetAsnycT<T> where T : class;

/// <summary>A stored asset that only carries the object which the game uses.</summary>
public interface IUnpack<out U> where U : class
{
    U? UnpackAsset();
}

public abstract class AssetAsync2T
{
    public abstract bool isDone { get; }
}

/// <summary>The load of a stored asset `T`, which yields the `U` inside it. Asking `isDone` is what finishes the
/// handle.</summary>
public sealed class AssetAsync2<T, U> : AssetAsync2T where T : class, IUnpack<U> where U : class
{
    AsyncAssetRequest<T>? loader;

    /// <summary>The loaded asset. Null until the load is done, and if the asset is missing.</summary>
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
