using com.quorble.common;

namespace CSGames;

public enum FillColorGameStatus { PrePare = 0, Playing = 1, Pause = 2, End = 3 }
public enum FillColorGameOverStatus { None = 0, Passed = 1 }

public sealed class FillColorGameController : Singleton<FillColorGameController>
{
    public FillColorGameStatus gameStatus;
}

/// <summary>A line picture to colour: the child picks a paint and taps the fields. It ends when the child says so.</summary>
public sealed class FillColorGameMain : LittleGameBase
{
    const string Pool = "FillColorNode";
    const float BrushTime = 0.5f, Tilt = 45, PaperSide = 600;
    /// <summary>Darker than this is a line.</summary>
    const int Ink = 128;
    /// <summary>So far from the colour of the paper, in any of its parts, it is still paper.</summary>
    const int Specks = 24;
    /// <summary>So far beside a field, in parts of the picture, a finger still means it.</summary>
    const float Reach = 1 / 40f;
    static readonly Vector2 brushRest = new(260, 210);

    [TemplateField] SceneObject paintImgObj, textureOriObj, textureEndObj, colorGroupsObj, brushObj, resultPanelObj, drops, mascot;
    [TemplateField] Image paintImg, brushTopImg, completeImg;
    [TemplateField] AudioSource sounds;
    [TemplateField] AudioClip pickSound, paintSound;
    [TemplateField] string lessonId = "";

    readonly List<string> colorList = [];
    readonly List<Vector2> colorPosList = [];
    string paintImgPath = "", mp3Path = "", curColorStr = "", paintSaveName = "", paintSavePath = "";
    Color curColor = Color.white;
    Vector2 brushOriPos;
    bool brushRotateFlag;
    FillColorGameOverStatus overStauts;
    /// <summary>The game paints on a copy: the loaded picture is kept for the next time it is asked for.</summary>
    Texture chooseTexture;
    Color32[] unpainted = [];

    static string resultMusicPath => Platform.PackagedFolder + "/mp3/Game/Common/result.mp3";

    static FillColorGameStatus gameStatus
    {
        get => FillColorGameController.Instance.gameStatus;
        set => FillColorGameController.Instance.gameStatus = value;
    }

    public static FillColorGameMain Create() => CreateHidden<FillColorGameMain>(40);

    protected override void OnCreated()
    {
        ObjectPool.getInstance().createPool(Pool, 10,
            LittleGameAssetsTools.Load<SceneObject>("GSimple_FillColorGame/Prefabs/Prefabs/FillColorGameColorNode"));
        Liveliness.Breathe(mascot.Transform);
        brushOriPos = (Vector2)brushObj.Transform.LocalPosition;
        paintImgObj.GetOrAdd<EventTrigger>().Entries.Add((EventTrigger.Kind.Down, OnPaint));
    }

    // The material

    public void setData(string json) => Begin(GameMaterial.Read(json).Entry);

    protected override void _InitData(JsonNode node) => Begin(GameMaterial.EntryOf(node));

    void Begin(JsonNode material)
    {
        ReadMaterial(material);
        LoadMusic(mp3Path, () => gameStatus == FillColorGameStatus.Playing);

        (overStauts, gameStatus, brushRotateFlag) = (FillColorGameOverStatus.None, FillColorGameStatus.PrePare, false);
        resultPanelObj.Active = false;
        Tween.Kill(brushObj.Transform);
        brushObj.Transform.LocalPosition = (Vector3)brushOriPos;
        brushObj.Transform.LocalEulerAngles = Vector3.zero;
        ShowPicture();
        LayPalette();
        Take(colorList[0]);
    }

    void ReadMaterial(JsonNode item)
    {
        paintImgPath = GetLocalImageUrl(item.Text("mainImg"));
        mp3Path = item.Text("bgMusic");
        colorList.Clear();
        colorList.AddRange(item.At("colors").Items().Select(color => color.AsText().ToUpperInvariant()));
        if (colorList.Count == 0 || string.IsNullOrEmpty(paintImgPath))
            throw new InvalidDataException("There is no picture to colour, or no colour for it.");
    }

    public static string GetLocalImageUrl(string url) => LessonUtil.URLtoLessonPath(url, false);

    public static Color Exchange16ColorStringToColor(string text) => Color.Parse(text);

    public static string ExChangeColorTo16ColorString(Color color)
    {
        Color32 c = color;
        return $"{c.r:X2}{c.g:X2}{c.b:X2}{c.a:X2}";
    }

    void ShowPicture()
    {
        colorPosList.Clear();
        DropTexture();
        string path = paintImgPath;
        ImageLoader.Instance.LoadImage(path, paintImg, false, () =>
        {
            if (this != null && path == paintImgPath) TakePicture(paintImg.Sprite.Texture);
        });
    }

    void TakePicture(Texture picture)
    {
        DropTexture();
        unpainted = picture.GetPixels();
        LayOnPaper(unpainted);
        EvenPaper(unpainted);
        chooseTexture = new Texture(picture.Width, picture.Height);
        chooseTexture.SetPixels(unpainted);
        paintImg.Sprite = new Sprite(chooseTexture);
        paintImg.Rect.SizeDelta = new Vector2(picture.Width, picture.Height) * (PaperSide / Math.Max(picture.Width, picture.Height));
    }

    /// <summary>Lines alone, on clear ground, have no field that takes paint. What lies around a figure stays clear.</summary>
    static void LayOnPaper(Color32[] pixels)
    {
        if (pixels.Sum(pixel => pixel.a == 0 ? 0 : IsDark(pixel) ? -1 : 1) > 0) return;
        for (int i = 0; i < pixels.Length; i++) pixels[i] = Color.Lerp(Color.white, (Color)pixels[i] with { a = 1 }, pixels[i].a / 255f);
    }

    /// <summary>A page from the web or a scanner is not evenly white. Paint would stop at each speck.</summary>
    static void EvenPaper(Color32[] pixels)
    {
        // The commonest light colour, as some thousand places show it. In a scan the ink may be more even than the paper.
        Color32 paper = pixels.Where((pixel, i) => i % (pixels.Length / 5000 + 1) == 0 && !IsDark(pixel))
            .CountBy(pixel => pixel).DefaultIfEmpty().MaxBy(count => count.Value).Key;
        for (int i = 0; i < pixels.Length; i++)
        {
            Color32 pixel = pixels[i];
            int off = Math.Max(Math.Abs(pixel.r - paper.r), Math.Max(Math.Abs(pixel.g - paper.g), Math.Abs(pixel.b - paper.b)));
            if (off <= Specks && pixel.a == paper.a) pixels[i] = paper;
        }
    }

    void DropTexture()
    {
        if (chooseTexture == null) return;
        DestroyNow(paintImg.Sprite, true);
        DestroyNow(chooseTexture, true);
        chooseTexture = null;
    }

    void LayPalette()
    {
        foreach (SceneObject old in colorGroupsObj.getChildren()) DestroyNow(old);
        foreach (string color in colorList)
        {
            var node = (SceneObject)ObjectPool.getInstance()[Pool];
            node.Name = color;
            node.Get<Image>().Color = Exchange16ColorStringToColor(color);
            ClickListener.Get(node).onClickCarryEventData = (_, pointer) => OnSelectColor(color, pointer);
            colorGroupsObj.addChild(node);
            node.Transform.SetLast();
        }
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        if (gameStatus == FillColorGameStatus.End) return;
        gameStatus = FillColorGameStatus.Playing;
        OnPlayBackGroundMusic();
    }

    protected override void _BranchPause()
    {
        if (gameStatus != FillColorGameStatus.End) gameStatus = FillColorGameStatus.Pause;
        OnPauseBackGroundMusic();
    }

    protected override void OnDestroyed()
    {
        DropTexture();
        base.OnDestroyed();
    }

    // The brush

    /// <summary>Its tip goes to the finger. After a stroke it waits beside the picture.</summary>
    void MoveBrush(PointerEvent pointer, bool isStroke)
    {
        UiSpace.ScreenToLocal((UiRect)brushObj.Transform.Parent, pointer.Position, pointer.PressCamera, out Vector2 place);
        float fromTip = brushObj.Rect.Size.y / 2 * MathF.Sin(Tilt * MathF.PI / 180);
        Tween.Kill(brushObj.Transform);
        Tween.MoveLocal(brushObj.Transform, new(place.x + fromTip, place.y - fromTip, 0), BrushTime).SetEase(Ease.OutCubic);
        if (isStroke) Tween.MoveLocal(brushObj.Transform, (Vector3)brushRest, BrushTime).SetEase(Ease.OutCubic).SetDelay(BrushTime);
        if (!brushRotateFlag)
            Tween.Rotate(brushObj.Transform, new(0, 0, Tilt), BrushTime).SetEase(Ease.OutCubic).OnEnd(() => brushRotateFlag = true);
    }

    void Take(string color)
    {
        curColorStr = color;
        brushTopImg.Color = curColor = Exchange16ColorStringToColor(color);
        foreach (SceneObject node in colorGroupsObj.getChildren()) node.Transform.Find("Select").Object.Active = node.Name == color;
    }

    void OnSelectColor(string color, PointerEvent pointer)
    {
        if (gameStatus != FillColorGameStatus.Playing) return;
        Take(color);
        MoveBrush(pointer, isStroke: false);
        sounds.PlayOnce(pickSound);
    }

    // Painting

    void OnPaint(PointerEvent pointer)
    {
        pointer.CarriesNothing = true;
        if (gameStatus != FillColorGameStatus.Playing) return;
        MoveBrush(pointer, isStroke: true);
        if (chooseTexture == null) return;
        Vector2 from = ScreenPlace(textureOriObj), size = ScreenPlace(textureEndObj) - from, tap = pointer.Position - from;
        Vector2 place = new(tap.x / size.x * chooseTexture.Width, tap.y / size.y * chooseTexture.Height);
        (int x, int y) = (Math.Clamp((int)place.x, 0, chooseTexture.Width - 1), Math.Clamp((int)place.y, 0, chooseTexture.Height - 1));
        if (FieldNear(x, y) is not { } field) return;
        chooseTexture.FloodFillArea(field.X, field.Y, curColor);
        colorPosList.Add(place);
        sounds.PlayOnce(paintSound);
        Splash(pointer);

        Vector2 ScreenPlace(SceneObject marker) => UiSpace.WorldToScreen(pointer.PressCamera, marker.Transform.Position);
    }

    /// <summary>A point of the field that a finger means. Lines take no paint, so one that hits a line means the field beside it.</summary>
    (int X, int Y)? FieldNear(int x, int y)
    {
        if (unpainted[x + y * chooseTexture.Width].a == 0) return null;
        int reach = (int)(chooseTexture.Width * Reach), least = reach * reach + 1;
        (int, int)? nearest = null;
        for (int dy = -reach; dy <= reach; dy++)
        {
            for (int dx = -reach; dx <= reach; dx++)
            {
                int distance = dx * dx + dy * dy;
                if (distance >= least || !IsField(x + dx, y + dy)) continue;
                (least, nearest) = (distance, (x + dx, y + dy));
            }
        }
        return nearest;
    }

    /// <summary>Light or larger than a line, and not on the soft edge of either.</summary>
    bool IsField(int x, int y)
    {
        int width = chooseTexture.Width, at = x + y * width;
        if (x < 0 || y < 0 || x >= width || y >= chooseTexture.Height) return false;
        Color32 paper = unpainted[at];
        bool IsSame(bool isInside, int step) => !isInside || unpainted[at + step] == paper;
        return paper.a > 0
            && IsSame(x > 0, -1)
            && IsSame(x < width - 1, 1)
            && IsSame(y > 0, -width)
            && IsSame(y < chooseTexture.Height - 1, width)
            && (!IsDark(paper) || !IsLine(x, y));
    }

    static bool IsDark(Color32 color) => color.r + color.g + color.b <= 3 * Ink;

    /// <summary>A line is narrow in one direction at least. Where lines meet, ink may be long on one side, which counts for half.</summary>
    bool IsLine(int x, int y)
    {
        int reach = (int)(chooseTexture.Width * Reach);
        ReadOnlySpan<(int, int)> directions = [(1, 0), (0, 1), (1, 1), (1, -1)];
        foreach ((int dx, int dy) in directions) if (DarkFrom(dx, dy) + DarkFrom(-dx, -dy) < reach) return true;
        return false;

        int DarkFrom(int dx, int dy)
        {
            int steps = 0;
            for (int at = 1; at <= (reach + 1) / 2; at++, steps++)
            {
                (int px, int py) = (x + at * dx, y + at * dy);
                bool isInside = px >= 0 && py >= 0 && px < chooseTexture.Width && py < chooseTexture.Height;
                if (!isInside || !IsDark(unpainted[px + py * chooseTexture.Width])) break;
            }
            return steps;
        }
    }

    void Splash(PointerEvent pointer)
    {
        drops.Active = false;
        if (UiSpace.ScreenToWorld(paintImgObj.Rect, pointer.Position, pointer.PressCamera, out Vector3 place))
            drops.Transform.Position = place;
        ParticleEmitter emitter = drops.Get<ParticleEmitter>();
        (emitter.StartColor, emitter.EndColor) = (curColor, curColor.WithAlpha(0));
        drops.Active = true;
    }

    public void ResetPaintedColor()
    {
        if (colorPosList.Count > 0) chooseTexture.SetPixels(unpainted);
        colorPosList.Clear();
    }

    // Buttons of the template

    public void OnReplayGame() => ResetPaintedColor();
    public void OnPauseBackGroundMusic() => Get<AudioSource>().Pause();
    public void OnPlayBackGroundMusic() => PlayMusic();

    public void OnEndGame()
    {
        if (gameStatus == FillColorGameStatus.End) return;
        gameStatus = FillColorGameStatus.End;
        Tween.Kill(brushObj.Transform);
        Tween.MoveLocal(brushObj.Transform, (Vector3)brushOriPos, BrushTime).SetEase(Ease.OutCubic);
        Tween.Rotate(brushObj.Transform, Vector3.zero, BrushTime).SetEase(Ease.OutCubic).OnEnd(ShowResult);
    }

    void ShowResult()
    {
        overStauts = FillColorGameOverStatus.Passed;
        OnPauseBackGroundMusic();
        SavePicture();
        completeImg.Sprite = paintImg.Sprite;
        SetIsHidePauseButton(true);
        resultPanelObj.Active = true;
        AudioManager.Instance.PlayMp3(resultMusicPath);
    }

    bool SavePicture()
    {
        paintSaveName = $"{DateTime.Now.Year:D4}_{lessonId}.png";
        paintSavePath = Platform.DataFolder + "/" + paintSaveName;
        log(paintSavePath);
        return chooseTexture != null && UploadChain.SavePicture(chooseTexture, paintSavePath);
    }

    public void OnContinueClick()
    {
        resultPanelObj.Active = false;
        SetIsHidePauseButton(false);
        OnReportPlayData(FillColorGameOverStatus.Passed);
    }

    /// <summary>Writes the picture again: what lies there may be an older one.</summary>
    public void OnDownLoadCompletePaintImage()
    {
        if (!SavePicture()) return;
        NativeBridgeHelper.SavePNGToPhotoAlbum(paintSavePath, paintSaveName, answer =>
        {
            bool isSaved = answer == "1";
            PanelManager.ShowToast(isSaved ? 3 : 1, isSaved ? "保存成功" : UploadChain.SaveFailed);
            if (isSaved) log("save success");
        });
    }

    void OnReportPlayData(FillColorGameOverStatus status)
    {
        int mode = status == FillColorGameOverStatus.Passed ? ResultMode.Usual : ResultMode.StaysOpen;
        _onResultCallback(0, 0, 0, 0, 0, mode, "", "", -1, 0);
    }
}
