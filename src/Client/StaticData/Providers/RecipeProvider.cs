namespace Larkfield;

/// Materials and costs of the forge.
public partial class RecipeProvider : DataProviderQueryCached<rk.Recipe>
{
    public override string RESOURCE_NAME => "RECIPE";
}
