using System.Globalization;
using com.quorble.Audio;

namespace CSGames;

/// <summary>What games share that ask for one note after the other, to be played on the keys of the screen or on a real piano.</summary>
public abstract class PianoNoteGame : LittleGameBase
{
    protected const int Octave = 12;
    protected const float GrowTime = 0.2f;
    const int PointsForRight = 10;
    /// <summary>A tone that is heard again within these seconds, no more hertz away, still sounds.</summary>
    const float ToneHolds = 0.5f, SameTone = 10;

    [TemplateField] protected KeyboardManager keyboard;
    [TemplateField] protected PianoToggleNew pianoToggle;
    [TemplateField] protected Companion companion;
    [TemplateField] SceneObject keyboardMask;
    [TemplateField] VoiceMeter microphone;
    [TemplateField] Text text_Score;

    readonly ToneWindow toneDataQueue = new(4);
    float lastTone, lastToneTime;
    int Score;

    /// <summary>The child has been playing, so a change of the piano is told.</summary>
    protected abstract bool HasBegun { get; }
    /// <summary>An answer would count now.</summary>
    protected abstract bool IsWaiting { get; }
    protected abstract void KeyDownCallBack(int[] pitches);
    protected abstract void JudgeCurFre(float fre);

    protected override void OnCreated() => microphone.PitchHeard = Hear;
    protected override void OnEnabled() => PianoToggleNew.addListener += ChangeMode;

    protected override void OnDisabled()
    {
        PianoToggleNew.addListener -= ChangeMode;
        AudioManager.Instance.StopMp3();
    }

    protected void BeginRound(int firstWhiteKey, int whiteKeys, PianoOrKey piano)
    {
        Score = 0;
        text_Score.Value = "0";
        keyboard.InitKeyboard(firstWhiteKey, whiteKeys);
        keyboard.onKeyDownToPitch = pitches => { if (IsWaiting && pitches is { Length: > 0 }) KeyDownCallBack(pitches); };
        pianoToggle.SetState(piano);
    }

    protected virtual void ChangeMode()
    {
        bool isPiano = PianoToggleNew.PianoOrKey == PianoOrKey.isPiano;
        keyboardMask.Active = isPiano;
        // The keys of the screen would be heard as well, and each mistake count twice.
        if (isPiano) microphone.Listen();
        else microphone.Stop();
        if (HasBegun) Play("PictureGame/" + (isPiano ? "pianoTip" : "keyboardTip"));
    }

    public void ChooseKeys() => pianoToggle.SetState(PianoOrKey.isKeyBorad);

    protected static string PathOf(string sound) => Platform.PackagedFolder + "/mp3/Game/" + sound + ".mp3";
    protected static void Play(string sound, Action end = null) => AudioManager.Instance.PlayMp3(PathOf(sound), null, end);

    protected void ForgetTone() => lastTone = 0;

    protected void Hear(float hertz)
    {
        float fre = toneDataQueue.Add(new ToneData { fre = hertz }).fre;
        if (microphone.HearsGame) lastToneTime = Time.Now;
        if (microphone.HearsGame || !IsWaiting || fre <= 0) return;
        // One key is one answer, however long it sounds.
        bool isSameTone = MathF.Abs(fre - lastTone) < SameTone && Time.Now - lastToneTime < ToneHolds;
        (lastTone, lastToneTime) = (fre, Time.Now);
        if (!isSameTone) JudgeCurFre(fre);
    }

    protected void AddScore()
    {
        Score++;
        text_Score.Value = (Score * PointsForRight).ToString(CultureInfo.InvariantCulture);
        Tween.Kill(text_Score.Transform);
        text_Score.Transform.LocalScale = Vector3.one;
        Tween.Scale(text_Score.Transform, 1.4f, GrowTime).Loops(2, LoopKind.ThereAndBack);
    }
}
