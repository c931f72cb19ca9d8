/*
 * Maps pitch and loudness to a height in metres, shown by a flying chick, a scrolling sky and two
 * texts. Take resets a round from its material and leaves it paused; _BranchPlay starts the ear
 * and the clock, _BranchPause halts both. In between, OnFrame picks the flight direction, gets the
 * height from FilterData, moves the sky towards it and keeps the best value. The clock calls End,
 * which sends that value; a mini game sets no clock.
 */
using System.Globalization;

namespace CSGames;

/// <summary>
/// The child sings and a chick climbs the sky: the higher the voice, the higher it gets. The best height of the time counts.
/// </summary>
public sealed class PitchTest : LittleGameBase
{
    /// <summary>The level of a quiet room in decibels, and what it measures.</summary>
    const float QuietRoom = -110, AtRest = 11;
    const float WingBeat = 0.1f;

    // Set in the template
    public float volumeWeight = 0.2f, maxPitchRange = 987.79f, maxVolumeRange = -90;
    /// <summary>
    /// The first two alternate as wing beats, the last is shown on the ground.
    /// </summary>
    public List<Sprite> textureChinckStatus = [];
    public Sprite textureChinckDown;

    float finalRange, sinceWingBeat, curPitchValue, curVolumeValue, lerpValue = 0.1f;
    int curHeight, maxAudioValueRecord, indexChickStatus, rising;
    VoiceMeter ear;
    Image imageMicrophone, chick;
    Text textMaxRecord, textCurHeight;
    ScrollBar scrollbarValue;
    Slider Image_Progress;

    RoundClock Clock => RoundClock.Of(this);
    int CurHeight { get => curHeight; set { curHeight = value; textCurHeight.Value = Metres(value); } }
    int MaxAudioValue { get => maxAudioValueRecord; set { maxAudioValueRecord = value; textMaxRecord.Value = Metres(value); } }

    static string Metres(int height) =>
        height < 1000
            ? height.ToString(CultureInfo.InvariantCulture) + "m"
            : (height / 1000f).ToString("0.00", CultureInfo.InvariantCulture) + "km";

    public static PitchTest Create() => CreateHidden<PitchTest>(46);

    protected override void OnCreated()
    {
        // The height that stands for a full scroll bar. With the values above: 987.79 * 0.8 - 90 *
        // 0.2 = 772.2.
        finalRange = maxVolumeRange * volumeWeight + maxPitchRange * (1 - volumeWeight);
        SceneObject widgets = Object.getChildByName("Background/PanelWidget"),
            sky = Object.getChildByName("Background/GameArea/RawImage/Scroll View");
        imageMicrophone = widgets.getChildByName("ImageMicrophone/Image").Get<Image>();
        ear = imageMicrophone.Transform.Parent.Object.Get<VoiceMeter>();
        textMaxRecord = widgets.getChildByName("imageMaxRecord/textMaxRecord").Get<Text>();
        Image_Progress = widgets.getChildByName("Image_progress").Get<Slider>();
        scrollbarValue = sky.getChildByName("Scrollbar").Get<ScrollBar>();
        chick = sky.getChildByName("RawImageChick").Get<Image>();
        textCurHeight = chick.Object.getChildByName("RawImage/Text").Get<Text>();
        widgets.getChildByName("buttonBack").Get<Button>().Clicked.Add(BranchStop);
        widgets.getChildByName("buttonClearRecord").Get<Button>().Clicked.Add(() => MaxAudioValue = 0);
    }

    protected override void _InitData(JsonNode node) => Take(GameMaterial.EntryOf(node));

    public void SetData(string json) => Take(GameMaterial.Read(json).Entry);

    void Take(JsonNode material)
    {
        float seconds = (float)material.Number("countdown", RoundClock.UsualTime);
        imageMicrophone.FillAmount = Image_Progress.Value = 0;
        Clock.Drop();
        // The bar fills as time goes: 10 of 40 seconds left gives 0.75. A countdown of 0 would
        // divide by zero, so it shows full.
        if (!baseData.inMiniGame) Clock.Set(seconds, left => Image_Progress.Value = seconds > 0 ? 1 - left / seconds : 1, End);
        BranchPause();
        CurHeight = MaxAudioValue = 0;
        scrollbarValue.Value = 0;
        Fly(0);
    }

    protected override void _BranchPlay()
    {
        StartAudioProcess();
        Clock.Go();
    }

    protected override void _BranchPause()
    {
        StopAudioProcess();
        Clock.Rest();
    }

    /// <summary>
    /// Leaves the round without calling End, so the best height is cleared and not reported.
    /// </summary>
    public void BranchStop()
    {
        IsPaused = true;
        StopAudioProcess();
        MaxAudioValue = 0;
        Clock.Drop();
    }

    public void StartAudioProcess() => ear.Listen();
    public void StopAudioProcess() => ear.Stop();
    public static void RecordVolumeCallback(float level) => VoiceMeter.recordVolumeCallback(level);
    public static void TuneCallBack(float fre, float amp) => VoiceMeter.tuneCallBack(fre, amp);

    protected override void OnFrame()
    {
        if (IsPaused) return;
        // Compared before FilterData, which can replace curPitchValue with this same pitch.
        Fly(curPitchValue < ear.Pitch ? 1 : -1);
        // More silence than in a quiet room must not lift the chick, nor a microphone that is off.
        float height = FilterData(ear.Pitch, MathF.Max(ear.Level, QuietRoom), volumeWeight) - AtRest;
        // The cast binds before the multiplication, so heights go in tens: 25.7 gives 250. From
        // stored values of 0, 500 hertz at -110 gives (0.8 * 500 + 0.2 * 110) * 0.5 - 11 = 200,
        // shown as 2.00km.
        CurHeight = (int)MathF.Max(height, 0) * 10;
        // Closes a hundredth of the gap per sixtieth of a second when lerpValue is 0.1; the clamp
        // keeps a long frame from overshooting.
        scrollbarValue.Value += (height / finalRange - scrollbarValue.Value) * Math.Clamp(lerpValue * 0.1f * Time.Delta * 60, 0, 1);
        if (MaxAudioValue < CurHeight) MaxAudioValue = CurHeight;
        // A level of -90 or louder fills the microphone, -115 fills half, -140 or less leaves it
        // empty.
        float full = Math.Clamp(1 - (-90 - ear.Level) / 50, 0, 1);
        imageMicrophone.FillAmount += (full - imageMicrophone.FillAmount) * MathF.Min(1, 10 * Time.Delta);
    }

    /// <summary>How far the voice is from the one last accepted. A small change is accepted and lifts nobody.</summary>
    float FilterData(float pitch, float volume, float weight)
    {
        float pitchChange = MathF.Abs(curPitchValue - pitch), volumeChange = MathF.Abs(curVolumeValue - volume);
        if (pitchChange > maxPitchRange * 0.25f || volumeChange > maxVolumeRange * 0.25f)
        {
            lerpValue = curPitchValue > pitch ? 0.01f : 0.1f;
            return ((1 - weight) * pitchChange + weight * volumeChange) * 0.5f;
        }
        (curPitchValue, curVolumeValue, lerpValue) = (pitch, volume, 0.1f);
        return 0;
    }

    /// <param name="way">1 up, -1 down, 0 back to the ground at once.</param>
    void Fly(int way)
    {
        Transform bird = chick.Transform;
        float tall = Rect.Size.y, ground = tall / 5;
        // A tween starts only when the direction changes; restarting it each frame would hold it
        // near its beginning. 0 goes through even when repeated, since it must put the chick down
        // at once.
        if (way != rising || way == 0)
        {
            rising = way;
            Tween.Kill(bird);
            // Positions count from the middle: with tall at 1000, ground is 200 and y becomes
            // -300, while the climb below ends at 0.
            if (way == 0) bird.LocalPosition = bird.LocalPosition with { y = ground - tall / 2 };
            else Tween.MoveLocal(bird, bird.LocalPosition with { y = (way > 0 ? tall * 0.5f : ground) - tall / 2 }, 1);
        }
        // Within one unit of the ground counts as landed, anything higher as still falling.
        if (way <= 0) chick.Sprite = bird.LocalPosition.y <= ground - tall / 2 + 1 ? textureChinckStatus[^1] : textureChinckDown;
        else if ((sinceWingBeat += Time.Delta) >= WingBeat)
        {
            sinceWingBeat = 0;
            chick.Sprite = textureChinckStatus[indexChickStatus];
            indexChickStatus = (indexChickStatus + 1) % 2;
        }
    }

    /// <summary>
    /// Three stars for any height. The best goes out as a string in plain metres, without the km
    /// form of Metres.
    /// </summary>
    void End()
    {
        GameEnd(new GameResultInfo
        {
            isCanNext = false,
            isPostToServer = true,
            isShowDefaultPanel = false,
            showIntegralTime = showIntegralTime,
            status = 0,
            getStar = 3,
            integral = 3,
            postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
            jsonData = new JsonObject { ["maxAudioValue"] = MaxAudioValue.ToString(CultureInfo.InvariantCulture) }.ToJsonString(),
        });
    }
}
