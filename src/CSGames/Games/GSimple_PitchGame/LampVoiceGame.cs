/*
 * Turns the loudness of a voice into a row of burning lights, while subclasses supply the picture
 * behind them. _InitData puts a round in its starting state and leaves it paused; OnPlay lets
 * OnFrame run. Each frame then lowers the clock, turns the ear's level into a number of lights and
 * hands it to Glow and Light, with lit as the last number shown. When the clock runs out, End
 * stops the ear, logs the counts and reports the result.
 */
using System.Globalization;

namespace CSGames;

/// <summary>How the child played: for the log.</summary>
public class PitchGameResuleDataClass
{
    public bool isPass;
    public int volumChangeCount, rePlayCount;
}

/// <summary>The louder the voice, the more lights burn. It ends by itself after a while.</summary>
public abstract class LampVoiceGame : LittleGameBase
{
    /// <summary>
    /// A step of more than this many lights counts as a change of volume: from 2 to 7 does not,
    /// from 2 to 8 does.
    /// </summary>
    const int Jump = 5;

    /// <summary>The microphone's picture from a pause on.</summary>
    public Sprite speakSprite;

    protected PitchGameResuleDataClass resultData = new();
    protected Transform maskTrans;
    protected int inLiveMode;
    protected bool isTimeless;
    SceneObject[] lights = [];
    Slider progressSlider1;
    Text timeText;
    SceneObject timeObj;
    Image microphoneImg;
    protected VoiceMeter ear;
    string gameId = "";
    int lit;
    float time;

    protected abstract int GameType { get; }
    /// <summary>Decibels below zero at which the last light goes out.</summary>
    protected abstract int Darkness { get; }
    protected virtual float PlayTime => 30;
    protected virtual bool IsTimeless => isTimeless;
    /// <summary>The picture that answers the voice, from 0 to 1.</summary>
    protected abstract void Glow(float part, float seconds);
    protected virtual string IdFrom(JsonNode node) => baseData.game_id ?? "";

    protected override void OnCreated()
    {
        lights = [.. Object.getChildByName("bgImg/lampTrans").GetChilds().Select(lamp => lamp.GetChilds()[0])];
        maskTrans = Object.getChildByName("bgImg/maskImg").Transform;
        progressSlider1 = Object.getChildByName("bgImg/Progressbar").Get<Slider>();
        timeObj = Object.getChildByName("bgImg/TimeImg");
        timeText = timeObj.getChildByName("Text").Get<Text>();
        microphoneImg = Object.getChildByName("bgImg/MicrophoneImg/Image").Get<Image>();
        ear = microphoneImg.Transform.Parent.Object.Get<VoiceMeter>();
    }

    protected override void _InitData(JsonNode node)
    {
        gameId = IdFrom(node);
        timeObj.Active = progressSlider1.Object.Active = !IsTimeless;
        progressSlider1.Max = PlayTime;
        OnReplayClick();
    }

    public void OnReplayClick()
    {
        time = PlayTime;
        // _InitData comes through here too, so the first round already counts as 1.
        resultData.rePlayCount++;
        (resultData.isPass, resultData.volumChangeCount) = (false, 0);
        IsPaused = true;
        ShowTime();
        Rest();
    }

    protected override void _BranchPlay() => setRecognizeEnable(true);

    protected override void _BranchPause()
    {
        setRecognizeEnable(false);
        OnPause();
    }

    protected override void _BranchBack() => setRecognizeEnable(false);

    public void setRecognizeEnable(bool isOn)
    {
        if (PlatformUtil.isEditor()) return;
        if (isOn) ear.Listen(); else ear.Stop();
    }

    public static void recordVolumeCallback(float level) => VoiceMeter.recordVolumeCallback(level);

    public void OnPlay() => IsPaused = false;

    public void OnPause()
    {
        microphoneImg.Sprite = speakSprite;
        // Logged before Rest, because the drop to dark in Light can itself add to
        // volumChangeCount.
        log(CommitResuleData());
        IsPaused = true;
        Rest();
    }

    /// <summary>All dark. The microphone goes on showing what it heard last.</summary>
    void Rest()
    {
        Light(0);
        Glow(0, 0);
    }

    void ShowTime()
    {
        // The last frame can take time below zero, and the cast cuts fractions: 29.9 shows as 29s,
        // -0.01 as 0s.
        timeText.Value = ((int)MathF.Max(0, time)).ToString(CultureInfo.InvariantCulture) + "s";
        progressSlider1.Value = MathF.Max(0, time);
    }

    protected override void OnFrame()
    {
        // Behind its result the game stays over.
        if (Keys.WentDown("P") && time > 0)
        {
            Choose(false);
            OnPause();
        }
        if (Keys.WentDown("A") && time > 0)
        {
            Choose(true);
            OnPlay();
        }
        if (IsPaused) return;
        // A timeless round keeps its starting time, so the end below is not reached.
        if (!IsTimeless) time -= Time.Delta;
        ShowTime();
        if (time <= 0)
        {
            End();
            return;
        }
        // The cast cuts toward zero: with Darkness 105 and 13 lights, a level of -98.6 becomes -98
        // and lights 7; -105 or less lights none, -92 or more lights all.
        int count = Math.Clamp((int)ear.Level + Darkness, 0, lights.Length);
        // Must come before Light, which overwrites lit. Glow is called only on a change, so a
        // steady voice does not restart its tween; falling to dark takes a second, other changes
        // 0.2.
        if (count != lit) Glow(count / (float)lights.Length, count > 0 ? 0.2f : 1);
        Light(count);
        microphoneImg.FillAmount = count / (float)lights.Length;
    }

    void Light(int count)
    {
        if (Math.Abs(count - lit) > Jump) resultData.volumChangeCount++;
        for (int i = 0; i < lights.Length; i++)
        {
            // Lights already in the right state are left alone, or their pop would start anew each
            // frame.
            if (lights[i].Active == i < count) continue;
            lights[i].Active = i < count;
            Tween.Kill(lights[i].Transform);
            lights[i].Transform.LocalScale = Vector3.one;
            if (i < count) Tween.Scale(lights[i].Transform, 1.3f, 0.15f).From();
        }
        lit = count;
    }

    void End()
    {
        IsPaused = true;
        // Set before the log is written, so that it tells a finished round from a paused one.
        resultData.isPass = true;
        ear.Stop();
        log(CommitResuleData());
        Rest();
        microphoneImg.FillAmount = 0;
        Report(GetResultData());
    }

    public string CommitResuleData() =>
        new JsonObject
        {
            ["isPass"] = resultData.isPass,
            ["volumChangeCount"] = resultData.volumChangeCount,
            ["rePlayCount"] = resultData.rePlayCount
        }.ToJsonString();

    public string GetResultData() =>
        new JsonObject { ["total_time"] = 600, ["game_type"] = GameType, ["game_id"] = gameId, ["mode"] = 0 }.ToJsonString();

    /// <summary>
    /// The stars do not depend on the voice: a silent round ends like a loud one.
    /// </summary>
    protected virtual void Report(string json) =>
        GameEnd(new GameResultInfo { status = 0, jsonData = json, getStar = 3, integral = 3, isPostToServer = true });
}
