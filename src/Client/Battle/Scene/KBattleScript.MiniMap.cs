using System.Numerics;

namespace Larkfield;

// The minimap's cameras, and the list of users in the field.
public partial class KBattleScript
{
    const float MiniMapHeight = 1000;

    static readonly List<Camera> miniMapCameras = [];
    static Vector3 miniCamPos;

    public static void AddMiniMapCamera(Camera camera)
    {
        Log.Info("ADD ONENABLE");
        if (!miniMapCameras.Contains(camera))
            miniMapCameras.Add(camera);
    }

    public static void RemoveMiniMapCamera(Camera camera)
    {
        Log.Info("REMOVE ONDISABLE");
        miniMapCameras.Remove(camera);
    }

    /// <summary>Moves a minimap camera above the hero. Returns true if the camera was destroyed, so that `RemoveAll`
    /// removes it from `miniMapCameras`.</summary>
    public static bool OnSetMiniMapCamFunc(Camera camera)
    {
        if (!camera.Alive())
            return true;
        camera.Transform.Position = miniCamPos;
        return false;
    }

    static void PlaceMiniMapCameras(ZUnitObject hero)
    {
        miniCamPos = hero.displayPosition + new Vector3(0, MiniMapHeight, 0);
        miniMapCameras.RemoveAll(OnSetMiniMapCamFunc);
        miniMapCameras.ForEach(MiniMapGround.HoldAtEdge);
    }

    /// <summary>Returns the ids of the users whose units have appeared in this field.</summary>
    public HashSet<long> GetUserSeqs(bool includeMe)
    {
        var me = Session.vsession?.userInfo?.USER_SEQ;
        var users = data.playerId2Units.Values.Select(player => player.currentUnitObject?.x.USER_SEQ ?? 0);
        return [.. users.Where(user => user > 0 && (includeMe || user != me))];
    }
}
