using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Makes a movie from painted pictures and a piece of music. For each picture, the camera moves from the view
/// `from` to the view `to`.</summary>
sealed class MovieGenerator(string art, IconSet icons) : Generator("Movie")
{
    protected override string Inputs(SourceFile source) => Installed.Version(art);

    protected override IEnumerable<BundledFile> Make(SourceFile source)
    {
        var root = Xml.Read(source);
        root.AllowOnly("name");
        var shots = root.Children.Where(node => node.Kind == "Shot").Select(Read).ToList();
        var music = root.Children.FirstOrDefault(node => node.Kind == "Music") is { } notes
            ? MusicGenerator.Render(notes, isLoop: false) : default(ReadOnlyMemory<byte>);
        yield return new(source.Folder + source.Name + MovieFile.Extension, "", MovieFile.Write(shots, music));
    }

    MovieShot Read(Node node)
    {
        node.AllowOnly("seconds", "from", "to", "text");
        return new(node.Number("seconds", 3), node.Vector("from"), node.Vector("to"), node.Text("text", ""),
            PictureGenerator.Paint(node.Children.First(child => child.Kind == "Picture"), icons));
    }
}
