using System.Globalization;
using MultiScore;

namespace CSGames;

/// <summary>Composing: the child pulls a pillar up from each note of the rhythm, and its height is the pitch.</summary>
public sealed partial class CreativeMSPanel : Component
{
    const string Tag = nameof(CreativeMSPanel);
    const float HighestPillar = 500;
    const int Rows = 7;

    [TemplateField] CreativeMSGame _creativeMSGame;
    [TemplateField] TopController _topController;
    [TemplateField] SceneObject rainbowBg, leftPanelObj, hint;
    [TemplateField] MultiScoreLayer msLayer;

    CreativeMSPlayer _creativeMSPlayer;
    Composition work;
    string guideAudioUrl, mp3FilePath;
    int game_mode, onDragBeatIndex = -1;
    float onDragPositionY, onDragSizeY;

    [NotCopied] public bool initialized { get; private set; }
    /// <summary>A note was placed since the material came, so a copy that arrives from the service is older.</summary>
    [NotCopied] public bool IsEdited { get; private set; }
    public string creativeMSString => work.Score;

    float SPACE_HEIGHT => rainbowBg.Rect.LocalRect.height / Rows;

    public void setCreativeMSPlayer(CreativeMSPlayer player) => _creativeMSPlayer = player;

    public void initData(JsonNode material)
    {
        if (initialized) Pause();
        var composition = new Composition(material);
        JsonNode saved = JsonReading.Parse(_creativeMSGame.getCreativeData("{}"));
        string tune = saved.Text("ms"), rhythm = material.Text("msString");
        // Only a whole tune, or one that came without its notes, is given a soundtrack. An unfinished one is gone on with while the material
        // has its rhythm. Guests begin anew, since nobody can tell them apart.
        bool mayBeUnfinished = CreativeMSGame.ModeOf(material) <= 1 && UserHelper.Instance.isLogin && RhythmOf(tune) == RhythmOf(rhythm);
        bool isRestored = tune != "" && composition.Take(tune, saved.At("dict"))
            && (mayBeUnfinished || saved.At("dict") is not JsonObject notes || notes.Count >= composition.needCreativeCount);
        if (!isRestored && !composition.Take(rhythm, null))
            throw new InvalidDataException("The rhythm to compose on cannot be read.");

        (work, game_mode, IsEdited) = (composition, CreativeMSGame.ModeOf(material), false);
        mp3FilePath = CreativeFiles.Find(material.Text("background_mp3"));
        guideAudioUrl = CreativeFiles.Spoken(material.Text("guide_audio"));
        AddBackground();
        if (!initialized) return;
        LayOut();
        if (game_mode <= 1) Reset();
    }

    /// <summary>The score without its pitches. Rests stay.</summary>
    static string RhythmOf(string score)
    {
        List<string> items = MsText.Items(score);
        return MsText.WithItems(score, beat => items[beat] == MsText.NoPitch ? null : "");
    }

    public void setJSONData(JsonNode material) => initData(material);

    public void AddBackground()
    {
        _creativeMSPlayer.clearAudioTrack();
        if (mp3FilePath != "") _creativeMSPlayer.addAudioTrackName(mp3FilePath);
    }

    public void setNewData(JsonNode creation)
    {
        bool isKnown = JsonNode.DeepEquals(creation, JsonReading.Parse(work.ToJson()));
        if (isKnown || !work.Take(creation.Text("ms"), creation.At("dict")) || !initialized) return;
        Pause();
        ShowWork();
    }

    void _resetUserCreativeCountText()
    {
        _topController.SetProgressText($"{work.userCreativeCount}/{work.needCreativeCount}");
        hint.Active = work.userCreativeCount == 0;
        if (!work.IsComplete) return;
        _topController.SetDoneBtnStatus(true);
        _topController.UpdateDoneStatus(true);
    }

    void onDoneBtnClick()
    {
        if (!work.IsComplete)
        {
            PanelManager.ShowToast(1, "创作还未完成！", Object.getParent());
            return;
        }
        Pause();
        if (game_mode == 1) _creativeMSGame.ShowResult(work.Score);
        else _topController.showSoundTrackPanel(work.Score);
        _saveCreativeData();
    }

    void onChangeBtnClick(bool isShown)
    {
        if (isShown) return;
        Pause();
        _saveCreativeData();
    }

    void _saveCreativeData()
    {
        string json = work.ToJson();
        _creativeMSGame.saveCreativeData(json);
        _creativeMSGame.postCreationDataToServer(json);
    }

    /// <summary>On this device only: at the service it could take the place of a finished tune.</summary>
    public void KeepUnfinished()
    {
        if (IsEdited) _creativeMSGame.saveCreativeData(work.ToJson());
    }

    Vector2 InStrip(Vector2 screen) =>
        UiSpace.ScreenToLocal(contentNode.Rect, screen, DragListener.pointEventData.PressCamera, out Vector2 place) ? place : default;

    void onBeginDrag(SceneObject row)
    {
        onDragBeatIndex = -1;
        Vector2 press = InStrip(DragListener.pointEventData.PressPosition);
        int beat = BeatAt(press.x - CURSOR_OFFSET_WIDTH);
        if (isRun || !work.Sounds(beat) || work.fixNoteIndex(beat, 0) < 0 || PillarOf(beat) is not { } pillar) return;

        mainScrollRect.StopMovement();
        (onDragBeatIndex, onDragPositionY, onDragSizeY) = (beat, press.y, pillar.Height);
        ShowKeys(beat);
        pillar.Lift();
    }

    void onDrag(SceneObject row)
    {
        if (PillarOf(onDragBeatIndex) is not { } pillar) return;
        pillar.Height = Math.Clamp(InStrip(DragListener.pointEventData.Position).y - onDragPositionY + onDragSizeY, 0, HighestPillar);
    }

    void onEndDrag(SceneObject row)
    {
        ShowKeys(-1);
        if (PillarOf(onDragBeatIndex) is not { } pillar) return;
        // The pillar of note k is k + 1 rows high; half-way goes to the higher one.
        int nearest = Math.Max(0, (int)MathF.Floor(pillar.Height / SPACE_HEIGHT - 0.5f));
        foreach (int beat in work.Place(onDragBeatIndex, nearest)) ShowPillar(beat, isEased: true);
        IsEdited = true;
        _setMSScoreData();
        playBeatNote(onDragBeatIndex, isSolfege: true);
        _resetUserCreativeCountText();
        onDragBeatIndex = -1;
    }

    void ShowPillar(int beat, bool isEased)
    {
        int note = work.NoteOf(beat);
        if (note >= 0 && PillarOf(beat) is { } pillar) pillar.Stand(SPACE_HEIGHT * (note + 1), work.Notes[note].name, isEased);
    }

    /// <summary>The keys that this beat may use are on; for -1 all that are not locked.</summary>
    void ShowKeys(int beat)
    {
        foreach (SceneObject key in leftPanelObj.getChildren())
        {
            int note = int.Parse(key.Name, CultureInfo.InvariantCulture);
            key.Active = note < work.Notes.Length;
            if (!key.Active) continue;
            key.getChildByName("on").Active = work.Allows(beat, note);
            key.getChildByName("off").Active = !work.Allows(beat, note);
            key.getChildByName("black").Active = work.Notes[note].hasBlackKey;
            key.GetInChildren<Text>(true).Value = work.Notes[note].name;
        }
    }

    public void playBeatNote(int beat, bool isSolfege)
    {
        if (work.NoteOf(beat) is >= 0 and int note) _creativeMSPlayer.PlayBeatMidi(work.Beats[beat], work.Notes[note].pitch, isSolfege);
    }

    void _setMSScoreData()
    {
        if (!msLayer.Object.Active) return;
        msLayer.initScoreStr(work.ChosenScore, false);
        var look = new MultiScoreLayer.MSLayerParams
        {
            topMargin = 200,
            baseNoteWidth = 100,
            spaceHeight = 20,
            cursorOffset = 300,
            resetToFirst = false,
        };
        msLayer.initUI(ShowMode.Horizontal, ScoreType.MusicalNotation, -1, false, true, look);
        msLayer.SetProgress(curPlayTime / work.TotalTime);
    }
}
