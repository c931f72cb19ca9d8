/*
 * Runs a round in which groups of crabs, one for each stroke of a score, march towards guards who
 * shoot once a group is answered. Take leads through InItData to InItBGTData, which turns the
 * score into groups; BuildLines and InItGameData then lay out the strings and put the round back
 * to Prepare. While the shared Status is Playing, OnFrame moves the crabs, lets new groups in,
 * judges the round and pairs volleys with groups. The indices curBeatIndex, selectIndex and
 * destroyMasterIndex all point into groups, and the two queues must stay in step with them.
 */
using com.quorble.BGT.structs;
using static CSGames.BounceOffMasterGameStatus;

namespace CSGames;

/// <summary>The crabs that one stroke answers, one on each string that is struck.</summary>
/// <param name="Pitch">Of the first note, without a capo: the crabs show frets.</param>
/// <param name="Place">How far it marches behind the first group.</param>
public sealed record CrabGroup(NoteRender[] Notes, int Pitch, bool IsArpeggio, float Place)
{
    public bool IsChord => Notes.Length > 1;
}

/// <summary>
/// Crabs march along the strings, a group for each stroke; the guards shoot when the child plays what the first group shows.
/// </summary>
public sealed partial class BounceField : Component
{
    const string Templates = "GRhythm_BounceOffMasterGame/Prefabs/Prefabs/";
    /// <summary>
    /// lineHeight is in canvas units, but collisionDis is compared with world positions in Collide,
    /// so the two don't scale together.
    /// </summary>
    const float lineHeight = 76, collisionDis = 0.2f;
    static readonly Color Selected = new(241 / 255f, 171 / 255f, 98 / 255f, 1);

    [NotCopied] public Action<BounceOffMasterGameOver> Ended;
    /// <summary>The buttons of the field's own result panel.</summary>
    [NotCopied] public Action Replaying, Continuing;
    /// <summary>
    /// Only Take sets replayNum to 0; a replay or a change of instrument keeps the count.
    /// </summary>
    [NotCopied] public int replayNum, inLiveMode;

    [TemplateField] UiRect lineContentObj, guardContentObj, masterContentObj, bulletContentObj, deadMasterContentObj, seaWaveObj;
    [TemplateField] SceneObject resultPanelObj;
    [TemplateField] Text timeTxt;
    [TemplateField] AudioClip fireSound, hurtSound, resultSound;

    [NotCopied] readonly Queue<SceneObject> mastersQueue = [], bulletsQueue = [];
    [NotCopied] CrabGroup[] groups = [];
    [NotCopied] GameMaterial material;
    InstrumentType curInstrument = InstrumentType.none;
    Vector2 guardSize;
    /// <summary>
    /// masterSpeed is in canvas units a second, so a group's Place divided by it gives the second
    /// in which the group enters.
    /// </summary>
    float totalTime, masterSpeed, gameTime;
    /// <summary>Of the groups: the next to come, the one to be answered, and the next to be hit.</summary>
    int curBeatIndex, selectIndex, destroyMasterIndex, shownSeconds;

    public static BounceOffMasterGameStatus Status
    {
        get => BounceOffMasterContoller.Instance.gameSatus;
        set => BounceOffMasterContoller.Instance.gameSatus = value;
    }

    public BounceOffMasterGameData gameOverData { get; private set; }

    int lineNum => GetStringNum();
    float LineStep => lineContentObj.Size.y / lineNum;

    /// <summary>
    /// Before InItData has chosen an instrument this is -1, with which BuildLines makes no lines.
    /// </summary>
    public int GetStringNum() => curInstrument switch { InstrumentType.guitar => 6, InstrumentType.ukulele => 4, _ => -1 };

    static SceneObject Template(string name) => LittleGameAssetsTools.Load<SceneObject>(Templates + name);

    static SceneObject Place(string template, Transform parent, string name, float x, float y)
    {
        SceneObject copy = Copy(Template(template), parent);
        (copy.Name, copy.Rect.AnchoredPosition) = (name, new Vector2(x, y));
        return copy;
    }

    /// <summary>
    /// The destruction has to be immediate: the loop ends only when ChildCount falls, which a
    /// deferred one would not bring about within the loop.
    /// </summary>
    static void Empty(Transform parent)
    {
        while (parent.ChildCount > 0) DestroyNow(parent.Child(0).Object);
    }

    protected override void OnFirstFrame()
    {
        Tween.MoveAnchoredX(seaWaveObj, seaWaveObj.AnchoredPosition.x + 80, 5).SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack);
        // Material taken before the first frame has built its lines already; BuildLines empties
        // both parents first, so this measures and builds them anew without doubling them.
        if (material != null) BuildLines();
    }

    // The material

    public void setData(string text) => Take(GameMaterial.Read(text));

    public void Take(GameMaterial given)
    {
        material = given;
        InItData();
        replayNum = 0;
    }

    /// <summary>The material's own instrument has the last word.</summary>
    public void ChangeInstrument(InstrumentType instrument)
    {
        curInstrument = instrument;
        InItData();
    }

    /// <summary>
    /// The order matters: the instrument gives BuildLines its number of strings, and the groups
    /// must exist before InItGameData sets the indices into them to 0. A score that InItBGTData
    /// refuses throws before the old lines are touched.
    /// </summary>
    public void InItData()
    {
        isInCourse = material.IsGrouped;
        JsonNode entry = material.Entry;
        curInstrument = entry.Text("instrucment") == "ukulele" ? InstrumentType.ukulele : InstrumentType.guitar;
        InItBGTData(LessonUtil.URLtoLessonPath(entry.Text("bgt"), false));
        BuildLines();
        OpenEar();
        InItGameData();
    }

    void InItBGTData(string path)
    {
        VandrelScoreData score = VDMiDiManager.Instance.GetMusicScoreRenderData(path, 0, 60, 30, 1334, 750, 0);
        TrackRender track = score.trackRenderArr[0];
        Stroke[] strokes = Stroke.Of(track);
        if (strokes.Length == 0) throw new InvalidDataException("The score has no notes.");
        if (track.tuneArr is not [> 0, ..]) throw new InvalidDataException("The score is not written for strings.");
        (tuneArr, totalTime) = (track.tuneArr, score.totalTime);
        float leadIn = strokes[0].Time;
        // The drawn offset of the first stroke over its time: 300 units at 2 s give 150 units a
        // second. A first stroke at 0 would divide by zero, so the average over the whole track
        // stands in.
        masterSpeed = leadIn > 0 ? track.beatRenderArr[strokes[0].Beat].beatOffsetWidth / leadIn : track.totalWidth / totalTime;
        groups = new CrabGroup[strokes.Length];
        // Places count from the first stroke, so group 0 has place 0; at 150 units a second,
        // strokes at 2 s and 3.5 s get 0 and 225. GroupOf reads the earlier groups, so they must
        // be filled in order.
        for (int i = 0; i < strokes.Length; i++)
            groups[i] = GroupOf(track.beatRenderArr[strokes[i].Beat], (strokes[i].Time - leadIn) * masterSpeed, i);
        ShowBeatData();
    }

    /// <param name="place">Where it marches in time; behind another crab on its string it waits until there is room.</param>
    CrabGroup GroupOf(in BeatRender beat, float place, int index)
    {
        // A tied note is not struck again and gets no crab; if all are tied they are kept, since a
        // group needs a first note for its Pitch.
        NoteRender[] struck = [.. beat.noteRenderArr.Where(note => note.isTied != 1)];
        NoteRender[] notes = struck.Length > 0 ? struck : beat.noteRenderArr;
        // Places never decrease, even after a group was pushed back; the search below,
        // CreateMasters and Judge rely on that.
        if (index > 0) place = MathF.Max(place, groups[index - 1].Place);
        // With crabs 100 wide, a group due at 180 that shares a string with one at 150 moves to
        // 250. That also ends the loop, as no earlier group lies beyond 150.
        float room = Template("BounceOffMaster").Rect.SizeDelta.x;
        for (int before = index - 1; before >= 0 && groups[before].Place > place - room; before--)
            if (groups[before].Notes.Any(crab => notes.Any(note => note.index == crab.index))) place = groups[before].Place + room;
        bool isArpeggio = beat.upArpeggio != 0 || beat.downArpeggio != 0
            || beat.upStroke is >= 1 and <= 16 || beat.downStroke is >= 1 and <= 16;
        // The string's index selects its open pitch in tuneArr: an open 60 with fret 3 gives 63.
        return new CrabGroup(notes, tuneArr[notes[0].index] + notes[0].fret, isArpeggio, place);
    }

    /// <summary>Tells the log what is to be played.</summary>
    public void ShowBeatData()
    {
        foreach (CrabGroup group in groups)
        {
            CLog.i(nameof(BounceField), "---------------:" + group.Notes.Length);
            foreach (NoteRender note in group.Notes) CLog.i(nameof(BounceField), $"{note.index}||{note.fret}");
        }
    }

    void BuildLines()
    {
        Empty(lineContentObj);
        Empty(guardContentObj);
        guardSize = Template("GuardObj").Rect.SizeDelta;
        for (int i = 0; i < lineNum; i++)
        {
            // i climbs from the bottom while names count from the top, as note.index does: on a
            // guitar i = 0 lies at height 0, is named Line_5 and its guard shows 6.
            int fromTop = lineNum - 1 - i;
            SceneObject line = Place("BounceOffMasterLine", lineContentObj, "Line_" + fromTop, guardSize.x + 20, LineStep * i);
            line.Rect.SizeDelta = new Vector2(lineContentObj.Size.x - guardSize.x - 20, lineHeight);
            SceneObject guard = Place("GuardObj", guardContentObj, "Guard_" + fromTop, 20, LineStep * i);
            guard.getChildByName("BounceOffGuard/Text").setText(UploadChain.Text(lineNum - i));
        }
    }

    /// <summary>
    /// Starts the round afresh with the same groups, and is the way out of End, which SetPlaying
    /// doesn't leave. Pending waits are dropped first, so that a clearing from the last round can't
    /// reach into this one.
    /// </summary>
    public void InItGameData()
    {
        Status = Prepare;
        DropWaits();
        (selectIndex, destroyMasterIndex, curBeatIndex, gameTime, shownSeconds) = (0, 0, 0, 0, -1);
        mastersQueue.Clear();
        bulletsQueue.Clear();
        Empty(masterContentObj);
        Empty(bulletContentObj);
        Empty(deadMasterContentObj);
        resultPanelObj.Active = false;
        // shownSeconds is -1 here, which no game time yields, so the clock is written even for
        // second 0.
        ShowTime();
        setTuneIndex = -1;
        ringing.End();
        SetTuneOrChordEnable();
    }

    // Playing

    /// <summary>A game that has ended would end, and report, once more.</summary>
    public static void SetPlaying(bool plays)
    {
        if (Status != End) Status = plays ? Playing : Pause;
    }

    protected override void OnFrame()
    {
        if (Status != Playing || groups.Length == 0) return;
        gameTime += Time.Delta;
        // Only the container moves; the groups keep fixed positions inside it, so their distances
        // can't drift.
        masterContentObj.AnchoredPosition = new Vector2(-masterSpeed * gameTime, 0);
        // One group at most enters in a frame. A late one still stands correctly, because its
        // position comes from Place and not from the moment of its creation.
        if (curBeatIndex < groups.Length && groups[curBeatIndex].Place < masterSpeed * gameTime) CreateMasters();
        if (selectIndex < curBeatIndex) Select();
        // Judged before Answer, so that a group which has reached the guards can't be answered in
        // the same frame.
        if (Judge() is { } over)
        {
            OnEndGame(over);
            return;
        }
        if (selectIndex < curBeatIndex) Answer();
        // Bullets fly right at three times the speed at which crabs come left: at 150 units a
        // second the gap closes by 600.
        foreach (SceneObject bullets in bulletsQueue) bullets.Rect.AnchoredPosition += new Vector2(Time.Delta * masterSpeed * 3, 0);
        Collide();
        ShowMicrophone();
        ShowTime();
    }

    void ShowTime()
    {
        if (shownSeconds == (int)gameTime) return;
        shownSeconds = (int)gameTime;
        timeTxt.Value = ClockText.Of(shownSeconds);
    }

    /// <summary>
    /// String 0 is the highest: with four strings 100 apart, index 0 lies at 300 and index 3 at 0.
    /// </summary>
    float HeightOf(in NoteRender note) => LineStep * (lineNum - 1 - note.index);
    static string FretOf(in NoteRender note) => UploadChain.Text(note.fret);

    void CreateMasters()
    {
        CrabGroup crabs = groups[curBeatIndex];
        // The group stands at the right edge just when the container has moved left by Place. Its
        // name takes the index before the increase, and Paint finds it by that name.
        SceneObject group = Place("BounceOffMasterPar", masterContentObj, "masters_" + curBeatIndex++,
            lineContentObj.Size.x + crabs.Place, 0);
        float[] heights = [.. crabs.Notes.Select(note => HeightOf(note))];
        if (crabs.IsChord)
        {
            SceneObject band = group.getChildByName(crabs.IsArpeggio ? "Line_Arpeggio" : "Line_Stroke");
            band.Active = true;
            // The band runs from the middle of the lowest crab to that of the highest: heights 100
            // and 300 put it at 138 with a length of 200.
            band.Rect.AnchoredPosition = new Vector2(0, heights.Min() + lineHeight / 2);
            band.setContentSizeY(heights.Max() - heights.Min());
        }
        for (int k = 0; k < heights.Length; k++)
        {
            SceneObject master = Place("BounceOffMaster", group.Transform.Find("MasterGroup"), "master_" + k, 0, heights[k]);
            master.getChildByName("Body/FretNum").setText(FretOf(crabs.Notes[k]));
        }
        mastersQueue.Enqueue(group);
    }

    void Paint(int beat, Color color)
    {
        // A group that was hit has been destroyed, and there is nothing left to paint.
        if (masterContentObj.Find($"masters_{beat}/MasterGroup") is not { } group) return;
        foreach (SceneObject master in group.Object.getChildren())
            foreach (string part in (string[])["Claw", "Foot", "Body"]) master.getChildByName(part).setColor(color);
    }

    void OnSpawnBullets()
    {
        Get<AudioSource>().PlayOnce(fireSound);
        SceneObject group = Place("BounceOffBulletPar", bulletContentObj, "bullets_" + selectIndex, guardSize.x + 10, 0);
        // Bullets are made in the order of Notes, by which Collide gives each dead crab its fret.
        // selectIndex must still point to the answered group here.
        foreach ((int k, NoteRender note) in groups[selectIndex].Notes.Index())
            Place("BounceOffBullet", group.Transform, "bullet_" + k, 0, guardSize.y / 2 + HeightOf(note) + 10);
        bulletsQueue.Enqueue(group);
    }

    void Collide()
    {
        // Both queues are first in, first out, so the foremost volley belongs to the foremost
        // group, and comparing these two is enough.
        if (!mastersQueue.TryPeek(out SceneObject masters) || !bulletsQueue.TryPeek(out SceneObject bullets)) return;
        // Without a sign, so that a quick bullet cannot jump over its target.
        if (masters.Transform.Position.x - bullets.Transform.Position.x >= collisionDis) return;
        Get<AudioSource>().PlayOnce(hurtSound);
        CrabGroup hit = groups[destroyMasterIndex++];
        for (int k = 0; k < bullets.Transform.ChildCount; k++)
        {
            SceneObject dead = Place("BounceOffDeadMaster", deadMasterContentObj, "deadMaster_" + k, 0, 0);
            // The bullets have another parent, so their place goes through world space; it must be
            // read before RecycleBullet destroys them.
            dead.Transform.LocalPosition = ConvertTransformInSameParent(deadMasterContentObj, bullets.Transform.Child(k), Vector3.zero);
            dead.getChildByName("Crab/Body/FretNum").setText(FretOf(hit.Notes[k]));
        }
        RecycleMasterObj(mastersQueue.Dequeue());
        RecycleBullet(bulletsQueue.Dequeue());
        After(0.5f, () => Empty(deadMasterContentObj));
    }

    public static void RecycleMasterObj(SceneObject masters) => DestroyNow(masters);
    public static void RecycleBullet(SceneObject bullets) => DestroyNow(bullets);

    /// <summary>A point of one object as another one sees it.</summary>
    public static Vector3 ConvertTransformInSameParent(Transform parent, Transform item, Vector3 point) =>
        parent.ToLocalPoint(item.ToWorldPoint(point));

    // The end

    BounceOffMasterGameOver? Judge()
    {
        // Null lets the round go on. An empty field is not yet a win: every group must have come
        // and the score's time must have run out.
        if (mastersQueue.Count == 0) return gameTime > totalTime && curBeatIndex == groups.Length ? BounceOffMasterGameOver.Passed : null;
        float marched = masterSpeed * gameTime - groups[destroyMasterIndex].Place;
        return marched > lineContentObj.Size.x - guardSize.x ? BounceOffMasterGameOver.Failed : null;
    }

    void OnEndGame(BounceOffMasterGameOver over)
    {
        // End is set before the callback, which may restart the round; set afterwards, it would
        // overwrite the new state. The data must be ready too, since the listeners read it.
        Status = End;
        // The share lies between 0 and 1: six of eight groups answered give 0.75. OnFrame has
        // already turned away an empty groups.
        gameOverData = new((float)selectIndex / groups.Length, gameTime, replayNum, over == BounceOffMasterGameOver.Failed ? 2 : 0);
        Ended?.Invoke(over);
    }

    public void ShowResultPanel(BounceOffMasterGameOver over)
    {
        bool hasPassed = over == BounceOffMasterGameOver.Passed;
        foreach (string part in (string[])["Content/Top/PassTitle", "Content/Middle/PassedImg", "BlowFlower"])
            resultPanelObj.getChildByName(part).Active = hasPassed;
        foreach (string part in (string[])["Content/Top/OverTitle", "Content/Middle/FailedImg"])
            resultPanelObj.getChildByName(part).Active = !hasPassed;
        // Continue is missing only after a win in live mode 1.
        resultPanelObj.getChildByName("Content/Bottom/ContinueBtn").Active = !hasPassed || inLiveMode != 1;
        resultPanelObj.Active = true;
        Get<AudioSource>().PlayOnce(resultSound);
    }

    public void OnReplayGame()
    {
        // Called before the count rises and the round is reset, so that the listener still reports
        // the round just finished.
        Replaying?.Invoke();
        replayNum++;
        InItGameData();
        Status = Playing;
    }

    public void OnContinueGame()
    {
        Continuing?.Invoke();
        // Leaves the field in Prepare; unlike a replay, it marches only after SetPlaying(true).
        InItGameData();
    }
}
