using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Handles `&lt;Kit name="People">` files, which contain colours and pieces shared by several models. A kit
/// doesn't produce any assets itself.</summary>
sealed class KitGenerator() : Generator("Kit")
{
    protected override IEnumerable<BundledFile> Make(SourceFile source) => [];
}
