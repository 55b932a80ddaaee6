using System.Numerics;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Cameras;

/// The authored camera in the real town.
public sealed class FieldCameraTests : PlayTest
{
    [Theory]
    [InlineData(true, 0, 0)]
    [InlineData(true, 1, 1)]   // as low and as far as the player can put it
    [InlineData(false, 0, 1)]
    public void Wherever_the_hero_can_stand_the_camera_is_clear_of_his_head_and_of_the_scenery(bool isBackView, float pitch, float zoom)
    {
        Enter("fresh");
        Play(2);
        var scene = KBattleScript.s_instance!;
        var driver = scene.camCon!;
        CameraControl.isBackViewMode = isBackView;
        scene.UpdateCameraMode(true);
        (CameraControl.userRotZ, CameraControl.userZoom, driver.startCameraParam) = (pitch, zoom, null);
        var hero = new Focus
        {
            currentCameraParam = driver.currentUnit!.currentCameraParam,
            userCameraControlParam = driver.currentUnit.userCameraControlParam,
        };
        driver.SetCurrentUnit(hero);

        var (held, chance) = (0, new Random(1));
        for (var place = 0; place < 200; place++)
        {
            // Most of these points are in a house or beyond the edge, and so end up at a wall.
            var wanted = new Vector3(chance.Next(-350, 350), 0, chance.Next(-350, 350)) / 10;
            if (!Larkfield.Engine.Navigation.Sample(wanted, 30, out var feet))
                continue;
            hero.displayPosition = feet;
            driver.SetTo();
            driver.inDraggingCamera = true;
            for (driver.userRotY = 0; driver.userRotY < 360; driver.userRotY += 20)
            {
                driver.UpdateCamera();
                var (head, eye) = (feet + new Vector3(0, 1.35f, 0), scene.mainCamera!.Transform.Position);
                var apart = Vector3.Distance(head, eye);
                Assert.True(apart > 0.9f, $"At {feet}, looking {driver.userRotY}, the camera is {apart} m from the head");
                Assert.False(Scenery.Raycast(new(head, (eye - head) / apart), out _, apart, CameraClearance.NarrowestWall),
                    $"At {feet}, looking {driver.userRotY}, the camera is behind a wall or under the ground");
                held += apart < driver.currentCIR.distance - 1 ? 1 : 0;
            }
        }
        Assert.True(held > 50, "The walk met hardly any wall");
    }
}
