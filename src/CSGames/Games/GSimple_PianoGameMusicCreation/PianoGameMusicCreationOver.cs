using System.Collections;
using System.Globalization;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>The finished melody as written music: two staves that the child can hear with an accompaniment.</summary>
public sealed class PianoGameMusicCreationOver : Component
{
    const int StaffLines = 5, MeasuresOfFirstStaff = 2, FirstTurned = 71, WholeNote = 0, DottedHalf = 5, PairValue = 8;
    const float PanelTop = 146, Top = 150, TitleRoom = 66, SlotSpace = 60, OffsetWidth = 210, DoubleBarGap = 10, BarWidth = 5;
    /// <summary>Where a picture is held: a stemmed note a little above its head, a whole note at its top.</summary>
    const float StemmedPivot = 0.34f, HeadHeight = 0.171f, WholeScale = 0.45f, WholeLedgerScale = 1.3f;

    /// <summary>From the middle of a note to its dot.</summary>
    const float DotAside = 19;

    static readonly int[] digits = [2, 3, 4, 6, 8];

    [TemplateField] PianoGameMusicCreation pianoGame;
    [TemplateField] SceneObject gameOverPanel, musicScorePanel;
    [TemplateField] Text musicName;
    [TemplateField] Button onceAgainButton, nextButton, playButon, shareButton;
    [TemplateField] Image playSign;
    /// <summary>While it plays, and while it is silent.</summary>
    [TemplateField] Sprite[] playSprite;
    [TemplateField] Sprite clef, halfNote, dot;
    /// <summary>Of the time signature, in the order of <see cref="digits"/>.</summary>
    [TemplateField] Sprite[] digitSprites;

    readonly List<SceneObject> beatNodeList = [];
    /// <summary>The notes that the child has found, without rests and empty places.</summary>
    readonly List<SceneObject> notes = [];
    SceneObject lineNode, lineNode1, pitchNode, pitchNode1;
    float[] lineY = [];
    Routine playing;
    float height = 30;
    int cutLineNum;
    bool isShowResultPane, saveOk;
    string savedPicture;

    static float ScreenHeight => UIManager.Instance.screenY;

    protected override void OnCreated()
    {
        pianoGame.OnGameOverCall = GameOver;
        // The panel that follows the result offers the same. A guest gets none.
        onceAgainButton.Clicked.Add(() => { if (!isShowResultPane || !UserHelper.Instance.isLogin) BackOrOnceAgain(); });
        playButon.Clicked.Add(() => { if (playing == null) Play(); else Stop(); });
        shareButton.Clicked.Add(Share);
        nextButton.Clicked.Add(() =>
        {
            if (isShowResultPane) return;
            isShowResultPane = true;
            Stop();
            pianoGame.ShowEndView();
        });
    }

    public void GameOver(string name)
    {
        isShowResultPane = saveOk = false;
        gameOverPanel.Active = true;
        InitMusicScorePanel();
        musicName.Value = UserHelper.Instance.getUserName + "小朋友的创作";
        height = ScreenHeight == 750 ? 20 : ScreenHeight * 0.03f;
        CLog.i(nameof(PianoGameMusicCreationOver), $"屏幕分辨率为：{Platform.ScreenWidth}   {ScreenHeight}    {height}");
        SetNoteList();
        CreateLine(Top, height);
        // On a tall screen the first staff lies higher.
        musicName.Object.setPositionY(Math.Clamp(ScreenHeight / 2 - PanelTop - Top + TitleRoom, 186, 280));
        CreatePitchNode();
        CreateBeatLine();
    }

    public void BackOrOnceAgain() => pianoGame.ResetGame();

    public void Close()
    {
        Stop();
        Clear();
        gameOverPanel.Active = false;
    }

    void Clear()
    {
        foreach (SceneObject part in (SceneObject[])[lineNode, lineNode1, pitchNode, pitchNode1])
            if (part != null) Destroy(part);
        beatNodeList.Clear();
        notes.Clear();
        cutLineNum = 0;
    }

    // Drawing

    void InitMusicScorePanel()
    {
        Clear();
        UIManager.Instance.SetUIOffset(musicScorePanel, -100, -PanelTop, 100, ScreenHeight * 0.225f);
    }

    /// <summary>Gives the tones that were found to the places that show a note.</summary>
    void SetNoteList()
    {
        int found = 0;
        foreach (PitchSprite place in pianoGame.pitchSpriteList)
            if (place.beatNoteSprite != null && place.pitch != PitchSprite.Rest) place.pitch = pianoGame.allPitchList[found++];
    }

    static SceneObject Add(SceneObject parent, string name, Vector2 size, Vector3 place)
    {
        var node = new SceneObject(name, typeof(UiRect));
        node.Transform.SetParent(parent.Transform, false);
        node.Rect.SizeDelta = size;
        node.Transform.LocalPosition = place;
        return node;
    }

    static SceneObject AddPicture(SceneObject parent, string name, Sprite sprite, Vector3 place, float scale)
    {
        SceneObject node = Add(parent, name, Vector2.zero, place);
        var image = node.Add<Image>();
        (image.Sprite, image.Color, image.CatchesPointer) = (sprite, Color.black, false);
        image.SetNativeSize();
        node.setScale(scale);
        return node;
    }

    static SceneObject AddLine(SceneObject parent, float width, float thickness, Vector3 place, float angle = 0)
    {
        SceneObject line = UIManager.Instance.CreatLine(width, thickness, 0, 0, 0, 1, angle);
        line.Get<Image>().CatchesPointer = false;
        line.Transform.SetParent(parent.Transform, false);
        line.Transform.LocalPosition = place;
        return line;
    }

    void CreateLine(float top, float widthOffset)
    {
        Vector2 panel = musicScorePanel.Rect.Size;
        var size = new Vector2(panel.x - 150, 4 * widthOffset);
        lineNode = Add(musicScorePanel, "LineNode1", size, new Vector3(0, panel.y / 2 - top - 2 * widthOffset, 0));
        lineY = [.. Enumerable.Range(0, StaffLines).Select(line => (StaffLines / 2 - line) * widthOffset)];
        foreach (float y in lineY)
        {
            (float height, float thickness) = StripStaff.LineAt(lineNode, y, 2);
            AddLine(lineNode, size.x, thickness, new Vector3(0, height, 0));
        }
        AddPicture(lineNode, "highG2", clef, new Vector3(-size.x / 2 + 50, 0, 0), ScreenHeight / 1000);
        lineNode1 = Copy(lineNode, musicScorePanel.Transform);
        lineNode1.Name = "LineNode2";
        lineNode1.Transform.LocalPosition = new Vector3(0, panel.y / 2 - top - 10 * widthOffset, 0);
        CreateBeatNum();
    }

    void CreateBeatNum()
    {
        void Show(int number, float y)
        {
            int digit = Array.IndexOf(digits, number);
            if (digit >= 0)
                AddPicture(lineNode, "beatNum1", digitSprites[digit],
                    new Vector3(-lineNode.Rect.Size.x / 2 + 150, y, 0), ScreenHeight / 1200);
        }

        Show(pianoGame.beatNum1, lineY[1]);
        Show(pianoGame.beatNum2, lineY[3]);
    }

    /// <summary>Two measures stand on the first staff and all others on the second; of a long piece half.</summary>
    void CreatePitchNode()
    {
        pitchNode = Add(musicScorePanel, "PitchNode", lineNode.Rect.Size, lineNode.Transform.LocalPosition);
        pitchNode1 = Add(musicScorePanel, "PitchNode1", lineNode1.Rect.Size, lineNode1.Transform.LocalPosition);
        List<PitchSprite> places = pianoGame.pitchSpriteList;
        int[] bars = [.. places.Index().Where(place => place.Item.pitch == PitchSprite.BarLine).Select(place => place.Index)];
        int above = Math.Max(MeasuresOfFirstStaff, bars.Length / 2), split = bars.Length > above ? bars[above - 1] + 1 : places.Count;
        for (int i = 0; i < places.Count; i++)
        {
            bool isFirst = i < split;
            int slot = isFirst ? i : i - split, slots = isFirst ? split : places.Count - split;
            CreateAllBeatNode(places[i], slot, slots, isFirst ? pitchNode : pitchNode1);
        }
        SceneObject last = beatNodeList[^1], closing = Copy(last, last.Transform.Parent);
        closing.Transform.LocalPosition = last.Transform.LocalPosition + new Vector3(DoubleBarGap, 0, 0);
    }

    void CreateAllBeatNode(PitchSprite place, int slot, int slots, SceneObject parent)
    {
        float width = parent.Rect.Size.x;
        // A long line moves closer together.
        float space = Math.Min(SlotSpace, (width - OffsetWidth - DoubleBarGap) / Math.Max(1, slots - 1));
        var at = new Vector3(slot * space + OffsetWidth - width / 2, 0, 0);
        SceneObject node = place.pitch switch
        {
            PitchSprite.BarLine => AddLine(parent, parent.Rect.Size.y, BarWidth, at, 90),
            PitchSprite.Rest => AddPicture(parent, "", place.beatNoteSprite, at, 1),
            0 => Add(parent, "", new Vector2(24, 59), at),
            _ => CreateOneNode(parent, place, at),
        };
        node.Name = place.pitch == PitchSprite.BarLine ? "cutLine" : place.pitch.ToString(CultureInfo.InvariantCulture);
        if (place.pitch == PitchSprite.BarLine) cutLineNum++;
        if (place.pitch > 0) notes.Add(node);
        beatNodeList.Add(node);
    }

    SceneObject CreateOneNode(SceneObject parent, PitchSprite place, Vector3 at)
    {
        bool isWhole = place.noteType == WholeNote, isTurned = place.pitch >= FirstTurned;
        // A dot that is turned with its note would stand left of it.
        bool hasOwnDot = isTurned && place.noteType == DottedHalf;
        SceneObject node = AddPicture(parent, "", hasOwnDot ? halfNote : place.beatNoteSprite, at, isWhole ? WholeScale : 1);
        node.Rect.Pivot = new Vector2(0.5f, isWhole ? 1 : StemmedPivot);
        node.Transform.LocalPosition = at with { y = HeightOf(place.pitch) };
        if (isTurned) node.setRotation(180);
        if (hasOwnDot) AddPicture(node, "dot", dot, new Vector3(-DotAside, HeightOf(place.pitch) - (lineY[1] + lineY[2]) / 2, 0), 1);
        if (place.pitch != PianoGameMusicCreation.pitchArr[0]) return node;

        // C4 has a line of its own.
        float head = (isWhole ? 0.5f : HeadHeight) - node.Rect.Pivot.y;
        AddLine(node, node.Rect.Size.x + 8, 3, new Vector3(0, head * node.Rect.Size.y, 0)).setScale(isWhole ? WholeLedgerScale : 1);
        return node;
    }

    float HeightOf(int pitch) => pitch switch
    {
        60 => lineY[4] - height / 2,
        62 => lineY[4],
        64 => lineY[3] - height + 10,
        65 => lineY[3],
        67 => lineY[2] - height + 10,
        69 => lineY[2],
        71 => lineY[1] - height - 10,
        _ => lineY[1] - height / 2 - 5,
    };

    /// <summary>Joins the two notes of each pair.</summary>
    void CreateBeatLine()
    {
        var eaghtNote = new List<SceneObject>();
        for (int i = 0; i < notes.Count; i++)
        {
            if (pianoGame.allNoteType[i] != PairValue) continue;
            eaghtNote.Add(notes[i]);
            if (eaghtNote.Count < 2) continue;
            Join(eaghtNote[0], eaghtNote[1]);
            eaghtNote.Clear();
        }
    }

    static bool IsTurned(SceneObject note) => note.Name is "71" or "72";

    void Join(SceneObject a, SceneObject b)
    {
        bool isDown = IsTurned(a) || IsTurned(b);
        if (isDown)
        {
            SetPosition(a);
            SetPosition(b);
        }
        Vector3 from = a.Transform.LocalPosition, to = b.Transform.LocalPosition, way = to - from;
        float angle = MathF.Atan2(way.y, way.x) * 180 / MathF.PI, side = a.Rect.Size.x / 3, stem = (1 - a.Rect.Pivot.y) * a.Rect.Size.y;
        Vector3 middle = (from + to) / 2 + (isDown ? new Vector3(-side, -stem, 0) : new Vector3(side, stem, 0));
        AddLine(a.getParent(), way.Length, BarWidth, middle, angle);
    }

    /// <summary>A low note that is joined to a high one turns its stem down too.</summary>
    void SetPosition(SceneObject note)
    {
        if (IsTurned(note)) return;
        note.setRotation(180);
        note.setPositionY(note.Name switch
        {
            "60" => lineY[4] - height / 2 - 15,
            "62" => lineY[4] - height / 2 - 7,
            "64" => lineY[3] - height - 10,
            "65" => lineY[3] - height / 2 - 5,
            "67" => lineY[2] - height - 10,
            _ => lineY[2] - height / 2 - 5,
        });
    }

    // Keeping and sharing

    void Share()
    {
        if (!saveOk)
        {
            StartRoutine(SaveTexture());
            return;
        }
        PanelManager.ShowToast(1, "已保存到相册");
        // The service could not be reached before.
        if (!ShareWorksToWeChat.Instance.upLoadOk) SendPicture();
    }

    void SendPicture()
    {
        ShareWorksToWeChat.Instance.upLoadImageCall = UpLoadImage;
        ShareWorksToWeChat.Instance.GetUpLoadImageToken(Path.GetFileName(savedPicture), savedPicture);
    }

    /// <summary>A picture of the sheet, into the child's album and to be shared. No button lies on it.</summary>
    IEnumerator SaveTexture()
    {
        yield return Wait.EndOfFrame;
        Rect box = musicScorePanel.Rect.LocalRect;
        Vector2 ToScreen(float x, float y) =>
            UiSpace.WorldToScreen(Camera.Main, musicScorePanel.Transform.ToWorldPoint(new Vector3(x, y, 0)));
        Vector2 from = ToScreen(box.x, box.y), to = ToScreen(box.x + box.width, box.y + box.height);
        string name = TimeUtil.TimeUtil.getTimeStamp() + ".png", path = $"{Platform.DataFolder}/{UserHelper.Instance.UID}/{name}";
        CLog.i(nameof(PianoGameMusicCreationOver), path);
        Texture picture = UtilTools.CaptureCamera(Camera.Main, new Rect(from.x, from.y, to.x - from.x, to.y - from.y));
        bool isWritten = UploadChain.SavePicture(picture, path);
        DestroyNow(picture, true);
        if (!isWritten) yield break;
        NativeBridgeHelper.SavePNGToPhotoAlbum(path, name, answer =>
        {
            saveOk = answer == "1";
            PanelManager.ShowToast(1, saveOk ? "已保存到相册" : "保存失败");
        });
        savedPicture = path;
        ShareWorksToWeChat.Instance.upLoadOk = false;
        SendPicture();
    }

    public void UpLoadImage(string imageUrl, string pitchPath)
    {
        if (this == null || !gameOverPanel.Active) return;
        CLog.i(nameof(PianoGameMusicCreationOver), imageUrl);
        ShareWorksToWeChat share = ShareWorksToWeChat.Instance;
        share.upLoadOk = false;
        share.setURLData("旋律创作", "");
        share.OnShareBtnClick(this, pitchPath, "piano_gqxl_share", musicName.Value);
    }

    protected override void OnDestroyed()
    {
        if (ShareWorksToWeChat.Instance.upLoadImageCall == UpLoadImage) ShareWorksToWeChat.Instance.upLoadImageCall = null;
    }

    // Playing

    void Play()
    {
        playSign.Sprite = playSprite[0];
        pianoGame.PlayAccompaniment();
        playing = StartRoutine(pianoGame.GameOverPlayMidiBox(pianoGame.allPitchList, pianoGame.allDelayTime));
    }

    /// <summary>Shows which note sounds.</summary>
    public void Point(int note) => Tween.PunchScale(notes[note].Transform, notes[note].Transform.LocalScale * 0.4f, 0.3f);

    public void Stop()
    {
        if (playing != null) StopRoutine(playing);
        playing = null;
        playSign.Sprite = playSprite[1];
        pianoGame.Hush();
        pianoGame.StopAccompaniment();
    }
}
