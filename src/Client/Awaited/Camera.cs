using System.Numerics;

namespace Larkfield;

// Stand-ins for what the camera and the presets call. Whoever lands the real member deletes its stand-in.

// --- models
public sealed class WallHideOption { public float CAMERA_POSITON_REV = 1; }
public sealed class WallHideController2 : Component { public void SetHide(WallHideOption option) { } }
public partial class MapSettingController
{
    public WallHideOption wallHideOption = new();
    public float TerrainCamToward = 0.2f;
    public void CameraPlanesFarLength2() { }
    public void DynamicInactive() { }
}
public sealed class RendererCache : Component
{
    public void AddLock(int id) { }
    public void RemoveLock(int id) { }
    public Vector4 GetColor(int id) => default;
    public float GetFloat(int id) => 0;
    public void SetColor(int id, Vector4 color) { }
    public void SetFloat(int id, float value) { }
}
