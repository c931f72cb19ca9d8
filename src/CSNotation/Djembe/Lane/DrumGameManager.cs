/*
 * Lays a score out as a moving lane and creates, places and recycles what is in view. initData
 * reads the score, prepares the ear and the accompaniment, and calls InitUI, which derives the
 * speed and the offsets and ends in Restart. From then on the clock alone decides the position:
 * displacement is its time multiplied by speed, PlaceLane shifts the parents by it, and two
 * LaneWindows call the create and recycle methods for beats and lyrics. Speed and offsets belong
 * together, so a change of speed needs the offsets worked out again.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>The drum lane: a score's beats as foot-prints that pass a drum at an even speed, and are judged when they reach it.</summary>
public sealed partial class DrumGameManager : Component, IInterruptible, ISounding
{
    /// <summary>
    /// Verdicts and recycling find a foot-print under its beat by NoteName, so CreateDrumNote has
    /// to give it exactly this name.
    /// </summary>
    const string _tag = "非洲鼓01.DrumGameManager", NoteName = "DrumNoteItem0";
    const float SpaceHeight = 70, LyricsY = -230;
    /// <summary>So much of a foot-print shows at least before the next one begins.</summary>
    const float RoomOfFoot = 60;
    /// <summary>The height of the top line over the middle one.</summary>
    const float xValue = SpaceHeight;

    /// <summary>The lane that the ear's answers go to.</summary>
    public static DrumGameManager panelManager;

    /// <summary>Each for the left and the right hand.</summary>
    public Sprite[] starFootBGSpriteArr, zebraFootBGSpriteArr, elephantFootBGSpriteArr, aboutSpriteArr;
    /// <summary>From the whole note to the sixteenth.</summary>
    public Sprite[] noteSpriteArr;
    /// <summary>Where the lane's start stands before a run, from the left edge.</summary>
    public float cursorOffset = 464;

    /// <summary>
    /// bInited is true only after a score with beats has been read; Play, Restart and seeking do
    /// nothing without it.
    /// </summary>
    [NotCopied] public bool isAlone = true, bInited;
    [NotCopied] public MusicScoreRender musicScoreRender;
    /// <summary>How far the lane moves in a second. All that lies on it stands at its time's place.</summary>
    [NotCopied] public float speed = 1;

    /// <summary>How far the lane has scrolled.</summary>
    [NotCopied]
    public float displacement
    {
        // Derived from the clock and not stored, so the lane and the sound cannot drift apart: at
        // speed 240, 3 seconds are 720, and setting 720 puts the clock back at 3.
        get => clock.Time * speed;
        set => clock.Time = value / speed;
    }

    [TemplateField] SceneObject drumBeatParentObj, moveBGParentObj, beatParent, lyricsParent, LineParent, cursorParent, failureNode;
    [TemplateField] Image effectObj;
    [TemplateField] DrumGameObjectPool pool;
    [TemplateField] DrumObjectPool barPool;

    [NotCopied] readonly LaneWindow beats, lyrics;
    IntPtr musicScoreRenderPtr;

    public DrumGameManager()
    {
        beats = new LaneWindow(CreateDrumBeat, RecycleDrumBeat) { HasSpare = true };
        // The lambda looks pool up when it is called, because the field need not be filled while
        // the constructor runs.
        lyrics = new LaneWindow(CreateLyrics, label => pool.RecycleLyricsObject(label)) { HasSpare = true };
        // Sound and lane share one clock, so a seek moves both. The score's own sound stays off
        // until a host sets enableMIDIPlay.
        sound = new StripSound(clock) { PlaysMidi = false };
        score = new StripScore(OnGameScoreUpdate);
        score.UseDrumPoints();
    }

    /// <summary>
    /// Only the first track is shown. This refers into the array itself, so a score must have been
    /// laid out before it is used.
    /// </summary>
    ref TrackRender Track => ref musicScoreRender.trackRenderArr[0];
    float Height => Rect.Size.y;

    protected override void OnCreated() => AccessGameObject();
    /// <summary>
    /// A lane that is switched off drops its countdown and stops its accompaniment.
    /// </summary>
    protected override void OnDisabled() => Pause();

    protected override void OnDestroyed()
    {
        freeAudioProcess();
        score.Release();
        sound.Release();
        // Gives back the claim that AnalysisData made on the shared scores.
        SharedEngine.Scores.Release(this);
    }

    void AccessGameObject()
    {
        // The sizes are shares of the lane's height as it is at creation: a height of 1000 gives a
        // drum of about 332 by 477.
        cursorParent.getChildByName("DrumBG").setContentSize(Height * 0.33238637f, Height * 0.47727272f);
        effectObj.Object.setContentSize(Height * 0.63352275f, Height * 0.63352275f);
        showTime = CreateGameObject(LanePool.Template("ShowTimeBG"));
        Object.addChild(showTime);
        showTime.Transform.LocalPosition = new Vector3(667, Height / 2);
        showTime.Active = false;
        // Pressing the slider removes the beats in view and repaints their bars before
        // SliderController begins to move the lane.
        slider.Object.GetOrAdd<EventTrigger>().Entries.Add((EventTrigger.Kind.Down, _ => SliderOnclick()));
        CreateLiner();
    }

    void CreateLiner()
    {
        for (int i = 0; i < 3; i++)
        {
            SceneObject line = CreateGameObject(LanePool.Template("ChoreItem"));
            line.Name = "ChoreItem" + (i + 1);
            LineParent.addChild(line);
            // Gives the heights 70, 0 and -70, with the middle line on the parent's own height.
            line.setPosition(0, xValue - SpaceHeight * i);
        }
    }

    // The score

    /// <summary>A score that cannot be read leaves the lane standing, and it says so.</summary>
    public void initData(string bgtPath, string bgMusicPth, bool alone)
    {
        // The old run has to stop before its score is replaced under it.
        Pause();
        (isAlone, panelManager) = (alone, this);
        controllerObj.Active = restartObj.Active = isAlone;
        bInited = AnalysisData(bgtPath);
        failureNode.Active = !bInited;
        // After a failed reading neither ear nor accompaniment is prepared, and the failure notice
        // stays visible.
        if (!bInited) return;

        sound.HeadTime = BGTParse.getHeadMeasureTime(musicScoreRender, 1);
        ear.Event = default;
        initGameScore();
        // A demonstration makes its own verdicts and needs no ear.
        if (!isTeacherPlayMode) startAudioProcess();
        addAudioTrackName(bgMusicPth);
        // Comes after initGameScore and the ear's new event, because it ends in Restart, which
        // resets the points and begins a run on the ear.
        InitUI();
        CLog.E(_tag, "初始化完成...........initData");
        // The cast drops the fraction: 92.8 seconds are stored as 92.
        PlayData.Instance.play_duration = (int)musicScoreRender.totalTime;
    }

    bool AnalysisData(string path)
    {
        SharedEngine.Scores.Claim(this);
        try
        {
            musicScoreRender = MusicScoreUtil.LayOut(path, new RenderInfor { spaceHeight = SpaceHeight, baseNoteWidth = 120 }, 1);
            // Asked for directly after the layout, since the call names no score and returns
            // whichever is current.
            musicScoreRenderPtr = BGTParse.currentMSRenderPtr();
            // A score without beats counts as one that cannot be shown.
            return Track.beatRenderLength > 0;
        }
        catch (IOException fault)
        {
            // Only an IOException becomes false; another kind of exception leaves initData.
            CLog.W(_tag, $"The score {path} cannot be shown: {fault.Message}");
            return false;
        }
    }

    void InitUI()
    {
        // PlaceOf asks this clock for times, so it must follow the track before the lyrics'
        // offsets are worked out.
        clock.Follow(Track);
        // Without any stroke the shortest length is float.MaxValue, which makes the room term
        // below practically zero.
        float shortest = Stroke.Of(Track).Select(stroke => stroke.Length).DefaultIfEmpty(float.MaxValue).Min();
        // Takes the faster of the written width's speed and the one that gives the shortest stroke
        // its room. A width of 2400 over 40 seconds gives 60, but a stroke of 0.25 seconds needs
        // 60 / 0.25 = 240, so 240 wins.
        speed = MathF.Max(Track.totalWidth / musicScoreRender.totalTime, RoomOfFoot / shortest);
        drumBeatParentObj.setContentSize(musicScoreRender.totalTime * speed, Height);
        beats.Offsets = Array.ConvertAll(Track.beatTimeOffsetArr, time => time * speed);
        lyrics.Offsets = Track.lyricsRenderArr == null ? null : Array.ConvertAll(Track.lyricsWidthOffsetArr, PlaceOf);
        Restart();
    }

    /// <summary>Where on the lane a place of the written score lies.</summary>
    float PlaceOf(float written) => clock.TimeAt(written) * speed;
    float WidthOf(int beat) => Track.beatTimeArr[beat] * speed;

    /// <summary>Puts the lane where it has come to, with the objects that are in view there.</summary>
    void PlaceLane()
    {
        // The lane's start moves left from cursorOffset: after 600 it stands at 464 - 600 = -136.
        // The screen's left edge then shows place 136 of the lane, which is why the windows are
        // given -x.
        float x = cursorOffset - displacement;
        drumBeatParentObj.setPosition(x, Height / 2);
        moveBGParentObj.setPosition(x, Height / 2);
        lyricsParent.setPositionX(x);
        beats.Show(-x, Rect.Size.x);
        lyrics.Show(-x, Rect.Size.x);
    }

    void ClearLane()
    {
        // The windows come first, since clearing them hands their objects to the pools. The pools
        // are emptied next, so that no later beat receives an object which the loop at the end
        // destroys.
        beats.Clear();
        lyrics.Clear();
        beatDic.Clear();
        barPool.Empty();
        pool.Empty();
        foreach (SceneObject beat in drumBeatParentObj.getChildren()) DestroyNow(beat);
    }

    // Its objects

    static SceneObject CreateGameObject(SceneObject template) => Copy(template);

    /// <summary>Null when it is out of view or has been played.</summary>
    public SceneObject FindDrumBeat(int indexs) => beats.Find(indexs);

    static SceneObject Put(SceneObject obj, SceneObject parent, string name, float x, float y)
    {
        obj.Name = name;
        // The parent is set first, because the local position is measured from it.
        LanePool.SetObjectParent(obj, parent.Transform);
        obj.Transform.LocalPosition = new Vector3(x, y);
        return obj;
    }

    SceneObject CreateDrumBeat(int indexs)
    {
        SceneObject beat = pool.GetGameObject("drumBeat", CreateGameObject);
        Put(beat, drumBeatParentObj, "DrumBeatItem" + indexs, beats.Offsets[indexs], 0).setContentSize(WidthOf(indexs), 80);
        if (IsStruck(indexs)) CreateDrumNote(indexs, beat);
        return beat;
    }

    static bool HasNotes(in BeatRender beat) => beat.isEmpty != 1 && beat.noteRenderArr != null;
    /// <summary>
    /// Drawing and judging share this test, so a rest or a tied beat has no foot-print and is not
    /// sent to the ear either.
    /// </summary>
    bool IsStruck(int beat) => HasNotes(Track.beatRenderArr[beat]) && !Stroke.IsTied(Track, beat);

    void RecycleDrumBeat(SceneObject beat)
    {
        SceneObject note = beat.getChildByName(NoteName);
        if (note != null)
        {
            Image tip = TipOf(note);
            // These three are the targets of the tweens that a verdict starts: the grey tint, the
            // fading and its delay, and the rise. Left running, they would act on the foot-print
            // after it has been given to another beat.
            foreach (object moved in (object[])[note.Get<Image>(), tip, tip.Transform]) Tween.Kill(moved);
            note.Active = false;
        }
        pool.StoreObj("drumBeat", beat);
    }

    void CreateDrumNote(int indexs, SceneObject beatObj)
    {
        // A recycled beat may still carry its hidden foot-print, which is used again before the
        // pool is asked for one.
        SceneObject note = beatObj.getChildByName(NoteName);
        if (note == null) note = pool.GetGameObject("drumNote", CreateGameObject);
        note.Active = true;
        // Undoes the grey of a missed beat.
        note.Get<Image>().Color = Color.white;
        CreateTextEffect(note);
        JudgePitch(indexs, note);
        Put(note, beatObj, NoteName, note.Rect.Size.x / 2, 0);
        SetNoteBG(indexs, note);
    }

    /// <summary>The drum sound chooses the foot-print and the hand.</summary>
    void JudgePitch(int indexs, SceneObject note)
    {
        (Sprite[] feet, int side) = Track.beatRenderArr[indexs].pitchArr switch
        {
            [35, ..] => (elephantFootBGSpriteArr, 1),
            [41, ..] => (elephantFootBGSpriteArr, 0),
            [38, ..] => (zebraFootBGSpriteArr, 1),
            [47, ..] => (zebraFootBGSpriteArr, 0),
            [43, ..] => (starFootBGSpriteArr, 1),
            [45, ..] => (starFootBGSpriteArr, 0),
            _ => (null, 0),
        };
        // A note that is used again has the pictures of another beat.
        SceneObject plain = feet == null ? LanePool.Template("DrumNoteItem") : null;
        // Here feet is null for an unlisted first pitch and also for a null or empty pitchArr. A
        // first pitch of 38 gives zebraFootBGSpriteArr[1] with aboutSpriteArr[1].
        note.setSprite(feet == null ? plain.getSprite() : feet[side]);
        note.getChildByName("About").setSprite(feet == null ? plain.getChildByName("About").getSprite() : aboutSpriteArr[side]);
    }

    void SetNoteBG(int indexs, SceneObject note)
    {
        int duration = Track.beatRenderArr[indexs].duration;
        SceneObject sign = note.getChildByName("Note");
        // The picture is the power of two in the duration: 1 gives 0, 4 gives 2, 16 gives 4.
        // Shorter notes share the last picture.
        sign.setSprite(noteSpriteArr[Math.Min(int.Log2(duration), noteSpriteArr.Length - 1)]);
        sign.setPosition(duration == 1 ? 0 : -6, 20);
        note.getChildByName("About").Active = duration != 1;
    }

    /// <summary>
    /// Relies on CreateTextEffect having run, since it takes the holder's first child without
    /// looking.
    /// </summary>
    static Image TipOf(SceneObject note) => note.getChildByName("EffectParent").Transform.Child(0).Get<Image>();

    /// <summary>
    /// Makes the tip once for a note and afterwards puts it back to its start: low, opaque and
    /// hidden. ShowTips depends on this, because it passes over a note whose tip is still active.
    /// </summary>
    static void CreateTextEffect(SceneObject note)
    {
        SceneObject holder = note.getChildByName("EffectParent");
        SceneObject tip = holder.getChildrenCount() > 0 ? TipOf(note).Object : CreateGameObject(LanePool.Template("TextEffectObj"));
        Put(tip, holder, "TextEffectObj(Clone)", -24, 25).Get<Image>().Color = Color.white;
        tip.Active = false;
    }

    SceneObject CreateLyrics(int Lyindex)
    {
        SceneObject label = pool.GetLyricsObj(LanePool.Template("LyricsItem"), lyricsParent.Transform);
        // The width is the distance between the lane places of the label's two ends. The written
        // width cannot simply be scaled, as PlaceOf goes through the clock's time and even spacing
        // on paper may be uneven here.
        Put(label, lyricsParent, "LyricsItem" + Lyindex, lyrics.Offsets[Lyindex], LyricsY)
            .setContentSize(PlaceOf(Track.lyricsWidthOffsetArr[Lyindex] + Track.lyricsWidthArr[Lyindex]) - lyrics.Offsets[Lyindex], 53);
        label.GetInChildren<Text>().Value = Track.lyricsRenderArr[Lyindex].data;
        return label;
    }

    /// <summary>
    /// Hangs under moveBGParentObj, which PlaceLane shifts together with the beats, so it stays 9
    /// to the left of its beat: offset 480 gives 471.
    /// </summary>
    public void CreateMoveBG(int indexs) =>
        Put(pool.GetGameObject("moveBG", CreateGameObject), moveBGParentObj, "MoveBGItem" + indexs, beats.Offsets[indexs] - 9, 0)
            .setContentSize(100, 0);
}
