namespace CSGames;

// The list of performers, the stages, and what a drop changes.
public sealed partial class SoundtrackPanel
{
    public const string MelodySlot = "part", EffectSlot = "natualImage";
    const int StagesInView = 4;
    const float StageRow = 1132, StageWidth = 250, LastStageX = -746, StageSpacing = 289, SpacingAroundMelody = 388, OptionsPadding = 36;
    /// <summary>Smaller stages could not be told apart, so a longer row is pushed along.</summary>
    const float LeastStage = 0.6f;

    [TemplateField] UIWarpContent stageWarpContent, optionsWarpContent;
    [TemplateField] Button preOptionsBtn, nextOptionsBtn;
    [TemplateField] public SceneObject optionsTempContainerObj;

    readonly List<SceneObject> stageItemObjList = [];
    Soundtrack.Option[] optionsShowDataArr = [];
    string _choiceMelodyPath = "";

    /// <summary>How the melody in the child's hand introduces itself once it is dropped; empty when it missed the stage.</summary>
    public string choiceMelodyPath { set => _choiceMelodyPath = value; }

    public SceneObject OptionsScrollPanel => optionsWarpContent.Object;
    public IEnumerable<SceneObject> Slots =>
        stageItemObjList.SelectMany(stage => new[] { stage.getChildByName(MelodySlot), stage.getChildByName(EffectSlot) })
            .Where(slot => slot.Active);

    float optionsPageOffset => WindowOf(optionsWarpContent) - 2 * OptionsPadding;

    /// <summary>How much of a list can be seen.</summary>
    static float WindowOf(UIWarpContent list) =>
        (list.scrollRect.Viewport == null ? list.scrollRect.Rect : list.scrollRect.Viewport).LocalRect.width;

    public static int MeasureOf(SceneObject slot) => slot.getParent().Get<UIWarpContentItem>().Index;

    static Sprite PerformerPicture(int performer) => performer >= 0 && performer < Soundtrack.Performers.Length
        ? LittleGameAssetsTools.Load<Sprite>(CreativeMSGame.Images + "Performers/" + Soundtrack.Performers[performer])
        : null;

    /// <summary>Those of the present step.</summary>
    void CalOptionsShowData(Soundtrack.Option[] options)
    {
        int status = playMode switch { SoundtrackStep.Melody => Soundtrack.Melody, SoundtrackStep.Effect => Soundtrack.Effect, _ => -1 };
        optionsShowDataArr = Array.FindAll(options, option => option.Status == status);
    }

    public void RefreshOptionsItem()
    {
        CalOptionsShowData(track.Options);
        int count = optionsShowDataArr.Length;
        optionsWarpContent.ClearWarpItem();
        optionsWarpContent.paddingLeft = optionsWarpContent.paddingRight = OptionsPadding;
        optionsWarpContent.viewCount = count;
        optionsWarpContent.Init(count);
        Tween.Kill(optionsWarpContent.content);
        optionsWarpContent.content.Object.setPositionX(0);
        UpdateOptionsWarpContentPadding();
        preOptionsBtn.Interactable = false;
        nextOptionsBtn.Interactable = count >= MathF.Ceiling(WindowOf(optionsWarpContent) / optionsWarpContent.cellWidth);
    }

    void OnOptionsInitializeItem(SceneObject cell, int index)
    {
        cell.Active = true;
        Sprite picture = PerformerPicture(optionsShowDataArr[index].Performer);
        cell.Transform.Child(0).Get<Image>().Sprite = picture;
        OptionsItem option = cell.GetInChildren<OptionsItem>(true);
        option.Object.Name = index.ToString(System.Globalization.CultureInfo.InvariantCulture);
        option.Show(this, cell.Transform, index, picture, "idle");
    }

    /// <summary>Puts a row that is narrower than its list into the middle.</summary>
    public void UpdateOptionsWarpContentPadding()
    {
        UIWarpContent list = optionsWarpContent;
        float width = WindowOf(list);
        if (list.content.SizeDelta.x >= width) return;
        list.content.Object.setContentSizeX(width);
        int cells = optionsShowDataArr.Length;
        list.paddingLeft = list.paddingRight = (int)(width - list.cellWidth * cells - list.cellWidthSpace * (cells - 1)) / 2;
        list.Init(cells);
    }

    void OnNextOptionBtnClick(SceneObject clicked) => Page(optionsWarpContent, preOptionsBtn, nextOptionsBtn, 1, optionsPageOffset);
    void OnPreOptionBtnClick(SceneObject clicked) => Page(optionsWarpContent, preOptionsBtn, nextOptionsBtn, -1, optionsPageOffset);

    /// <summary>Moves a list one step on (1) or back (-1). The way back opens at once; at an end of the list its button closes.</summary>
    static void Page(UIWarpContent list, Button previous, Button next, int direction, float step)
    {
        (Button pressed, Button other) = direction > 0 ? (next, previous) : (previous, next);
        if (!pressed.Interactable) return;
        other.Interactable = true;
        Tween.Kill(list.content);
        float end = Math.Min(0, WindowOf(list) - list.content.SizeDelta.x);
        float x = Math.Clamp(list.content.AnchoredPosition.x - direction * step, end, 0);
        Tween.MoveAnchoredX(list.content, x, 0.25f).OnEnd(() => pressed.Interactable = direction > 0 ? x > end : x < -15);
    }

    void BuildStages()
    {
        stageItemObjList.Clear();
        stageWarpContent.ClearWarpItem();
        stageWarpContent.InfoList = [.. Enumerable.Range(0, track.MeasureCount).Select(PrepareStagesSize)];
        stageWarpContent.viewCount = track.MeasureCount;
        stageWarpContent.Init(track.MeasureCount);
        // All stages are there all the time, and have places of their own.
        stageWarpContent.scrollRect.Changed.RemoveAll();
        msLayer.onScrollValueChange = null;
        stageWarpContent.content.SizeDelta = new Vector2(StageRow, 248);
        stageWarpContent.content.LocalPosition = Vector3.zero;
    }

    ItemInfo PrepareStagesSize(int measure)
    {
        float Split(int at) => at == 0 ? 0 : msLayer.SplitXArr.ElementAtOrDefault(at);
        float width = msLayer.getTrackRender(0).measureWidthArr.ElementAtOrDefault(measure) + Split(measure + 1) - Split(measure);
        return new ItemInfo((int)width, (int)stageWarpContent.cellHeight);
    }

    void OnStageInitializeItem(SceneObject stage, int measure)
    {
        if (track.HasStage(measure) && !stageItemObjList.Contains(stage)) stageItemObjList.Add(stage);
        stage.Active = stageItemObjList.Contains(stage);
        if (!stage.Active) return;

        ShowPerformer(stage.getChildByName(MelodySlot), track.PerformerOn(measure, isEffect: false), _isPlaying ? "correct" : "idle");
        ShowPerformer(stage.getChildByName(EffectSlot), track.PerformerOn(measure, isEffect: true), "idle");
        SceneObject floor = stage.getChildByName("floor");
        ShowStylePicture(floor, Style.Text("stage"));
        ShowStylePictureOrHide(floor.getChildByName("light"), Style.Text("stage_effect"));
    }

    void ShowPerformer(SceneObject slot, int performer, string clip)
    {
        // One that is in the child's hand is not below its slot.
        if (slot.GetInChildren<OptionsItem>(true) is not { } item) return;
        Sprite picture = PerformerPicture(performer);
        item.Object.Active = picture != null;
        if (picture != null) item.Show(this, slot.Transform, MeasureOf(slot), picture, clip);
    }

    /// <summary>
    /// The stages stand in a row with a wider gap in the middle, where the melody's place is. More than four shrink to fit, as far as a
    /// finger still hits them.
    /// </summary>
    void SetStageSizeItem()
    {
        int last = stageItemObjList.Count - 1;
        static float RowWidth(int stages) => (stages - 2) * StageSpacing + SpacingAroundMelody;
        float row = RowWidth(Math.Max(StagesInView, stageItemObjList.Count)), fit = RowWidth(StagesInView) / row;
        if (playMode == SoundtrackStep.Melody) fit = 1;
        else if (!isShowResult) fit = Math.Max(fit, LeastStage);
        float beyond = row * fit - RowWidth(StagesInView);
        // The melody's stage stands alone.
        LetStagesBePushed(playMode == SoundtrackStep.Melody ? 0 : beyond);
        float x = LastStageX - beyond / 2;
        for (int i = last; i >= 0; i--)
        {
            SceneObject stage = stageItemObjList[i], effect = stage.getChildByName(EffectSlot);
            bool isMiddle = i == last / 2;
            if (i < last) x += (isMiddle ? SpacingAroundMelody : StageSpacing) * fit;
            stage.setContentSizeX(StageWidth);
            stage.Transform.LocalPosition = new Vector3(x, 0, 0);
            float size = isMiddle && playMode == SoundtrackStep.Melody ? 1 : fit;
            stage.Transform.LocalScale = new Vector3(-size, size, 1);
            stage.getChildByName(MelodySlot).Active = stage.getChildByName("floor").Active = isMiddle
                && (playMode != SoundtrackStep.Effect || isShowResult);
            effect.Active = playMode != SoundtrackStep.Melody;
            stage.getChildByName("natualfloor").Active = effect.Active || track.PerformerOn(MeasureOf(effect), isEffect: true) >= 0;
        }
    }

    /// <param name="beyond">How much longer the row is than the screen.</param>
    void LetStagesBePushed(float beyond)
    {
        ScrollView row = stageWarpContent.scrollRect;
        bool isLong = beyond > 1;
        (row.Horizontal, row.Movement) = (isLong, isLong ? ScrollMovement.Clamped : ScrollMovement.Unrestricted);
        float width = StageRow + (isLong ? beyond : 0);
        if (row.Content.SizeDelta.x == width) return;
        row.Content.SizeDelta = row.Content.SizeDelta with { x = width };
        // The sounds begin with the first measure.
        row.Content.Object.setPositionX(isLong ? -beyond / 2 : 0);
    }

    public bool isSameType(int optionIndex, SceneObject slot) =>
        track.Accepts(MeasureOf(slot), slot.Name == EffectSlot, optionsShowDataArr[optionIndex]);

    /// <param name="collideIndex">The measure of a drop.</param>
    /// <param name="dragIndex">The option that is dropped, or the measure whose performer is taken away.</param>
    public void UpdateTrackData(int collideIndex, int dragIndex, bool isNatural, bool isReset)
    {
        isMidiTrackChanged = IsEdited = true;
        Soundtrack.Audio audio = isReset ? null : track.AudioOf(optionsShowDataArr[dragIndex].TypeId);
        if (isReset || audio != null)
        {
            if (isNatural) track.SetEffect(isReset ? dragIndex : collideIndex, audio);
            else track.SetMelody(audio);
        }
        if (isNatural || !isReset) msLayer.SetProgress(startPlayAudiooffsetX);
        ApplyMelody();
    }

    public void OnOptionsBeginDrag(int index, bool isOptionsDrag)
    {
        Hush();
        PlayOrPause(false);
        string clip = isOptionsDrag ? track.AudioOf(optionsShowDataArr[index].TypeId)?.Path ?? "" : "";
        choiceMelodyPath = playMode == SoundtrackStep.Melody ? clip : "";
        if (playMode != SoundtrackStep.Melody && clip != "") Say(clip);
    }

    /// <summary>A melody that has just come introduces itself before the work is played.</summary>
    public void OnOptionsEndDrag()
    {
        Hush();
        ShowChoices();
        if (track.HasMelody) Say(_choiceMelodyPath, PlayChoices);
    }
}
