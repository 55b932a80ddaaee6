namespace Larkfield;

/// <summary>Formulas of derived stats.</summary>
public class FormulaDefProvider() : DataProviderDicInt<rk.FormulaDef>(row => row.NAME_IDX)
{
    public override string RESOURCE_NAME => "FORMULA_DEF";
}
