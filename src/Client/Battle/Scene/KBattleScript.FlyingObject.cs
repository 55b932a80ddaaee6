using System.Numerics;

namespace Larkfield;

public partial class KBattleScript
{
    /// <summary>The model of a hero who is flying on a mount.</summary>
    public class FlyingObject : IVObjectForCameraEx
    {
        const float DefaultLandingSpeed = 20;

        /// <summary>The parent object that keeps the model, the path and the flight camera alive while the next level
        /// loads. Null for other players' flights.</summary>
        public readonly SceneObject? riding;

        public readonly FlyController? flyController;

        /// <summary>The camera control of the field where the hero took off.</summary>
        public readonly CameraControl? camCon;

        public readonly ZManagedUnitGameObject? gameObject;
        SceneObject? warpBG;

        internal FlyingObject(ZManagedUnitGameObject? figure) => gameObject = figure;

        /// <summary>Takes over the unit's model and starts the flight with it.</summary>
        public FlyingObject(ZUnitObject unit, FlyController controller, CameraControl? camCon)
            : this(unit.mgoUnit.Clone2())
        {
            var scene = s_instance!;
            if (unit.playerId == scene.playerId)
            {
                riding = new("RIDING");
                riding.AddComponent<DontDestroyObjectR>();
                LoadingController.SetLoading(true, false, false);
            }
            var parent = riding.OrNull() ?? scene.broot.OrNull()?.Object;
            flyController = controller;
            controller.Object.SetParent(parent);
            Model.OrNull()?.Object.SetParent(parent);
            if (Model.OrNull()?.Object.Children is [var turned, ..])
            {
                turned.Transform.LocalRotation = Quaternion.Identity;
                // Change only the model's layer, because the minimap marker must keep its own.
                VLUtil.ChangeLayers(turned, "Hero");
            }
            foreach (var animator in Animators)
                animator.Play("Ride");
            SetFlag("depart", true);
            currentCameraParam = unit.GetBackViewRideCamera();
            userCameraControlParam = unit.userCameraControlParam;
            this.camCon = camCon;
        }

        internal Transform? Model => gameObject?.gameObject.OrNull()?.Transform;
        List<Animator> Animators => Model.OrNull()?.Object.GetComponentsBelow<Animator>() ?? [];

        public Vector3 displayPosition => Model.OrNull()?.LocalPosition ?? default;
        public float angle => Model.OrNull()?.LocalEuler.Y ?? 0;
        public IVObjectForCamera? focusTarget => null;
        public bool isBattleMode => false;
        public ICameraParam? currentCameraParam { get; }
        public IUserCameraControlParam? userCameraControlParam { get; }

        /// <summary>The speed at which the flying mount lands, in metres per second.</summary>
        public float landingSpeed => flyController.OrNull()?.LANDING_SPEED ?? DefaultLandingSpeed;

        void SetFlag(string name, bool value)
        {
            foreach (var animator in Animators)
                animator.SetBool(name, value);
        }

        /// <summary>Called when the flying hero reaches the end of his path. Shows a backdrop around him until the next
        /// field has loaded.</summary>
        public void Warp()
        {
            if (!flyController.Alive() || !flyController.WARP.Alive())
                return;
            MainUIManager.onMainCamera = false;
            warpBG = flyController.WARP.Instantiate(riding);
            warpBG.Transform.LocalPosition = displayPosition;
            warpBG.Transform.LocalRotation = Model.OrNull()?.LocalRotation ?? Quaternion.Identity;
            if (flyController.FlyingCamera.Alive() && camCon != null)
            {
                SeeAs(flyController.FlyingCamera, hiddenLayers: 0);
                camCon.userRotY = camCon.userBaseRotY = angle;
                camCon.userBaseRotZ = 0;
            }
            SetFlag("depart", false);
            SetFlag("fast", true);
        }

        /// <summary>Ends the warp effect and shows the new field.</summary>
        public void StopWarp(CameraControl? newCamCon)
        {
            MainUIManager.onMainCamera = true;
            warpBG.OrNull()?.SetActive(false);
            SeeAs(newCamCon?.mainCamera, MotiveConst.MASK_LAYER_UNIT_NAME);
            SetFlag("fast", false);
        }

        void SeeAs(Camera? other, int hiddenLayers)
        {
            if (!other.Alive() || camCon?.mainCamera.OrNull() is not { } view)
                return;
            view.CullingMask = other.CullingMask & ~hiddenLayers;
            view.ClearFlags = other.ClearFlags;
            view.Background = other.Background;
        }

        public void Arrive() => SetFlag("arrive", true);

        /// <summary>Stops the flying hero's model at its current place on the flight path.</summary>
        public void Stop()
        {
            if (!flyController.Alive())
                return;
            flyController.ut = null;
            // If the hero was moved to another field amid the flight, he hasn't reached the end of the path. Its end would show
            // the backdrop again, and nothing would remove it.
            flyController.onFlyDone = null;
        }

        public void Destroy()
        {
            gameObject?.setEnd();
            flyController.OrNull()?.Object.Destroy();
            riding.Destroy();
        }
    }

    /// <summary>Adds 1 to the number of panels in the sorting layer "Loading" while the hero flies. This has no effect,
    /// because nothing reads that number.</summary>
    public class FakePanel : Component
    {
        protected override void OnEnabled() => Count(1);
        protected override void OnDisabled() => Count(-1);

        static void Count(int change)
        {
            Panel.panelCountBySortingLayer[MotiveConst.SORTING_LAYER_LOADING] += change;
            Panel.panelCountChanged = true;
        }
    }
}
