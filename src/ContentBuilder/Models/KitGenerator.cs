using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>`&lt;Kit name="People">` has colours and pieces that several models share. It becomes no asset of its own.</summary>
sealed class KitGenerator() : Generator("Kit")
{
    protected override IEnumerable<BundledFile> Make(SourceFile source) => [];
}
