using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>`&lt;Kit name="People">` has colours and pieces that several models share. No asset is made from it
/// alone.</summary>
sealed class KitGenerator() : Generator("Kit")
{
    protected override IEnumerable<BundledFile> Make(SourceFile source) => [];
}
