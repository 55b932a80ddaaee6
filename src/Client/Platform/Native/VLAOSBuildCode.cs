namespace Larkfield;

/// <summary>Android API levels by the names of the releases.</summary>
public static class VLAOSBuildCode
{
    public const int JELLY_BEAN = 16, JELLY_BEAN_MR1 = 17, JELLY_BEAN_MR2 = 18, KITKAT = 19, KITKAT_WATCH = 20,
        LOLLIPOP = 21, LOLLIPOP_MR1 = 22, MARSHMALLOW = 23, NOUGAT = 24;
}
