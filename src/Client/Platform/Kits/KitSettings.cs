using HalvernS.Internal;

namespace HalvernS.Internal
{
    /// <summary>Base class of the settings of the SDK's modules, called kits. The build tools read these
    /// settings.</summary>
    [LayoutData]
    public class Plugin
    {
        /// <summary>Returns the string resources that this module of the publisher's SDK adds to the Android
        /// project.</summary>
        public virtual Dictionary<string, object>? GetStrings() => null;
        public virtual Dictionary<string, object> GetInfoPlists(Dictionary<string, object> dic) => dic;
    }
}

namespace HalvernS
{
    [LayoutData]
    public sealed class CoreKitSetting : Plugin
    {
        static CoreKitSetting? instance;

        public string gameCode = "ardent", zone = "real";
        public bool useLog;
        public int httpTimeOutSec = 15;
        public bool useFixedPlayerId;
        public string market = "googleplay", googleAppId = "4426130087629",
            mainActivity = "com.halvern.ardentVL.VLMainActivity", sdkPath = "";
        public bool useFBLoginInApp;
        public string cameraDescription = "", photoLibraryDescription = "";

        public string GameCode { get => gameCode; set => gameCode = value; }
        public string Zone { get => zone; set => zone = value; }
        public bool UseLog { get => useLog; set => useLog = value; }
        public int HttpTimeOutSec { get => httpTimeOutSec; set => httpTimeOutSec = value; }
        public bool UseFixedPlayerId { get => useFixedPlayerId; set => useFixedPlayerId = value; }
        public string Market { get => market; set => market = value; }
        public string GoogleAppId { get => googleAppId; set => googleAppId = value; }
        public string MainActivity { get => mainActivity; set => mainActivity = value; }
        public string SdkPath { get => sdkPath; set => sdkPath = value; }
        public bool UseFBLoginInApp { get => useFBLoginInApp; set => useFBLoginInApp = value; }
        public string CameraDescription { get => cameraDescription; set => cameraDescription = value; }
        public string PhotoLibraryDescription { get => photoLibraryDescription; set => photoLibraryDescription = value; }

        public static CoreKitSetting getInstance() => instance ??= Bundles.BuiltIn?.Load<CoreKitSetting>("CoreKit") ?? new();

        public override Dictionary<string, object> GetStrings() => new() { ["google_app_id"] = googleAppId };

        public override Dictionary<string, object> GetInfoPlists(Dictionary<string, object> dic)
        {
            var urlType = (Dictionary<string, object>)((List<object>)dic["CFBundleURLTypes"])[0];
            ((List<object>)urlType["CFBundleURLSchemes"]).Add("hv" + gameCode);
            dic.Add("NSAppTransportSecurity", new Dictionary<string, object> { ["NSAllowsArbitraryLoads"] = true });
            dic["NSCameraUsageDescription"] = cameraDescription;
            dic["NSPhotoLibraryUsageDescription"] = photoLibraryDescription;
            return dic;
        }
    }

    /// <summary>The ids that the Google sign-in service has assigned to this game.</summary>
    [LayoutData]
    public sealed class GoogleKitSetting : Plugin
    {
        static GoogleKitSetting? instance;

        public string gmsAppId = "", clientId = "", clientSecret = "";

        public static GoogleKitSetting getInstance()
            => instance ??= Bundles.BuiltIn?.Load<GoogleKitSetting>("GoogleKit") ?? new();

        public override Dictionary<string, object> GetStrings()
            => new()
            {
                ["gms_app_id"] = gmsAppId, ["GOOGLE_CLIENT_ID"] = clientId, ["GOOGLE_CLIENT_SECRET"] = clientSecret
            };
    }

    /// <summary>Settings for voice chat: the text that explains why the game needs the microphone.</summary>
    [LayoutData]
    public sealed class VoiceTalkKitSetting : Plugin
    {
        static VoiceTalkKitSetting? instance;

        public string microphoneDescription = "";

        public static VoiceTalkKitSetting getInstance()
            => instance ??= Bundles.BuiltIn?.Load<VoiceTalkKitSetting>("VoiceTalkKit") ?? new();

        public override Dictionary<string, object> GetInfoPlists(Dictionary<string, object> dic)
        {
            dic["NSMicrophoneUsageDescription"] = microphoneDescription;
            return dic;
        }
    }
}
