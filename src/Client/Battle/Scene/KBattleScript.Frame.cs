namespace Larkfield;

// The per-frame updates of the scene.
public partial class KBattleScript
{
    protected override void OnUpdate()
    {
        CheckExpiredContext();
        if (currentTracking != null)
            lastUnitActiveTime = Clock.GameTime;
        if (flyingObject != null)
            FollowFlight(flyingObject);
        updateFrames2.Step();
        if (!Enabled)
            return;
        ProcessInput();
        if (!ApplyMessages())
            return;
        if (camCon is not { started: true })
        {
            lastUnitActiveTime = Clock.GameTime;
            return;
        }
        Clock.Scale = data.defaultTimeScale;
        if (data.selectedUnitObject is { } hero)
            StepHero(hero);
        StepVisibility();
    }

    // Handles the waiting messages of the battle server. Returns false if the connection is closed.
    bool ApplyMessages()
    {
        data?.net?.UpdateClientTick();
        while (data?.net is { } net)
        {
            if (net.GetMessage() is not { } message)
                return true;
            Dispatch(message);
        }
        return false;
    }

    void StepHero(ZUnitObject hero)
    {
        TellCover();
        UseHeldSkill();
        if (isToldScene && CurrentStage is { FIELD_TYPE: not "MMO" })   // Open fields don't wait for one player.
            MainDataManager.itemMgr?.DelayPotion(Clock.RealDelta);
        WatchCompanions(hero);
        var stick = ReadStick();
        var justStopped = StepStick(hero, stick);
        if (stick == null)
            StepTargeting(justStopped);
        ShowAttackedEnemy(hero);
        hitByVQ = false;
        s_IsPlayerCommand = false;
        if (currentTracking != null && stick != null)
            lastUnitActiveTime = Clock.GameTime;
        else
            CheckUnitIdle(hero);
        PlaceMiniMapCameras(hero);
    }

    protected override void OnLateUpdate()
    {
        if (camCon is not { started: true })
            return;
        camCon.UpdateCamera();
        FadeWhoHidesTheHero();
        lateUpdatesModule.Step();
        while (calls.TryDequeue(out var call))
            Guard.Run(call);
        DataProvider.ReleaseSQLiteConn();
    }
}
