namespace CSGames;

/// <summary>One tune in several styles, with the instrument that the child puts on the stage. Nothing is judged.</summary>
public sealed class Gwait_EnjoyMusic : LittleGameBase
{
    const float StyleSpace = 146, InstrumentSpace = 170, MoveTime = 0.25f, SizeOnStage = 1.7f, TapReach = 24;

    sealed record MusicInstrumentData(string Id, string Name, string Picture, string Audio);
    sealed record MusicTypeData(string Id, string Name, string Picture, string Background, string Audio, MusicInstrumentData[] Instruments);
    sealed record Card(SceneObject Object, Vector3 Home, MusicInstrumentData Data);

    [TemplateField] EnjoyGameAudioManager audioManager;
    [TemplateField] SceneObject styleNode, stylePrb, instrumentNode, instrumentPrb, stage, pos;
    [TemplateField] Image background;

    readonly List<MusicTypeData> musicTypeDataList = [];
    readonly List<Card> cards = [];
    MusicTypeData style;
    Card onStage;
    string defaultInstrument;
    bool isGameStart, isCanStart, isGamePause;

    protected override void _InitData(JsonNode node)
    {
        JsonNode material = node.At("game_data").At(0).At("material_data").At(0);
        audioManager.StopPlayingTrack();
        (isGameStart, isCanStart, isGamePause, style) = (false, false, false, null);
        defaultInstrument = material.Text("defaultInstrumentId");

        MusicInstrumentData[] instruments =
        [
            .. material.At("musicInstruments")
                .Items()
                .Select(item => new MusicInstrumentData(
                    item.Text("id"), item.Text("name"), item.Text("imgUrl"), item.Text("audioPath")))
        ];
        musicTypeDataList.Clear();
        foreach (JsonNode item in material.At("musicStyles").Items())
        {
            string[] ids = item.Text("instrment").Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);
            foreach (string id in ids) if (!instruments.Any(instrument => instrument.Id == id)) logError($"乐器id={id}不包含在乐器列表中");
            musicTypeDataList.Add(new(item.Text("id"), item.Text("name"), item.Text("imgUrl"), item.Text("imgBgUrl"), item.Text("audioPath"),
                [.. ids.Select(id => instruments.FirstOrDefault(instrument => instrument.Id == id)).Where(instrument => instrument != null)]));
        }
        ShowStyles();
        Choose(musicTypeDataList.Find(type => type.Name == material.Text("defaultMusicStyle")) ?? musicTypeDataList[0]);

        audioManager.AddListenerMusicPlayComplete((float)material.Number("musicTotalTime", 60), GameOver);
        var files = musicTypeDataList.Select(type => (type.Name, type.Audio)).Concat(instruments.Select(instrument => (instrument.Name, instrument.Audio)))
            .DistinctBy(track => track.Name).ToDictionary(track => track.Name, track => LessonUtil.URLtoLessonPath(track.Audio, false));
        audioManager.LoadMusic(files, () => { if (isCanStart) Begin(); });
    }

    protected override void _BranchPlay()
    {
        isCanStart = true;
        isGamePause = false;
        if (isGameStart) audioManager.ResumePlayingTrack();
        else if (audioManager.isLoadMusicCompletet) Begin();
        Dance();
    }

    protected override void _BranchPause()
    {
        isGamePause = true;
        isCanStart = false;
        audioManager.PausePlayingTrack();
        Dance();
    }

    protected override void _BranchBack() => _BranchPause();

    void Begin()
    {
        if (isGameStart) return;
        isGameStart = true;
        audioManager.OpenTrackByName(style.Name);
        if (onStage != null) audioManager.OpenTrackByName(onStage.Data.Name);
        Dance();
    }

    void GameOver()
    {
        audioManager.StopPlayingTrack();
        isGameStart = false;
        Dance();
        _onResultCallback(0, 0, 0, 0, 0, 0, "", "", -1, 0);
    }

    // Styles

    static void Empty(SceneObject node)
    {
        for (int i = node.Transform.ChildCount - 1; i >= 0; i--) DestroyNow(node.Transform.Child(i).Object);
    }

    void ShowStyles()
    {
        Empty(styleNode);
        for (int i = 0; i < musicTypeDataList.Count; i++)
        {
            MusicTypeData type = musicTypeDataList[i];
            SceneObject card = Copy(stylePrb, styleNode.Transform);
            card.Name = type.Id;
            card.Transform.LocalPosition = new Vector3(0, ((musicTypeDataList.Count - 1) / 2f - i) * StyleSpace, 0);
            card.getChildByName("Name").Get<Text>().Value = type.Name;
            MaterialPicture.Show(type.Picture, card.getChildByName("Picture").Get<Image>());
            card.Get<Button>().Clicked.Add(() => { if (isGameStart && !isGamePause && style != type) Choose(type); });
            card.Active = true;
        }
    }

    void Choose(MusicTypeData type)
    {
        if (style != null) audioManager.StopTrackByName(style.Name);
        string instrument = onStage?.Data.Id ?? defaultInstrument;
        if (onStage != null) audioManager.StopTrackByName(onStage.Data.Name);
        onStage = null;
        style = type;
        if (type.Background != "") MaterialPicture.Show(type.Background, background);
        foreach (MusicTypeData other in musicTypeDataList) styleNode.getChildByName(other.Id).getChildByName("Chosen").Active = other == type;

        Empty(instrumentNode);
        cards.Clear();
        for (int i = 0; i < type.Instruments.Length; i++) AddCard(type.Instruments[i], (i - (type.Instruments.Length - 1) / 2f) * InstrumentSpace);
        if (isGameStart) audioManager.OpenTrackByName(type.Name);
        if (cards.Find(card => card.Data.Id == instrument) is { } first) SelectInstrumentOnStage(first);
    }

    // Instruments

    void AddCard(MusicInstrumentData data, float x)
    {
        var card = new Card(Copy(instrumentPrb, instrumentNode.Transform), new Vector3(x, 0, 0), data);
        card.Object.Name = data.Id;
        card.Object.Transform.LocalPosition = card.Home;
        MaterialPicture.Show(data.Picture, card.Object.getChildByName("Body/Picture").Get<Image>());
        card.Object.Get<Carried>().Dropped = e => Drop(card, e);
        card.Object.Get<Button>().Clicked.Add(() => Tap(card));
        card.Object.Active = true;
        cards.Add(card);
    }

    void Drop(Card card, PointerEvent e)
    {
        bool isOverStage = UiSpace.ScreenToLocal(stage.Rect, e.Position, e.PressCamera, out Vector2 at) && stage.Rect.LocalRect.Contains(at);
        if (isOverStage && isGameStart && !isGamePause) SelectInstrumentOnStage(card);
        else GoHome(card);
    }

    /// <summary>A drag ends with a click too: then the card is far from where it rests.</summary>
    void Tap(Card card)
    {
        if (!isGameStart || isGamePause || (card.Object.Transform.LocalPosition - PlaceOf(card)).Length > TapReach) return;
        if (card == onStage) GoHome(card);
        else SelectInstrumentOnStage(card);
    }

    Vector3 PlaceOf(Card card) => card == onStage ? instrumentNode.Transform.ToLocalPoint(pos.Transform.Position) : card.Home;

    void SelectInstrumentOnStage(Card card)
    {
        if (onStage != null && onStage != card) GoHome(onStage);
        bool isNew = onStage != card;
        onStage = card;
        Move(card, SizeOnStage);
        if (isGameStart && isNew) audioManager.OpenTrackByName(card.Data.Name);
        Dance();
    }

    void GoHome(Card card)
    {
        if (card == onStage)
        {
            onStage = null;
            audioManager.StopTrackByName(card.Data.Name);
        }
        Move(card, 1);
        Dance();
    }

    void Move(Card card, float size)
    {
        Tween.Kill(card.Object.Transform);
        Tween.MoveLocal(card.Object.Transform, PlaceOf(card), MoveTime);
        Tween.Scale(card.Object.Transform, size, MoveTime);
    }

    void Dance()
    {
        foreach (Card card in cards) card.Object.Get<ClipPlayer>().Play(card == onStage && isGameStart && !isGamePause ? "correct" : "idle");
    }
}
