using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

public static partial class LuaCustomExport
{
    /// <summary>Classes with all their public members. None of them takes a path to a file.</summary>
    static readonly Type[] whole =
    [
        // Tweens
        typeof(Tween), typeof(TweenSequence), typeof(Ease), typeof(Easing), typeof(LoopKind),

        // Objects, values, drawing
        typeof(EngineObject), typeof(Component), typeof(Transform), typeof(UiRect), typeof(Time),
        typeof(Touch), typeof(Touches), typeof(TouchPhase),
        typeof(Vector2), typeof(Vector3), typeof(Vector4), typeof(Quaternion), typeof(Color),
        typeof(Rect), typeof(DateTime), typeof(TimeSpan),
        typeof(Camera), typeof(Material), typeof(WorldRenderer), typeof(MeshRenderer), typeof(MeshBuilder), typeof(SpriteRenderer),
        typeof(Texture), typeof(RenderTarget), typeof(Sprite), typeof(SpriteAtlas),
        typeof(TextMesh), typeof(TextSettings), typeof(TextLayout),
        typeof(ClipPlayer), typeof(Figure), typeof(Body2D), typeof(OverlapShape), typeof(OverlapBox), typeof(OverlapCircle),
        typeof(Mesh), typeof(Solid), typeof(SkinnedSolid), typeof(Ray), typeof(RayHit),
        typeof(Collider), typeof(BoxCollider), typeof(CapsuleCollider),

        // What the video players take and hand out
        typeof(CSVideoPlayer.CParameter), typeof(CSVideoPlayer.PalyEnd), typeof(EVideoAdapt),
        typeof(VideoDisplay), typeof(MediaPlayerEvents),
        typeof(MediaPlayerEvent), typeof(MMediaInfo), typeof(MTextureProducer),

        // Widgets
        typeof(Graphic), typeof(Selectable), typeof(Text), typeof(TextAlign), typeof(Image),
        typeof(RawImage), typeof(InputField), typeof(Button),
        typeof(Toggle), typeof(ToggleGroup), typeof(Dropdown), typeof(Slider), typeof(ScrollView), typeof(Canvas), typeof(CanvasGroup),
        typeof(PointerCaster), typeof(PointerEvent), typeof(Outline), typeof(Layout),
        typeof(LineLayout), typeof(LayoutItem), typeof(SizeFitter),
        typeof(UiSpace), typeof(UiEvent), typeof(UiEvent<bool>), typeof(UiEvent<int>), typeof(UiEvent<float>), typeof(UiEvent<string>),
        typeof(UiEvent<Vector2>), typeof(MyDragScrollRect),

        // The app
        typeof(QuestionBankScene),
        typeof(PanelExtends), typeof(CDelay), typeof(CSTimer), typeof(ResourceManager), typeof(EventTriggerListener), typeof(CEventManager),
        typeof(ScreenResolution), typeof(CStgUI), typeof(CString), typeof(UtilsThirdParty),
        typeof(ButtonEventManager), typeof(ComponentExpand),
        typeof(ResultData), typeof(PanelManager), typeof(CouponManager), typeof(LuaBehaviour),
        typeof(ApplicationData), typeof(EVideoPlayerState),
        typeof(EHttpMethod), typeof(SSDKPlatformType), typeof(AIAudioPlayer), typeof(ArtFindPrefab),
        typeof(CSpriteAtlas), typeof(CObjectMemory),
        typeof(CJsonFileDownloadManager), typeof(CJsonFileItemData),
        typeof(BLEHelper), typeof(BLEDevice), typeof(GuitarItemData), typeof(BlueGuitarItem),
        typeof(SafeEyeUtil), typeof(MobileAgreementPanel), typeof(AudioDelayTestCallback), typeof(ExamEnvironmentTestPanel),
        typeof(CourseData), typeof(CoursePath), typeof(DataBase), typeof(ItemBase), typeof(DownloadItemData), typeof(LiveRoomData),
        typeof(ORGCourseDropDown), typeof(GamesConfig),

        // Lists and controls that panels are made of
        typeof(RefreshPool), typeof(UIWarpContent), typeof(CenterOnChild), typeof(PageControll),
        typeof(DragItemOnCenter), typeof(CalendarManager), typeof(CircleSlier),
        typeof(Stepper), typeof(NumberInput), typeof(DivProgressBar),
        typeof(CircleProgressBar), typeof(RadioButton), typeof(LongPressClickHandle), typeof(Colliter2DListener), typeof(TextLengthLimit),
        typeof(TimeUtil.TimeUtil), typeof(SoundEffect),
    ];

    /// <summary>Classes that could lead a script to files, to the settings of the next start, or to code by its name.</summary>
    static readonly ScriptClass[] guarded =
    [
        new(typeof(SceneObject)) { Without = [nameof(SceneObject.Deliver)] },
        new(typeof(Bundle)) { Without = [nameof(Bundle.Open)] },
        new(typeof(UserData)) { Only = ["uid", "nickname", "avatar_url"] },
        new(typeof(CArt))
        {
            Only =
            [
                "GetArt", "GetArtName", "GetAllArtIndex", "name", "fullName", "artIndex", "ab",
                "art00", "art01", "art02", "art03", "art04", "art05",
                "art06", "art07", "art24", "art25", "art32", "art33", "art34", "art35",
            ],
        },
        new(typeof(StartAdvertPanel)) { Only = ["instance", "show", "Close", "CheckStartAdver", "CheckStartAdverTime", "CloseOpenState"] },
        // Calls by name reach the signed modules only.
        new(typeof(StgHotFixManage)) { Only = ["Instance", "StartRun", "Invoke"] },
        new(typeof(GC)) { Only = [nameof(GC.Collect), nameof(GC.GetTotalMemory)] },
        new(typeof(FieldGet_Dictionary)) { Without = [nameof(FieldGet_Dictionary.onDataPathFix)] },
        new(typeof(Platform))
        {
            Only =
            [
                "Code", "ScreenWidth", "ScreenHeight", "Orientation", "SafeArea", "Dpi", "DeviceModel",
                "DeviceName", "DeviceId", "SystemText", "AppId",
                "AppVersion", "ProductName", "DataFolder", "PackagedFolder", "MemoryMegabytes", "ProcessorCount", "Network", "NeverSleep",
                "MultiTouch", "OpenAddress", "Quit",
            ],
            OpensFiles = true,
        },
        new(typeof(AppConfig))
        {
            Only =
            [
                "isDebug", "isShowTestUI", "isUseAssetBundleLoad", "isUseNetworkUpdate",
                "GetBool", "GetStr", "GetInt", "GetFloat", "GetLong",
                "HasKey", "ContainsKey",
            ],
        },
        new(typeof(BuildInfo)) { Only = ["buildTime", "buildNum", "buildNumStr", "appOpenType", "appOpenTypeStr", "getStageBuildTime"] },
        new(typeof(MainAssetsManager))
        {
            Only =
            [
                "Load", "LoadAll", "LoadStr", "LoadGo", "UnLoadGo", "LoadAssetBundle", "UnloadAsset", "UnloadUnusedAssets", "LoadScene",
                "LoadSceneAsync", "versionStr", "isUpdate", "SubArtUpdate", "Test_AllLoad",
                "artIndexArr", "GetSpriteAtlas", "GetAssetsPath",
                "GetBuiltinResource", "FindPrefabArrayA", "FindPrefabArrayB", "FindPrefabArrayC", "FindPrefabArrayD", "GetModelOreginScale",
                "SetModelOriginScale", "objPoolParent", "GameObjectCustomFakeTypeRegister",
                "UnLoadAssetBundle", "type_gameObject", "e_nullArt",
                "StartUpdate", "ForceEnter", "ClearABData", "GetCopyDirPath", "GetZipDirPath",
                "LocalTestServer", "LocalTestServerPath", "data",
            ],
        },
        new(typeof(AssetBundleData)) { Only = ["Load", "LoadAll", "LoadAssetBundle",
            "GetAssetsPath", "m_versionStr", "isUseAssetBundleLoad"] },
        new(typeof(APIRequest))
        {
            Only =
            [
                "Create", "Send", "SendRawData", "Cancel", "SetTimeOut", "SetFailRepeatReqCount",
                "SetFailReUpload", "SetReqFailTips", "DownloadFile",
                "LuaDownloadFile", "ReqContentSize", "HttpGet", "ParamsUrlFromDict", "resetNativeHeaders", "getLocale", "url", "respCode",
                "callbackData", "downloadContentLength", "kHttpMethodGET", "kHttpMethodPOST", "kHttpMethodPUT", "kHttpMethodDELETE",
                "kHttpMethodHEAD", "kHttpMethodPath", "SetBaseUrlIndex", "isUseTestUrl", "nativeHeadersDict", "bUseHttpDNS", "isUseHttpDNS",
                "_httpReqFailIsToast", "_httpReqFailTips_title", "_httpReqFailTips_msg", "reqFailTips_title", "reqFailTips_msg",
                "reqFailTips_callback", "isOptimizeRepeatHttpReq", "limitResqStrLen", "donwloadedLength", "currDownloadSize",
                "testUrl0", "testUrl1", "SetTestUrl", "m_baseUrl", "FileDownload", "tag_testUrl", "tag_isUseTestUrl", "useTestUrlIndex",
                "requestTimeOut", "connectTimeout", "failIsReUpload", "failLoopReq", "isLocalPath", "reqUrlIsNoPara", "httpTestResqFailUrl",
                "_baseURL", "_fullUrl", "originUrl", "urlSuffix", "urlInfo", "ip", "hostName", "_isUseHttpDNS", "paramsDict", "respBytes",
                "downloadSavePath", "onResponseCallback", "onDownloadProgressCallback",
                "onDownloadCompleteCallback", "reqContentSizeCallback",
                "_reqStartTime", "_ReqEndTime", "SetAPIRequestData", ScriptClass.Constructor,
            ],
            OpensFiles = true,
            NoFiles =
            [
                "Send.url", "SendRawData.url", "SetTestUrl.testUrl", "testUrl0", "testUrl1",
                "_httpReqFailTips_title", "_httpReqFailTips_msg", "reqFailTips_title", "reqFailTips_msg",
            ],
        },
        new(typeof(HttpReqFailHandle)) { Only = ["depth", "repeatReqCount"] },
        new(typeof(NativeBridgeHelper))
        {
            // Messages and the host itself would take any path unchecked.
            Without = [nameof(NativeBridgeHelper.Host), nameof(NativeBridgeHelper.Receive), nameof(NativeBridgeHelper.getAndoridInstance)],
            OpensFiles = true,
            NoFiles = ["UploadToCDN.remoteFilePath", "OpenWeChatApplet.path"],
        },
        new(typeof(RefreshPool.Item)) { Name = "RefreshPoolItem" },
        new(typeof(JSONUtil)) { Without = [nameof(JSONUtil.LoadJsonFromFile)] },
        new(typeof(UtilTools))
        {
            Only =
            [
                "RecommendProductTip", "hexToColor", "getColor", "ColorToHex", "convertAbsPos", "convertRelPos", "convertToAbsDrawPos",
                "convertToRelDrawPos", "byteArrToIntArr", "sbyteArrToIntArr", "intArrToByteArr", "intArrToSByteArr", "floatArr2ByteArr",
                "intArr2ByteArr", "shortArr2ByteArr", "byteArr2FloatArr", "byteArr2IntArr", "convert32to16k", "SplitArray",
                "ConvertLuaTableToIntArr", "jsonArrToIntArr", "jsonArrToStringArr", "currentMillisecond", "Ticks", "calDiplomaTime",
                "getDiplomaNumber", "checkDen", "initFlashLight", "isFlashLightOn", "startFlash", "stopFlash", "releaseAndroidCamera",
                "ShowStatusBar", "HideStatusBar", "AdjustUI", "Base64ToImg", "ShowOnAlertCanvas", "InitChildByTransform", "GetTextLength",
                "isTieBeatRender", "PlayAnimation", "GetPreferredSize", "HandleSelfFittingAlongAxis", "md5String", "base64String",
                "FromBase64Str", "Unicode2String", "FormatTextSpace", "getLastPath", "isHttpLink", "isMediaLink", "localVersion",
                "compareVersion", "DebugLogErr", "PrintStack", "PrintCoursePath", "GetTextFromResources", "GetJsonFromLocal",
                "lessonPath", "demosPath", "URLtoDemoPath", "lessonLastFilePath", "lessonFilePath1", "DataPath",
                "AssetBundleLocalExtractPath", "AssetBundlePackagePath", "assetBundleFlagFilePath", "assetBundleInfoFilePath",
            ],
        },
        new(typeof(BackGroundMusicManager)) { OpensFiles = true },
        // Another class has the same short name.
        new(typeof(com.quorble.common.AudioManager)) { Name = "com.quorble.common.AudioManager", OpensFiles = true },
        new(typeof(CSVideoPlayer)) { OpensFiles = true },
        new(typeof(MVideoPlayer)) { OpensFiles = true },
        new(typeof(MediaPlayer)) { OpensFiles = true },
        new(typeof(MControl)) { OpensFiles = true },
        new(typeof(LogFileShare)) { OpensFiles = true },
        new(typeof(CTexture2D)) { OpensFiles = true },
        new(typeof(QRCodeMgr)) { OpensFiles = true },
        new(typeof(CLogFileUploadUtil))
        {
            Only = ["Init", "StartupApp_IsUploadLogFile", "CheckUploadLogFile", "UploadLogFile", "isShowToast"],
        },
    ];

    /// <summary>Scripts know each under its own name.</summary>
    public static IEnumerable<ScriptClass> Listed { get; } = [.. whole.Select(type => new ScriptClass(type)), .. guarded];
}
