using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>
/// Birds sit in bubbles on the staff, a group at a time. Who sings a bird's note sets it free, one after
/// another from left to right; a touch lets a bird sing it first.
/// </summary>
public sealed partial class TouchBird : BirdTask, IPointerDown
{
    /// <summary>Canvas units; the group stands a little aside, for the clef.</summary>
    const float Aside = 60, LedgerWidth = 164, BesideKey = 100;
    const float FlightTime = 1;
    const int FiveBirds = 5, TimedOutMistakes = 3;
    static readonly Vector3 birdFlyPos = new(760, 480, 0);

    [TemplateField] SceneObject bird, addStringContentNode;
    /// <summary>By the note's name.</summary>
    [TemplateField] Sprite[] silent = [], singing = [], glad = [];
    [TemplateField] Text question, resuceText;
    [TemplateField] Companion companion;
    [TemplateField] AudioClip birdSound;

    readonly List<SceneObject> group = [];
    /// <summary>From the first note on. A rest takes a place in its group.</summary>
    BeatRender[] beats = [];
    MeasureRender shown;
    /// <summary>The group's first beat, and the place whose turn it is.</summary>
    int first, current;
    int birdNums, selectTime, resuceNum, birdIndex;
    float temporaryTime;
    bool isShowMatch, isReporting, hasPrompted;
    NoteTrack noteTrack;

    BirdGameLayer layer => (BirdGameLayer)game;
    bool IsTwoBird => game.gameType == "twoBirdGame";
    public override bool IsClockRunning => isPlaying && !isReporting;
    /// <summary>The flight of a bird costs the child no time.</summary>
    public override bool IsGameTimeRunning => IsClockRunning && !isShowMatch;
    float HalfGroup => (birdNums - 1) * birdNums switch { <= 2 => 520, 3 => 420, 4 => 260, _ => 180 } / 2f;
    /// <summary>The first bird makes room for a long key; the last keeps its place.</summary>
    float birdPosX => MathF.Max(Aside - HalfGroup, staff.KeyEnd(shown) + BesideKey);
    float spaceX => (Aside + HalfGroup - birdPosX) / Math.Max(1, birdNums - 1);

    // Groups

    protected override void Reset()
    {
        ResetVoiceGame();
        birdNums = IsTwoBird && material.Int("birdNum", 2) is int asked ? Math.Clamp(asked, 1, FiveBirds) : FiveBirds;
        TrackRender track = curTrackRender;
        beats = [.. track.beatRenderArr.SkipWhile(beat => beat.isEmpty == 1).Where(beat => !Stroke.IsTied(track, beat.beatRenderIndex))];
        layoutCurrentTwoBirdBeatNode();
    }

    void ResetVoiceGame()
    {
        DropWaits();
        (first, resuceNum, birdIndex, temporaryTime) = (0, 0, 0, 0);
        ShowCount();
    }

    void ShowCount() => resuceText.Value = $"{resuceNum}/{allBeatNum}";

    void layoutCurrentTwoBirdBeatNode()
    {
        foreach (SceneObject old in group) DestroyNow(old);
        group.Clear();
        BGSpriteSet.Clear(addStringContentNode);
        while (first < beats.Length && beats.Skip(first).Take(birdNums).All(beat => beat.isEmpty == 1)) first += birdNums;
        staff.Show(shown = first < beats.Length ? MeasureOf(beats[first]) : curTrackRender.measureRenderArr[0]);
        for (int i = 0; i < birdNums && first + i < beats.Length; i++) group.Add(createTwoBirdGameBeat(beats[first + i], i));
        (current, selectTime, lastWrong, isShowMatch, isReporting, isSinging, hasPrompted) = (0, 0, 0, false, false, false, false);
        voiceLine.Active = false;
        FindCurrent();
    }

    SceneObject createTwoBirdGameBeat(in BeatRender beat, int i)
    {
        int position = beat.isEmpty == 1 ? 0 : PositionOf(i);
        BGTwoBirdBeatNode drawer = new()
        {
            spriteNode = bird,
            parent = Transform,
            spaceHeight = staff.spaceHeight,
            posX = birdPosX,
            birdSpace = spaceX,
            beatRender = beat,
            measureRender = shown,
            i = i,
            positionIndex = position,
            noteName = beat.isEmpty == 1 ? 0 : NameOf(beat),
        };
        drawer.initBeatNode();
        drawer.drawBeatNode();
        if (beat.isEmpty != 1) drawer.gameObject.getChildByName("imageNode").Get<Image>().Sprite = silent[drawer.noteName - 1];

        BGAddStringNode lines = new()
        {
            spaceHeight = staff.spaceHeight,
            posX = birdPosX,
            birdSpace = spaceX,
            lineWidth = LedgerWidth,
            i = i,
        };
        lines.minPositionIndex = lines.maxPositionIndex = position;
        lines.initBeatNode();
        addStringContentNode.addChild(lines.gameObject);
        return drawer.gameObject;
    }

    int PositionOf(int index) => BirdNotation.PositionOf(beats[first + index], MeasureOf(beats[first + index]), shown);
    Image PictureOf(int index) => group[index].getChildByName("imageNode").Get<Image>();
    void Show(int index, Sprite[] mood) => PictureOf(index).Sprite = mood[NameOf(beats[first + index]) - 1];

    /// <summary>Passes over rests. The bubble whose turn it is swells.</summary>
    void FindCurrent()
    {
        while (current < group.Count && beats[first + current].isEmpty == 1) current++;
        if (current == group.Count) return;
        Tween.Scale(group[current].Transform.Find("Bubble"), 1.15f, 0.3f).SetEase(Ease.OutBack);
        BeatRender beat = beats[first + current];
        string sign = BirdNotation.WordFor(beat.pitchArr[0], PositionOf(current), shown);
        question.Value = $"唱出“{sign}{BgtExtend.pitchNameArr[NameOf(beat)]}”，救出小鸟！";
    }

    // Playing

    public override void Play()
    {
        base.Play();
        startTune();
        if (!isShowMatch && !isReporting) UpdateData();
    }

    public override void Pause()
    {
        base.Pause();
        stopTune();
        if (isSinging) AudioManager.Instance.StopMp3();
    }

    /// <summary>Nothing is judged while the bird itself sings.</summary>
    public void OnPointerDown(PointerEvent e)
    {
        int index = group.FindIndex(one => e.Under.Transform.IsChildOf(one.Transform));
        if (!IsClockRunning || isShowMatch || index < current) return;
        string url = material.At("musicList").At(beats[first + index].beatRenderIndex - beats[0].beatRenderIndex).AsText();
        if (url == "") return;
        AudioManager.Instance.StopMp3();
        isSinging = true;
        Show(index, singing);
        SceneObject singer = group[index];
        PlayFile(url, () =>
        {
            isSinging = false;
            if (singer != null && index >= current && !isShowMatch) Show(index, silent);
        });
    }

    /// <summary>Once for each group.</summary>
    public void PlayFirstNote()
    {
        if (hasPrompted || group.Count == 0) return;
        hasPrompted = true;
        game.log("播放midi");
        BeatRender note = beats.Skip(first).First(beat => beat.isEmpty != 1);
        noteTrack.Open(this, 0, 0);
        MidiToolbox.midiToolbox_playNode(note.pitchArr, note.dynamicArr, noteTrack.Index, 0);
    }

    protected override void OnDestroyed() => SharedEngine.Notes.Release(this);

    // Freedom

    /// <summary>The bird whose turn it is flies away.</summary>
    public void VoiceController()
    {
        if (isShowMatch || current == group.Count) return;
        (isShowMatch, lastWrong) = (true, 0);
        game.liveGameData.userOptions[birdIndex++] = (game.curTime - temporaryTime).ToString(CultureInfo.InvariantCulture);
        temporaryTime = game.curTime;
        score = ++correctNum;
        // Through the common player, so that the ear knows it is the game that it hears.
        AudioManager.Instance.Play(birdSound);
        companion.Cheer();
        Fly(current);
        After(FlightTime, Land);
    }

    void Fly(int index)
    {
        resuceNum++;
        ShowCount();
        SceneObject free = group[index];
        Show(index, glad);
        Transform bubble = free.Transform.Find("Bubble"), body = PictureOf(index).Transform;
        foreach (SceneObject piece in free.getChildren()) piece.Active = piece.Transform == bubble || piece.Transform == body;
        foreach (SceneObject icon in body.Object.getChildren()) icon.Active = true;
        Tween.Scale(bubble, 1.5f, 0.2f);
        Tween.Fade(bubble.Object.Get<Image>(), 0, 0.2f);
        free.Transform.SetLast();
        Vector3 from = free.Transform.LocalPosition;
        Tween.Path(free.Transform, [from, from + new Vector3(90, -40, 0), birdFlyPos], FlightTime).SetEase(Ease.InQuad)
            .OnEnd(() => free.Active = false);
    }

    void Land()
    {
        current++;
        isShowMatch = false;
        FindCurrent();
        if (isPlaying) UpdateData();
    }

    // The group's end

    void UpdateData()
    {
        if (current < group.Count) return;
        isReporting = true;
        if (resuceNum == allBeatNum) layer.EndLastGroup(selectTime);
        else layer.EndGroup(selectTime, () => NextGroup(IsTwoBird && !BirdGame.IsInstitution));
    }

    /// <summary>The time is over, and the rest of the group flies off by itself. False when no group follows.</summary>
    public bool GiveUpGroup()
    {
        for (int i = current; i < group.Count; i++)
            if (group[i].Active) Fly(i);
        (current, isReporting) = (group.Count, true);
        if (resuceNum == allBeatNum) return false;
        layer.EndGroup(TimedOutMistakes, () => NextGroup(true), true);
        return true;
    }

    void NextGroup(bool restartsClock)
    {
        if (restartsClock)
        {
            game.RestartClock();
            temporaryTime = 0;
        }
        first += birdNums;
        layoutCurrentTwoBirdBeatNode();
        LittleGameBase.SetIsHidePauseButton(false);
        game.SetBackObj(false);
    }
}
