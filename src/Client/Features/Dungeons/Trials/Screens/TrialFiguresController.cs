using System.Numerics;

namespace Larkfield;

/// <summary>Shows the opponents of a challenge as animated 3D figures on `stand`, in place of those of the challenge
/// that was shown before.</summary>
public class TrialFiguresController : Component
{
    [LayoutData]
    public class Figure
    {
        public int job;
        public Vector3 at;

        /// <summary>The rotation of the hero's figure about the vertical axis, in degrees.</summary>
        public float turn;
        public float size = 1;
    }

    public SceneObject? stand;
    public Figure[] figures = [];
    readonly List<ZManagedUnitGameObject> models = [];

    protected override void OnEnabled()
    {
        if (!stand.Alive())
            return;
        stand.DestroyChildren();
        foreach (var figure in figures)
        {
            var place = new SceneObject($"Figure{figure.job}", stand);
            place.Transform.LocalPosition = figure.at;
            place.Transform.LocalEuler = Vector3.UnitY * figure.turn;
            place.Transform.LocalScale = Vector3.One * figure.size;
            if (ZManagedUnitGameObject.CreateUnitDisplay("HeroUnit", figure.job, null, place.Transform,
                VLObjectManagerDummy.instance_battle) is not { } model)
                continue;
            HeroManagedUnitController.PutOnScreenLayer(model);
            models.Add(model);
        }
    }

    protected override void OnDisabled()
    {
        models.ForEach(model => model.Destroy());
        models.Clear();
    }
}
