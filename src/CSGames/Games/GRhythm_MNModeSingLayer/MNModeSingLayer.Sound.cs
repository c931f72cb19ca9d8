using com.quorble.Midi;
using CSNotation;

namespace CSGames;

// What the child hears: the model to sing along with, or the teacher.
public sealed partial class MNModeSingLayer
{
    [TemplateField] SceneObject demoButton;
    [TemplateField] Text demoLabel;

    /// <summary>The score itself is played, once <see cref="initMIDIPlayer"/> has loaded it.</summary>
    public bool enableMIDIPlay;
    /// <summary>By track of the score: whether it sounds then.</summary>
    [NotCopied] public TrackSettings[] trackSettingsArr = [];

    StripSound sound;
    /// <summary>Which of the ear's tracks each recording has become; -1 for one that is missing.</summary>
    int modelTrack = -1, teacherTrack = -1;
    float modePlaySpeed = 1, teachePlayStartTime;
    /// <summary>The teacher was listened to during this run, so it is not judged.</summary>
    bool isOpenTeacher;

    public bool IsMetronomeOn => sound.IsMetronomeOn;

    void LoadBacking(string modelPath, string teacherPath)
    {
        clearAllTracks();
        sound.HeadTime = staff.bgtHeadTime;
        modelTrack = addAudioTrackName(modelPath);
        teacherTrack = addAudioTrackName(teacherPath);
        resetAudioES();
    }

    int addAudioTrackName(string path)
    {
        if (!sound.AddBacking(path, false)) return -1;
        log("add backAudioPath = " + path);
        return sound.BackingCount - 1;
    }

    void resetAudioES()
    {
        StripSound.TellEar(sound.HasBacking, sound.HasBacking || enableMIDIPlay);
        if (sound.HasBacking && IsMetronomeOn) turnOffMetronome();
        reseuAudioTrackSlient();
    }

    void reseuAudioTrackSlient()
    {
        if (modelTrack >= 0) sound.TurnBacking(modelTrack, curPlayMode == PlayMode.Sing);
        if (teacherTrack >= 0) sound.TurnBacking(teacherTrack, curPlayMode == PlayMode.TeacherDemo);
    }

    public void clearAllTracks() => sound.ClearBacking();
    public void setTrackStartTime(float time) => sound.SeekBacking(time);
    public void setBackAudioEnable(bool enable) => sound.EnableBacking(enable);
    public void turnOnMetronome() => sound.TurnMetronome(true);
    public void turnOffMetronome() => sound.TurnMetronome(false);

    public void initMIDIPlayer()
    {
        sound.LoadMidi(staff.musicScoreRenderPtr, staff.trackNum);
        foreach ((int track, TrackSettings settings) in trackSettingsArr.Take(staff.trackNum).Index())
            sound.TurnTrack(track, settings.isPlay);
    }

    /// <summary>The model is recorded at the material's speed, the teacher at the score's own.</summary>
    void resetPlaySpeed()
    {
        sound.RecordedSpeed = recognizeMode == RecognizeMode.Pitch && curPlayMode == PlayMode.Sing ? modePlaySpeed : 1;
        setSpeed(sound.RecordedSpeed);
    }

    public void setSpeed(float speed)
    {
        staff.speedValue = speed;
        if (enableMIDIPlay) MidiPlayer.setSpeed(speed);
    }

    void SetPlayMode(PlayMode mode)
    {
        curPlayMode = mode;
        demoLabel.Value = mode == PlayMode.Sing ? "听示范" : "我来唱";
        reseuAudioTrackSlient();
    }

    void NoteListeningTime() => teachePlayTimeList.Add(curPlayTime - teachePlayStartTime);

    public void onPlayDemoClick()
    {
        bool wasPlaying = staff.IsMoving || isCountingDown, toTeacher = curPlayMode == PlayMode.Sing;
        Pause();
        SetPlayMode(toTeacher ? PlayMode.TeacherDemo : PlayMode.Sing);
        if (toTeacher) teachePlayStartTime = curPlayTime;
        bool wasHeard = !toTeacher && curPlayTime != teachePlayStartTime;
        isOpenTeacher |= wasHeard && OffersSegments;
        if (!toTeacher && OffersSegments && wasPlaying) NoteListeningTime();
        // A whole song that was listened to is sung from its start.
        bool isNewRun = wasHeard && !OffersSegments;
        if (isNewRun) Reset();
        if (!wasPlaying) return;
        if (isNewRun || !toTeacher && !wasHeard) CountdonwStart(COUNTDOWN_TIME);
        else Play();
    }
}
