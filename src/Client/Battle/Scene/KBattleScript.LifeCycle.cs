using System.Collections;

namespace Larkfield;

public partial class KBattleScript
{
    const string SceneObjectName = "MAINBATTLE", StartSpot = "Start";

    /// The level that was loaded last.
    string currentSettings = "";

    // --- The field

    /// Leads into the stage that the player has just been told to be in.
    public static void BeginBattle(bool no_loading_sprite)
    {
        if (MainDataManager.BattleServerId == 0)
        {
            MainDataManager.instance.OrNull()?.DisconnectPopup(L.T("필드 이동 중 서버와의 연결에 실패하여\n타이틀 화면으로 돌아갑니다."));
            return;
        }
        if (MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is not { FIELD_NAME: { } field })
            return;
        s_instance.OrNull()?.EndBattle();
        MainSceneItem.UnloadAllUI(true, true);
        LoadingController.SetLoading(true, true, no_loading_sprite);
        if (!s_instance.Alive())
        {
            var scene = new SceneObject(SceneObjectName);
            scene.AddComponent<DontDestroyObject>();
            s_instance = scene.AddComponent<KBattleScript>();
        }
        s_instance.StartRoutine(s_instance.LoadLevel(field));
    }

    IEnumerator LoadLevel(string field)
    {
        if (Tables?.GetFieldConfig(field) is not { MainSceneName: { } level } config)
        {
            Log.Error("No " + field);
            LoadingController.SetLoading(false);
            yield break;
        }
        yield return null;
        if (currentSettings != level || Scenes.Find(level) == null)
            yield return VLSceneManager.LoadScenesAsync(level, config.Scenes ?? [], null);
        currentSettings = level;
        broot = new SceneObject("broot").Transform;
        mainCamera = World.Find("Main Camera").OrNull()?.GetComponent<Camera>();
        PlaceHero(field);
        yield return null;   // what is new has a frame to settle, out of sight
        LoadingController.SetLoading(false);
        MainDataManager.CheckNotice();
    }

    void PlaceHero(string field)
    {
        if (MainDataManager.getUnitDataManager()?.MAIN_UNIT is not { } hero)
            return;
        var figure = UnitFigures.Make(hero.HERO_IDX, broot!);
        if (!figure.Alive() || Tables?.GetSpot(field, StartSpot) is not { } spot)
            return;
        figure.Transform.LocalPosition = spot.ToWorldPosition();
        figure.Transform.LocalEuler = new(0, 90 - spot.DAngle / 10f, 0);
        Wandering.Begin(figure);
    }

    public void EndBattle()
    {
        StopRoutines();
        if (broot.Alive())
            broot.Object.Destroy();
        broot = null;
    }

    protected override void OnDestroyed()
    {
        if (ReferenceEquals(s_instance, this))
            s_instance = null;
    }
}

/// Heroes as they stand in the world, by what they do for a living: "HeroGuard" for a GUARD.
static class UnitFigures
{
    const string Bundle = "models";

    public static SceneObject? Make(int heroIdx, Transform parent)
    {
        if (MainDataProvider.getHeroProvider()?.getInfo(heroIdx)?.JOB is not { Length: > 0 } job)
            return null;
        var name = $"Hero{job[0]}{job[1..].ToLowerInvariant()}";
        return VLAssetManager.InstantiateXToParent<SceneObject>(Bundle, name, parent, true);
    }
}
