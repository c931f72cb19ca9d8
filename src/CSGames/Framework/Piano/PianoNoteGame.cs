using System.Globalization;
using MusicEngine.Audio;

namespace CSGames;

/// <summary>What games share that ask for one note after the other, to be played on the keys of the screen or on a real piano.</summary>
public abstract class PianoNoteGame : LittleGameBase
{
    protected const int Octave = 12, MiddleC = 60, PointsForRight = 10;
    protected const float GrowTime = 0.2f;

    [TemplateField] protected KeyboardManager keyboard;
    [TemplateField] protected PianoSwitch pianoToggle;
    [TemplateField] protected Companion companion;
    [TemplateField] protected SceneObject keyboardMask;
    [TemplateField] Text text_Score;

    [NotCopied] public PitchPipeline Pipeline { get; private set; }
    /// <summary>Notes that have earned their points.</summary>
    [NotCopied] protected int Score { get; private set; }

    public bool IsPiano => pianoToggle.Mode == PianoOrKey.isPiano;
    /// <summary>For games that begin at the real piano: without a microphone the keys of the screen come first.</summary>
    protected static PianoOrKey PianoIfHeard => AudioSystem.Device is { HasMicrophone: false } ? PianoOrKey.isKeyBorad : PianoOrKey.isPiano;

    /// <summary>The child has been playing, so a change of the piano is told.</summary>
    protected abstract bool HasBegun { get; }
    /// <summary>An answer would count now.</summary>
    protected abstract bool IsWaiting { get; }
    protected abstract void KeyDownCallBack(int[] pitches);
    protected abstract bool IsRightTone(float fre);
    protected abstract void JudgeCurFre(float fre);

    protected override void OnCreated() => Pipeline = new(Get<VoiceMeter>()) { Heard = Hear };
    protected override void OnEnabled() => pianoToggle.Changed += ChangeMode;

    protected override void OnDisabled()
    {
        pianoToggle.Changed -= ChangeMode;
        AudioManager.Instance.StopMp3();
    }

    protected void BeginRound(PianoOrKey piano)
    {
        ResetScore();
        keyboard.onKeyDownToPitch = OnKeyDown;
        pianoToggle.SetState(piano);
    }

    /// <summary>The keys of the screen that are down, by their MIDI pitches, the one that was struck last first.</summary>
    public void OnKeyDown(int[] pitches)
    {
        if (pitches is { Length: > 0 }) PressKeys(pitches);
    }

    protected virtual void PressKeys(int[] pitches)
    {
        Pipeline.Ignore(pitches[0]);
        if (IsWaiting) KeyDownCallBack(pitches);
    }

    /// <summary>A wrong key is one mistake however long it sounds, and none if it rings on from the note before.</summary>
    protected virtual void Hear(float fre, bool isNewTone)
    {
        if (IsWaiting && (isNewTone || IsRightTone(fre))) JudgeCurFre(fre);
    }

    protected virtual void ChangeMode()
    {
        keyboardMask.Active = IsPiano;
        if (HasBegun) PlayChangeModeMusic(IsPiano ? "pianoTip" : "keyboardTip");
        log("change mode***********");
    }

    public virtual void PlayChangeModeMusic(string name) => Play("PictureGame/" + name);

    public void ChooseKeys()
    {
        if (IsPiano) pianoToggle.Flip();
    }

    /// <summary>Who has no piano taps the covered keys. Who has earned something has one, and only leans on the screen.</summary>
    public void TouchKeys()
    {
        if (Score == 0) ChooseKeys();
    }

    protected static string PathOf(string sound) => Platform.PackagedFolder + "/mp3/Game/" + sound + ".mp3";
    protected static void Play(string sound, Action end = null) => AudioManager.Instance.PlayMp3(PathOf(sound), null, end);

    protected void ResetScore() => (Score, text_Score.Value) = (0, "0");

    protected void AddScore()
    {
        Score++;
        text_Score.Value = (Score * PointsForRight).ToString(CultureInfo.InvariantCulture);
        Tween.Kill(text_Score.Transform);
        text_Score.Transform.LocalScale = Vector3.one;
        Tween.Scale(text_Score.Transform, 1.4f, GrowTime).Loops(2, LoopKind.ThereAndBack);
    }
}
