using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Field;

/// <summary>Tests that every model and item in the tables can be built.</summary>
public class UnitContentTests : UnitModelTest
{
    public UnitContentTests() => TestTables.UseContent();

    public override void Dispose()
    {
        TestTables.Forget();
        base.Dispose();
    }

    static vq.JobConfigSet[] Jobs
    {
        get
        {
            using var tables = new SQLiteConnection(TestTables.Built);
            return [.. tables.VLFastQueryInts("SELECT K FROM B_JOB", [])
                .Select(job => BattleProvider.Current!.GetJobConfig(job)!)];
        }
    }

    static List<rk.Item> Items(string where) => ItemProvider.Query($"SELECT * FROM ITEM WHERE {where}");

    [Fact]
    public void Every_job_ride_and_pet_is_a_real_figure_that_can_be_clicked_and_heard()
    {
        var (rides, pets) = (Items("ITEM_TYPE = 'RIDE'"), Items("ITEM_TYPE = 'PET'"));
        var models = Jobs.Select(job => job.ModelIndex()).Concat(rides.Concat(pets).Select(item => item.USE_IDX)).Distinct();
        var units = models.Select(model => Request(model)).ToList();
        units.AddRange(rides.Select(ride => Request(Hero, FirstGear, ride.USE_IDX)));
        FinishLoading();
        Assert.Empty(Errors);
        Assert.All(pets, pet => Assert.NotNull(UnitMaker.GetPetConfig(pet.USE_IDX)));
        foreach (var unit in units)
        {
            var model = unit.gameObject!;
            Assert.True(model.GetComponent<Collider>().Alive() && unit.animator.Alive(), $"{unit.modelIdx} is no figure");
            Assert.Contains(model.GetComponentsBelow<MeshRenderer>(), renderer => renderer.Mesh is { IndexCount: > 0 });
            Assert.All(model.GetComponentsBelow<SkinnedMeshRenderer>().SelectMany(skin => skin.Bones),
                bone => Assert.NotNull(bone));
            Assert.True(unit.FindPivot("Pivot_Top")!.Position.Y > unit.FindPivot("Pivot_Center")!.Position.Y);
        }
    }

    [Fact]
    public void Every_sound_that_a_figure_makes_exists_for_the_players_own_unit_and_for_others()
    {
        VLAssetManager.Instantiate(VLAssetManager.AUDIO, "MasterAudio", true);
        var silent = new SortedSet<string>();
        foreach (var model in Jobs.Select(job => job.ModelIndex()).Append(Ride).Distinct())
            foreach (var type in (SoundSetType[])[SoundSetType.LOCAL, SoundSetType.REMOTE])
            {
                var unit = ZManagedUnitGameObject.CreateUnitDisplay3(false, "", type, model, null, Root, Manager,
                    default, true, false);
                FinishLoading();
                var events = (unit.animator!.Controller.OrNull()?.clips ?? []).SelectMany(clip => clip!.events);
                silent.UnionWith(events.Where(e => e.method == nameof(AnimEvent.PlaySound))
                    .Select(
                        e => (type == SoundSetType.REMOTE ? "Remote_" : "")
                            + (e.text == "Step" ? GroundSound.At(default) : e.text))
                    .Where(group => !SoundGroups.Exists(group)).Select(group => $"{model} {group}"));
                unit.Destroy();
            }
        Assert.True(silent.Count == 0, string.Join(", ", silent));
    }

    [Fact]
    public void Every_piece_of_gear_shows_on_its_hero_and_every_npc_condition_has_its_animation_set()
    {
        foreach (var item in Items(
            "AVAIL_EQUIP <> 'N' AND (ITEM_TYPE IN ('WEAPON', 'BODY', 'HAND', 'LEG') OR ITEM_TYPE LIKE 'SKIN_%')"))
            foreach (var hero in MainDataProvider.getHeroProvider()!.getList()
                .Where(h => item.OWN_HERO_IDX is 0 || item.OWN_HERO_IDX == h.HERO_IDX))
                Assert.True(VLAssetManager.Load<UnitPartScriptableObject>(VLAssetManager.UNIT,
                        UnitPartScriptableObject.GetAssetName(hero.HERO_IDX, item.ITEM_IDX)) is { partFrags.Length: > 0 },
                    $"The item {item.ITEM_IDX} has no look on {hero.HERO_IDX}: add it to a <Wear> in content/unit");
        // A hero wears jewellery, too, though nobody sees it.
        var worn = Items("AVAIL_EQUIP <> 'N' AND ITEM_TYPE LIKE 'ACC_%'").Select(item => item.ITEM_IDX).ToArray();
        foreach (var hero in MainDataProvider.getHeroProvider()!.getList())
            Request(hero.HERO_IDX, worn);
        foreach (var model in Jobs.Select(job => job.ModelIndex()).Distinct())   // in a quest's dialogue
            ZManagedUnitGameObject.CreateUnitDisplay22(false, "", model, null, Root, UnitAnimLoader.IDLE, Manager, default, true);
        foreach (var row in MainDataProvider.getNpcConditionProvider()!.getList())
            ZManagedUnitGameObject.CreateUnitDisplay22(false, "", row.JOB_IDX, null, Root, row.ANIM_TYPE, Manager, default, true);
        FinishLoading();
        Assert.Empty(Errors);
    }

    [Fact]
    public void Every_portrait_that_a_table_names_is_a_sprite()
    {
        var names = Jobs.Where(job => UnitMaker.GetPetConfig(job.JOB_IDX) == null).Select(job => job.SPRITE_NAME)
            .Concat(MainDataProvider.getHeroProvider()!.getList().Select(hero => hero.HERO_IMG_SPRITE))
            .Concat(MonsterProvider.Query("SELECT * FROM MONSTER").Select(monster => monster.MOB_SPRITE))
            .Concat(NpcProvider.Query("SELECT * FROM NPC").Select(npc => npc.PORTRAIT_NAME));
        Assert.All(names, name => Assert.NotNull(BuiltContent.Look().Item2.Find(name!)));
    }
}
