using System.Collections;

namespace CSGames;

/// <summary>The finished melody as written music: two staves that the child can hear with an accompaniment.</summary>
public sealed class PianoGameMusicCreationOver : Component
{
    const int StaffLines = 5, MeasuresOfFirstStaff = 2, FirstTurned = 71, PairType = 2, OtherPairType = 3, HalfType = 0, DottedType = 5;
    const float Space = 22, Left = -390, Right = 480, StaffDistance = 190, Stem = 70, HeadSide = 12, LineWidth = 3;

    [TemplateField] PianoGameMusicCreation pianoGame;
    [TemplateField] SceneObject gameOverPanel, paper, musicScorePanel, ink, head, clef, number;
    [TemplateField] Text musicName;
    [TemplateField] Button onceAgainButton, nextButton, playButon, shareButton;
    [TemplateField] Image playSign;
    [TemplateField] Sprite playSprite, stopSprite, fullHead, openHead, restSign;

    readonly List<Image> heads = [];
    Routine playing;
    bool isShowResultPane, saveOk;

    protected override void OnCreated()
    {
        onceAgainButton.Clicked.Add(pianoGame.ResetGame);
        playButon.Clicked.Add(() => { if (playing == null) Play(); else Stop(); });
        shareButton.Clicked.Add(Save);
        nextButton.Clicked.Add(() =>
        {
            if (isShowResultPane) return;
            isShowResultPane = true;
            Stop();
            pianoGame.ShowEndView();
        });
    }

    public void GameOver()
    {
        isShowResultPane = saveOk = false;
        musicName.Value = UserHelper.Instance.getUserName + "小朋友的创作";
        Draw();
        gameOverPanel.Active = true;
    }

    public void Close()
    {
        Stop();
        gameOverPanel.Active = false;
    }

    // Drawing

    void Draw()
    {
        heads.Clear();
        for (int i = musicScorePanel.Transform.ChildCount - 1; i >= 0; i--) Destroy(musicScorePanel.Transform.Child(i).Object);
        int measures = pianoGame.melody[^1].Measure + 1;
        DrawStaff(StaffDistance / 2, 0, Math.Min(measures, MeasuresOfFirstStaff), measures <= MeasuresOfFirstStaff);
        if (measures > MeasuresOfFirstStaff) DrawStaff(-StaffDistance / 2, MeasuresOfFirstStaff, measures, true);
    }

    void DrawStaff(float middle, int from, int to, bool isLast)
    {
        for (int i = 0; i < StaffLines; i++) Line(0, middle + (i - StaffLines / 2) * Space, Right * 2, LineWidth);
        Put(clef, new Vector3(-Right + 34, middle - Space / 8, 0));
        if (from == 0)
        {
            Put(number, new Vector3(-Right + 92, middle + Space, 0)).Get<Text>().Value = pianoGame.beatNum1;
            Put(number, new Vector3(-Right + 92, middle - Space, 0)).Get<Text>().Value = pianoGame.beatNum2;
        }
        float width = (Right - Left) / (to - from);
        for (int measure = from; measure < to; measure++)
        {
            float start = Left + (measure - from) * width, end = start + width;
            DrawMeasure([.. pianoGame.melody.Where(note => note.Measure == measure)], middle, start, width);
            Line(end, middle, LineWidth, Space * (StaffLines - 1));
            if (isLast && measure == to - 1) Line(end + 10, middle, LineWidth * 2, Space * (StaffLines - 1));
        }
    }

    void DrawMeasure(MelodyNote[] notes, float middle, float start, float width)
    {
        for (int i = 0; i < notes.Length; i++)
        {
            float x = start + (i + 0.5f) * width / notes.Length;
            bool isPair = IsPair(notes, i);
            if (!isPair)
            {
                DrawNote(notes[i], x, middle, notes[i].Pitch >= FirstTurned, null);
                continue;
            }
            // Two notes under one beam turn together.
            float next = start + (i + 1.5f) * width / notes.Length;
            bool isDown = notes[i].Pitch >= FirstTurned || notes[i + 1].Pitch >= FirstTurned;
            float first = HeightOf(notes[i].Pitch), second = HeightOf(notes[i + 1].Pitch);
            float beam = middle + (isDown ? Math.Min(first, second) - Stem : Math.Max(first, second) + Stem), side = isDown ? -HeadSide : HeadSide;
            DrawNote(notes[i], x, middle, isDown, beam);
            DrawNote(notes[i + 1], next, middle, isDown, beam);
            Line((x + next) / 2 + side, beam, next - x + LineWidth, LineWidth * 3);
            i++;
        }
    }

    static bool IsPair(MelodyNote[] notes, int i) => notes[i].Type is PairType or OtherPairType && i + 1 < notes.Length && notes[i + 1].Beat == notes[i].Beat;

    /// <summary>Over the middle line, on which B4 stands.</summary>
    static float HeightOf(int pitch) => (Array.IndexOf(PianoGameMusicCreation.pitchArr, pitch) - 6) * Space / 2;

    void DrawNote(MelodyNote note, float x, float middle, bool isDown, float? beam)
    {
        if (note.Pitch == MelodyNote.Rest)
        {
            Image rest = Put(head, new Vector3(x, middle, 0)).Get<Image>();
            rest.Sprite = restSign;
            rest.SetNativeSize();
            return;
        }
        float y = middle + HeightOf(note.Pitch), side = isDown ? -HeadSide : HeadSide, end = beam ?? y + (isDown ? -Stem : Stem);
        if (note.Pitch == PianoGameMusicCreation.pitchArr[0]) Line(x, y, HeadSide * 4, LineWidth);
        Line(x + side, (y + end) / 2, LineWidth, Math.Abs(end - y));
        Image picture = Put(head, new Vector3(x, y, 0)).Get<Image>();
        picture.Sprite = note.Type is HalfType or DottedType ? openHead : fullHead;
        if (note.Type == DottedType) Line(x + HeadSide * 2, y + Space / 4, LineWidth * 2, LineWidth * 2);
        heads.Add(picture);
    }

    SceneObject Put(SceneObject pattern, Vector3 place)
    {
        SceneObject thing = Copy(pattern, musicScorePanel.Transform);
        thing.Transform.LocalPosition = place;
        thing.Active = true;
        return thing;
    }

    void Line(float x, float y, float width, float height) => Put(ink, new Vector3(x, y, 0)).Rect.SetSize(new Vector2(width, height));

    /// <summary>A picture of the paper, into the child's album and to be shared. No button lies on it.</summary>
    void Save()
    {
        if (saveOk)
        {
            PanelManager.ShowToast(1, "已保存到相册");
            return;
        }
        Rect box = paper.Rect.LocalRect;
        Vector2 from = UiSpace.WorldToScreen(Camera.Main, paper.Transform.ToWorldPoint(new Vector3(box.x, box.y, 0)));
        Vector2 to = UiSpace.WorldToScreen(Camera.Main, paper.Transform.ToWorldPoint(new Vector3(box.x + box.width, box.y + box.height, 0)));
        string folder = Platform.DataFolder + "/" + UserHelper.Instance.UID;
        string name = DateTimeOffset.UtcNow.ToUnixTimeSeconds() + ".png", path = folder + "/" + name;
        Directory.CreateDirectory(folder);
        Texture picture = UtilTools.CaptureCamera(Camera.Main, new Rect(from.x, from.y, to.x - from.x, to.y - from.y));
        UtilTools.SavePNG(picture, path);
        DestroyNow(picture, true);
        NativeBridgeHelper.SavePNGToPhotoAlbum(path, name, answer =>
        {
            saveOk = answer == "1";
            PanelManager.ShowToast(1, saveOk ? "已保存到相册" : "保存失败");
        });
        ShareWorksToWeChat.Instance.upLoadImageCall = UpLoadImage;
        ShareWorksToWeChat.Instance.GetUpLoadImageToken(name, path);
    }

    void UpLoadImage(string imageUrl, string picturePath)
    {
        if (this == null || !gameOverPanel.Active) return;
        ShareWorksToWeChat share = ShareWorksToWeChat.Instance;
        share.upLoadOk = false;
        share.setURLData("旋律创作", "");
        share.OnShareBtnClick(picturePath, "piano_gqxl_share", musicName.Value);
    }

    protected override void OnDestroyed()
    {
        if (ShareWorksToWeChat.Instance.upLoadImageCall == UpLoadImage) ShareWorksToWeChat.Instance.upLoadImageCall = null;
    }

    // Playing

    void Play()
    {
        playSign.Sprite = stopSprite;
        pianoGame.PlayAccompaniment();
        playing = StartRoutine(PlayMelody());
    }

    IEnumerator PlayMelody()
    {
        int i = 0;
        foreach (MelodyNote note in pianoGame.melody.Where(note => note.Pitch != MelodyNote.Rest).ToArray())
        {
            Tween.PunchScale(heads[i++].Transform, new Vector3(0.5f, 0.5f, 0), 0.3f);
            pianoGame.Sing(note.Pitch);
            yield return Wait.Seconds(note.Seconds);
        }
        Stop();
    }

    void Stop()
    {
        if (playing != null) StopRoutine(playing);
        playing = null;
        playSign.Sprite = playSprite;
        pianoGame.Hush();
        pianoGame.StopAccompaniment();
    }
}
