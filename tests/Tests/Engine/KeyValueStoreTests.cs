namespace Larkfield.Tests.Engine;

public sealed class KeyValueStoreTests : EngineTest
{
    readonly string folder = Directory.CreateTempSubdirectory("settings").FullName;

    string SettingsFile => Path.Combine(folder, "settings.json");

    public override void Dispose()
    {
        KeyValueStore.Open(null);
        Directory.Delete(folder, recursive: true);
        base.Dispose();
    }

    [Fact]
    public void Settings_outlive_the_program()
    {
        KeyValueStore.Open(folder);
        KeyValueStore.Set("name", "종달새");
        KeyValueStore.Set("empty", "");
        KeyValueStore.Set("volume", 0.1f);
        KeyValueStore.Set("gone", 3);
        KeyValueStore.Delete("gone");
        KeyValueStore.Open(null);
        Assert.False(KeyValueStore.Has("name"));
        KeyValueStore.Open(folder);
        Assert.Equal(("종달새", true, 0.1f, 7),
            (KeyValueStore.GetText("name"), KeyValueStore.Has("empty"), KeyValueStore.GetFloat("volume"),
                KeyValueStore.GetInt("gone", 7)));
    }

    [Fact]
    public void What_could_not_be_written_is_written_later()
    {
        KeyValueStore.Open(folder);
        KeyValueStore.Set("volume", 1);
        Directory.CreateDirectory(SettingsFile);   // no file can take this place, as on a full disk
        KeyValueStore.Save();
        Directory.Delete(SettingsFile);
        KeyValueStore.Save();
        KeyValueStore.Open(folder);
        Assert.Equal(1, KeyValueStore.GetInt("volume"));
    }

    // Reading the file during a write shows what would remain if the program were killed then.
    [Fact]
    public void The_file_is_whole_at_every_moment_of_a_write()
    {
        KeyValueStore.Open(folder);
        Write('a');
        var length = File.ReadAllBytes(SettingsFile).Length;
        var writer = Task.Run(() => "bcdefghijklmnopqrstu".ToList().ForEach(Write));
        while (!writer.IsCompleted)
            Assert.Equal(length, File.ReadAllBytes(SettingsFile).Length);
        writer.Wait();

        static void Write(char letter)
        {
            KeyValueStore.Set("long", new string(letter, 200_000));
            KeyValueStore.Save();
        }
    }

    [Fact]
    public void A_broken_file_is_put_aside_its_line_is_told_and_the_settings_of_the_last_start_come_back()
    {
        const string Broken = "{\n\"a\": \"1\",\n\"b\": 2\n}";
        File.WriteAllText(SettingsFile, Broken);
        KeyValueStore.Open(folder);
        Assert.Matches("settings.json is damaged: .*LineNumber: 2", Assert.Single(Errors));
        Assert.False(KeyValueStore.Has("a"));
        Assert.Equal(Broken, File.ReadAllText(Assert.Single(Directory.GetFiles(folder, "settings.json.*.damaged"))));

        File.WriteAllText(SettingsFile, """{"a":"1"}""");
        KeyValueStore.Open(folder);
        File.WriteAllText(SettingsFile, Broken);
        KeyValueStore.Open(folder);
        Assert.Equal("1", KeyValueStore.GetText("a"));
        File.Delete(SettingsFile);
        KeyValueStore.Open(folder);
        Assert.Equal("1", KeyValueStore.GetText("a"));
    }
}
