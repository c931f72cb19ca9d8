/*
 * A developer's page that opens lesson scenes with typed parameters and probes the tuner, web
 * calls, Lua and the drawing command. OnFirstFrame hooks up the buttons and the server switch and
 * then runs the Lua and drawing probes at once. The lesson buttons hand a dictionary of parameters
 * to the scene manager. The tuner probe carries its state from call to call in the three last...
 * fields. Results are mostly logged as errors, which here does not mean that something failed.
 */
using com.quorble.Tuner;
using CSAppScripts;
using StageEngine;
using StgComm;
using StgUtils;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>Ways into the lesson player, switches, and probes whose results go to the log.</summary>
public sealed partial class @testg : DevScript
{
    /// <summary>The tuner's tips, without its opening one.</summary>
    public enum TuneTipsState
    {
        /// <summary>
        /// Counting from zero after None lets a tip serve as index into TipLines. The names must
        /// also match those of the tuner's own enum, because dispatchTunePath converts by name.
        /// </summary>
        None = -1, Correct, Lower, Highter, LowerCarryOn, LowerWrong, LowerTooHight, HighterCarryOn, HighterWrong, HightTooLow,
        LowerWrongWrong, LowerCarryOnAudio, HightWrongWrong, HightCarryOnAudio,
    }

    /// <summary>
    /// One line for each tip from Correct on, in the order of the enum: LowerTooHight is 5 and
    /// finds "Lower To Hight". A tip added or moved there needs the same change here.
    /// </summary>
    static readonly string[] TipLines =
    [
        "Correct", "Lower", "Highter", "Lower Carry on", "Lower Wrong Direction!", "Lower To Hight", "Highter Carry on",
        "Highter Wrong Direction!", "Highter To Low", "Lower Wrong Wrong Direction!", "Lower Carry on Audio",
        "Highter Wrong Wrong Direction!", "Highter Carry on Audio",
    ];

    /// <summary>
    /// OnFirstFrame uses the back object, the buttons and the toggle without a null check, so they
    /// must be set before then.
    /// </summary>
    public SceneObject backObj;
    public Button btnTestBIT, btnTeacher, btnStudent, btnMove, btnClearPreferf;
    public InputField urlInput, tuneInput, userIdInput, channelInput, lessonIDInput;
    public Toggle combieTg;
    bool bTestMove;
    /// <summary>
    /// What the tuner probe remembers: each typed offset is judged against the offset, state and
    /// tip left by the one before.
    /// </summary>
    float lastFreOff;
    TuneState lastTuneState = TuneState.None;
    TuneTipsState lastTuneTipsState = TuneTipsState.None;

    protected override void OnFirstFrame()
    {
        ClickListener.Get(backObj).onClickAction = backScene;
        ScreenResolution.SetAppropriateResolution();
        btnTestBIT.Clicked.Add(testBITPlayer);
        btnMove.Clicked.Add(ontestMove);
        btnStudent.Clicked.Add(testStudent);
        btnTeacher.Clicked.Add(testTeacher);
        btnClearPreferf.Clicked.Add(clearPreferf);
        combieTg.Changed.Add(onTestServer);
        // If setting the toggle raises Changed, onTestServer only writes the flag's own value
        // back.
        combieTg.IsOn = APIRequest.isUseTestUrl;
        testLua();
        testDraw();
    }

    public void backScene() => CSceneManager.BackScene();

    public void testBITPlayer()
    {
        // The player has no default lesson, unlike testStudent, so an empty field does nothing.
        if (lessonIDInput.Value == "") return;
        CSceneManager.Open("LoadResourceScene", new Dictionary<string, object>
        {
            ["redirect"] = "BITPlayer",
            ["mode"] = "play",
            ["preview"] = "1",
            ["lessonId"] = lessonIDInput.Value,
        });
    }

    public void testTeacher()
    {
        Dictionary<string, object> parameters = new()
        {
            ["channel"] = channelInput.Value,
            ["uid"] = userIdInput.Value,
            ["lessonId"] = lessonIDInput.Value,
        };
        // The teacher's scene may be absent from a build; then a toast says so and nothing is
        // opened.
        if (Scenes.Has("BITTeacher")) CSceneManager.Open("BITTeacher", parameters);
        else SystemTipsUI.Toast("没有这个场景：BITTeacher");
    }

    /// <summary>
    /// Empty fields fall back to lesson 580 and to the current user's id. The channel is passed on
    /// as typed, even when empty.
    /// </summary>
    public void testStudent() => CSceneManager.Open("LoadResourceScene", new Dictionary<string, object>
    {
        ["redirect"] = "BITStudent",
        ["mode"] = "student",
        ["roomType"] = "1",
        ["roomStatus"] = "0",
        ["profileVideo"] = AppConfig.GetStr("dev_profileVideo"),
        ["lessonId"] = lessonIDInput.Value == "" ? "580" : lessonIDInput.Value,
        ["channel"] = channelInput.Value,
        ["uid"] = userIdInput.Value == "" ? UserHelper.Instance.UID : userIdInput.Value,
    });

    public void onTestServer(bool on) => APIRequest.isUseTestUrl = on;

    public void clearPreferf()
    {
        LogError("clearPreferf__________________________________");
        // No key is given, so this reaches beyond the settings of this page.
        Preferences.DeleteAll();
    }

    public void ontestMove()
    {
        bTestMove = !bTestMove;
        // Both places are absolute, so repeated taps do not drift: x is -95, or 95 less the screen
        // width, which is -1239 on a width of 1334.
        LogError("testMove___________________________w " + (90 - ScreenResolution.width));
        ((UiRect)btnMove.Transform).AnchoredPosition = new Vector2(bTestMove ? 95 - ScreenResolution.width : -95, 200);
    }

    /// <summary>
    /// Only whole numbers get through: "12" is used, while "12.5" is logged and leaves the
    /// remembered state alone.
    /// </summary>
    public void testTunePath() =>
        WithNumber<int>(tuneInput.Value, offset => dispatchTunePath(offset, ref lastFreOff, ref lastTuneState, ref lastTuneTipsState));

    /// <summary>
    /// Moves the tuner's tip on by one offset, writes the new state back through the references,
    /// and logs the tip's line.
    /// </summary>
    public static TuneTipsState dispatchTunePath(float freOff, ref float lastFreOff, ref TuneState lastTs, ref TuneTipsState lastTTs)
    {
        // The two enums need not give a tip the same number, so it crosses by name in both
        // directions. A name that the other side lacks makes Parse throw.
        var tip = Enum.Parse<com.quorble.Tuner.TuneTipsState>(lastTTs.ToString());
        TuneTips.Advance(freOff, ref lastFreOff, ref lastTs, ref tip);
        lastTTs = Enum.Parse<TuneTipsState>(tip.ToString());
        // None is -1 and would reach before the start of TipLines.
        if (lastTTs != TuneTipsState.None) LogError("Tuner" + new string('—', 37) + TipLines[(int)lastTTs]);
        return lastTTs;
    }

    /// <summary>A bare call, so that no login goes to the typed address.</summary>
    public void openUrl()
    {
        string url = urlInput.Value;
        // Checked before both uses below, so other text reaches neither the platform nor the
        // request.
        if (!WebCall.IsWebAddress(url))
        {
            LogError($"'{url}' is no http or https address.");
            return;
        }
        NativeBridgeHelper.OpenURL(url);
        // Besides being opened by the platform, the address is fetched with a GET; the callback
        // logs the text, or the reason why there is none.
        new WebCall("GET", url).Send(call => LogError(call.State switch
        {
            WebState.Finished => call.Text,
            WebState.Error => call.Error?.Message ?? "Error without Exception",
            WebState.TimedOut or WebState.ConnectionTimedOut => "Timed Out!",
            _ => call.State.ToString(),
        }));
    }

    public void testLua()
    {
        ScriptEngine globals = LuaManager.Instance.GetLuaEnv();
        // A global that is missing or no string gives null, which the joined texts below show as
        // nothing.
        string text = globals["GUIRx"] as string;
        LogError("GetStringFromLua _________________" + text);
        if (globals["LogWarn"] is LuaFunction warn) warn.Call("CallLuaFunction__________________" + text);
        else Platform.Log(LogKind.Warning, "GetLuaFunction_________________NULL");
        if (globals["LogError"] is LuaFunction error)
        {
            error.Call("Call Lua Function LogError __________________", "hhhhhhh");
            error.Call("CallLua Use LuaFunction LogError __________________", "hhhhhhh");
            // Leaves before the two lines that report the function as missing.
            return;
        }
        Platform.Log(LogKind.Warning, "Get Lua Function LogError _________________ NULL");
        LogError("GetLuaFunction _________________ NULL");
    }

    /// <summary>
    /// Logs the JSON of a command with a single short green stroke. Nothing is sent, whatever the
    /// log line says.
    /// </summary>
    public void testDraw()
    {
        DrawData stroke = new() { vFrom = new(0.5f, 0.5f), vTo = new(0.55f, 0.55f) };
        BITCommandDrawingBoard command = new()
        {
            type = BITCommandType.CmdType_Draw,
            src = UserHelper.Instance.uid,
            timestamp = TimeUtil.TimeUtil.getTimeStampNS(),
            data = new() { color = UtilTools.ColorToHex(Color.green), draw_data = [stroke] },
        };
        LogError("SendDraw_____________ " + BITCommand.ToJson(command));
    }
}
