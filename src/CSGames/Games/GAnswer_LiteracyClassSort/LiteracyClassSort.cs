/*
 * Lets the child drag pictures onto a train and reports the order once all of them are laid.
 * _InitData reads the pictures, and InitGame lays out wagons and pictures, reusing objects from
 * before. Carry follows the finger, Drop looks for a wagon, and LayOn and Lay record who lies
 * where. The button to confirm runs OnGameEnd, which closes the game to input through isLeaving,
 * posts the order in a grouped material, drives the train off and hands over the result after the
 * departure.
 */
using System.Globalization;

namespace CSGames;

/// <summary>The child puts pictures on the wagons of a train, in an order of its own. Nothing is right or wrong.</summary>
public sealed class LiteracyClassSort : LittleGameBase
{
    const int GameType = 26, WagonsOnScreen = 5;
    const float SlideTime = 0.2f, DepartureTime = 1.4f, WagonDistance = 196, RailHeight = -200;
    const string Folder = "GAnswer_LiteracyClassSort/Prefabs/Prefabs/";

    /// <summary>A picture. It lies on the wagon of that index, or at home.</summary>
    public sealed class ChoiceItem
    {
        public string id = "", imgUrl = "", audio_url = "";
        public int currentSelect = -1;
        public SceneObject item;
        /// <summary>
        /// In world space and already fitted to the shrunken train.
        /// </summary>
        public Vector3 home;

        public bool isDragLayup => currentSelect >= 0;
    }

    /// <summary>A wagon, with the index of the picture on it.</summary>
    public sealed class TargetObjData
    {
        public SceneObject obj;
        public int index, layIndex = -1;
    }

    [TemplateField] SceneObject targetParent, choicePosTransParent, itemParent, itemTemplate, startTrainTipObj;
    [TemplateField] Button okBtn;
    /// <summary>The whole train; it drives off at the end.</summary>
    [TemplateField] UiRect train;
    [TemplateField] AudioClip completionSound, departureSound;
    [TemplateField] Companion companion;

    /// <summary>
    /// The two arrays mirror each other: if picture c has currentSelect w, then wagon w has
    /// layIndex c. Lay keeps them in step, so changes should go through it.
    /// </summary>
    ChoiceItem[] choiceItems = [];
    TargetObjData[] targetObjArr = [];
    int mode, material_id;
    string gameId = "";
    /// <summary>
    /// isDragged holds from Carry to Drop and keeps a click in between from counting as a tap.
    /// </summary>
    bool isDragged, isLeaving;
    float totalTime;

    /// <summary>A train that leaves is not loaded again after a pause.</summary>
    bool IsOpen => !IsPaused && !isLeaving;

    public static LiteracyClassSort Create() => CreateHidden<LiteracyClassSort>(Folder + "GAnswer_LiteracyClassSort");

    protected override void OnCreated() => okBtn.Clicked.Add(() => { if (IsOpen) OnGameEnd(); });

    // The material

    protected override void _InitData(JsonNode node)
    {
        ReadMaterial(node);
        // An empty train would count as complete, because OnGameEnd only looks for a picture that
        // is not laid.
        if (choiceItems.Length == 0) throw new InvalidDataException("There is no picture to put on the train.");
        InitGame();
    }

    void ReadMaterial(JsonNode content)
    {
        // Mode 0 is a grouped material, the only one that is posted; the other gets no game id and
        // the material id -1.
        mode = Material.IsGrouped ? 0 : 1;
        (gameId, material_id) = mode == 0 ? (baseData.game_id, baseData.material_id) : ("", -1);
        // The choices of the child stand in the group, wherever the content is.
        JsonNode chosen = Material.Settings.At("game_group").At("resultArr");
        choiceItems = [.. GameMaterial.EntryOf(content).At("groupArr").Items().Select((question, i) => new ChoiceItem
        {
            id = i.ToString(CultureInfo.InvariantCulture),
            imgUrl = LiteracyMaterial.ConvertLessionUrl(question.At(OptionOf(i)).Text("img")),
            audio_url = LiteracyMaterial.ConvertLessionUrl(question.Text("contentAudio")),
        })];

        // Choices count from 0 and the option fields from 1, so a stored 0 reads option1 and a 1
        // reads option2.
        string OptionOf(int i) => "option" + (chosen.At(i).AsInt() + 1).ToString(CultureInfo.InvariantCulture);
    }

    void InitGame()
    {
        // The result of an earlier departure may still be waiting and would be reported for the
        // new train.
        DropWaits();
        isLeaving = false;
        totalTime = 0;
        startTrainTipObj.setVisible(false);
        int count = choiceItems.Length;
        while (targetParent.Transform.ChildCount < count) AddWagon();
        // Fetched after the missing wagons were added, so that the list holds at least count of
        // them.
        List<SceneObject> wagons = targetParent.getChildren(), items = itemParent.getChildren();
        // Objects left from a longer train stay hidden; the loop below shows only what is needed.
        foreach (SceneObject old in wagons.Concat(items)) old.setVisible(false);

        // A short train stands in the middle; a long one shrinks, with its wheels on the rails.
        Tween.Kill(train);
        float scale = Layout.Shrink(train, count + 1, WagonsOnScreen + 1);
        // The pictures hang under a parent of their own, which needs the same scale to match the
        // wagons.
        itemParent.Transform.LocalScale = train.LocalScale;
        // Three wagons at scale 1 move 196 to the right and not down. Seven at a scale of 0.75
        // would move 147 to the left and 50 down.
        train.AnchoredPosition = new Vector2((WagonsOnScreen - count) * WagonDistance / 2 * scale, RailHeight * (1 - scale));

        targetObjArr = [.. wagons.Take(count).Select((wagon, i) => new TargetObjData { obj = wagon, index = i })];
        for (int i = 0; i < count; i++)
        {
            wagons[i].setVisible(true);
            // The homes are spread evenly around the middle: five at scale 1 lie at -392, -196, 0,
            // 196 and 392.
            Vector3 home = choicePosTransParent.Transform.ToWorldPoint(new Vector3((i - (count - 1) / 2f) * WagonDistance * scale, 0, 0));
            SetChoiceItem(choiceItems[i], i < items.Count ? items[i] : Copy(itemTemplate, itemParent.Transform), home);
        }
    }

    void AddWagon()
    {
        SceneObject last = targetParent.getChildren()[^1], wagon = Copy(last, targetParent.Transform);
        // The copy is already counted, so the one made after five wagons is number 6.
        string number = targetParent.Transform.ChildCount.ToString(CultureInfo.InvariantCulture);
        wagon.Name = "Wagon" + number;
        wagon.getChildByName("Number").Get<Text>().Value = number;
        wagon.Rect.AnchoredPosition = last.Rect.AnchoredPosition + new Vector2(WagonDistance, 0);
    }

    void SetChoiceItem(ChoiceItem choice, SceneObject item, Vector3 home)
    {
        (choice.item, choice.home) = (item, home);
        item.Name = "Item" + choice.id;
        // A reused picture may still be sliding or driving off, and that tween would pull it away
        // from its new home.
        Tween.Kill(item.Transform);
        item.Transform.LocalScale = Vector3.one;
        item.Transform.LocalEulerAngles = Vector3.zero;
        item.Transform.Position = home;
        item.setVisible(true);
        LiteracyMaterial.LoadFitted(choice.imgUrl, item.getChildByName("Image").Get<Image>());
        ClickListener.Get(item).onClick = _ => Tap(choice);
        DragListener drag = DragListener.Get(item);
        // The carried picture becomes the last among its siblings, so it is not covered by them.
        drag.onBeginDrag = _ => item.Transform.SetLast();
        drag.onDrag = _ => Carry(choice);
        drag.onEndDrag = _ => Drop(choice);
    }

    // Playing and pausing

    protected override void _BranchPause() => AudioManager.Instance.StopMp3();

    protected override void OnFrame()
    {
        // Neither a pause nor the departure counts as playing time.
        if (IsOpen) totalTime += Time.Delta;
    }

    void Tap(ChoiceItem choice)
    {
        if (!IsOpen || isDragged) return;
        // A running slide is brought to its end first; otherwise the shake would start from a
        // point halfway.
        Tween.Complete(choice.item.Transform);
        Tween.ShakePosition(choice.item.Transform, 0.5f, new Vector3(1, 1, 0));
        if (choice.audio_url != "") AudioManager.Instance.PlayAnswerMdMp3(choice.audio_url, true);
    }

    // Carrying

    Vector3 PlaceOf(ChoiceItem choice) =>
        choice.isDragLayup ? targetObjArr[choice.currentSelect].obj.getChildByName("Load").Transform.Position : choice.home;

    void Carry(ChoiceItem choice)
    {
        Transform item = choice.item.Transform;
        if (!IsOpen)
        {
            // A picture caught by a pause or the departure goes back to where it was last laid,
            // and its record stays unchanged.
            item.Position = PlaceOf(choice);
            return;
        }
        isDragged = true;
        if (!UiSpace.ScreenToWorld(Rect, DragListener.pointEventData.Position, DragListener.pointEventData.PressCamera, out Vector3 finger))
            return;
        // The slide of an earlier Lay would work against the finger.
        Tween.Kill(item);
        // It stands on the finger.
        item.Position = finger + Vector3.up * (choice.item.Rect.Size.y / 2 * item.WorldScale.y);
    }

    void Drop(ChoiceItem choice)
    {
        // Cleared before the check, so a drag that ends in a pause does not block later taps.
        isDragged = false;
        if (!IsOpen)
        {
            choice.item.Transform.Position = PlaceOf(choice);
            return;
        }
        Vector2 drop = WorldToUIPos(choice.item.Transform.Position);
        TargetObjData wagon = Array.Find(targetObjArr, target => IsHit(target.obj.Rect, drop));
        // Beside all wagons the picture goes home and its old wagon becomes free.
        if (wagon == null) Lay(choice, -1);
        else LayOn(choice, wagon);
        // Checked after each drop, so changing places on a full train brings the cheer again.
        bool isComplete = Array.TrueForAll(choiceItems, item => item.isDragLayup);
        startTrainTipObj.setVisible(isComplete);
        if (!isComplete) return;
        companion.Cheer();
        AudioManager.Instance.Play(completionSound);
    }

    /// <summary>In units of the canvas, from the middle of the screen.</summary>
    Vector2 WorldToUIPos(Vector3 world)
    {
        Vector3 place = Rect.ToLocalPoint(world);
        return new Vector2(place.x, place.y);
    }

    /// <summary>A wagon's own place lies a quarter of its width to the right of its middle.</summary>
    bool IsHit(UiRect wagon, Vector2 drop)
    {
        // The size of the wagon does not include the scale of the train, while the places are in
        // canvas units.
        Vector2 place = WorldToUIPos(wagon.Position), size = wagon.Size * train.LocalScale.x;
        // With a width of 200 at scale 1 and place.x 100, the middle is 50 and a drop hits between
        // -50 and 150, both ends excluded.
        return MathF.Abs(drop.x - (place.x - 0.25f * size.x)) < 0.5f * size.x && MathF.Abs(drop.y - place.y) < 0.5f * size.y;
    }

    /// <summary>Who lay there changes places with the new one, or goes home when that one comes from home.</summary>
    void LayOn(ChoiceItem choice, TargetObjData wagon)
    {
        // Read before anything moves, as Lay overwrites it. If A comes from wagon 0 to B on wagon
        // 2, B goes to 0 and A to 2; if A comes from home, before is -1 and B goes home.
        int before = choice.currentSelect, other = wagon.layIndex;
        if (other >= 0 && choiceItems[other] != choice) Lay(choiceItems[other], before);
        Lay(choice, wagon.index);
    }

    void Lay(ChoiceItem choice, int wagon)
    {
        int index = Array.IndexOf(choiceItems, choice);
        // The old wagon is freed first, so a picture never stands on two; a wagon of -1 means
        // home.
        foreach (TargetObjData target in targetObjArr) if (target.layIndex == index) target.layIndex = -1;
        choice.currentSelect = wagon;
        if (wagon >= 0) targetObjArr[wagon].layIndex = index;
        Tween.Kill(choice.item.Transform);
        Tween.Move(choice.item.Transform, PlaceOf(choice), SlideTime);
    }

    // The end

    void OnGameEnd()
    {
        if (Array.Exists(choiceItems, item => !item.isDragLayup))
        {
            PanelManager.ShowToast(1, "请将所有图片进行排序~");
            return;
        }
        // Set before all else: from here on IsOpen is false, so a second tap on the button or a
        // drag changes nothing.
        isLeaving = true;
        if (mode == 0) PostToServer();
        DriveOff();
        // A lesson closes the game with its result, and the child wants to see the train leave.
        After(DepartureTime, () => _onResultCallback(0, 0, 0, 0, choiceItems.Length, 0, GetResultData(), "", -1, 0));
    }

    void DriveOff()
    {
        startTrainTipObj.setVisible(false);
        AudioManager.Instance.Play(departureSound);
        // The pictures are not children of the train, so they get the same time and ease to stay
        // on their wagons. Their distance is local: at a scale of 0.75 it is 2000, which again
        // makes 1500 on the canvas.
        foreach (ChoiceItem choice in choiceItems)
            Tween.MoveLocal(choice.item.Transform,
                choice.item.Transform.LocalPosition - new Vector3(1500 / train.LocalScale.x, 0), DepartureTime)
                .SetEase(Ease.InQuad);
        Tween.MoveAnchoredX(train, train.AnchoredPosition.x - 1500, DepartureTime).SetEase(Ease.InQuad);
    }

    void PostToServer() => GameDataUnUploadManager.Get("courses/basic_literacy/", new()
    {
        ["lesson_id"] = LessonData.Instance.getCurrentLessonId(),
        ["course_id"] = LessonData.Instance.getCourserId(),
        ["score_type"] = "game",
        ["material_id"] = material_id.ToString(CultureInfo.InvariantCulture),
        ["game_type"] = GameType.ToString(CultureInfo.InvariantCulture),
        ["user_id"] = UserHelper.Instance.UID,
        // The places from 1, between the two ends of the row.
        ["choose_list"] = string.Join(',', [0, .. choiceItems.Select(item => item.currentSelect + 1), choiceItems.Length + 1]),
    });

    /// <summary>
    /// Here the wagons count from 0, unlike in choose_list.
    /// </summary>
    string GetResultData() =>
        LiteracyMaterial.Result(totalTime, GameType, gameId, mode, choiceItems.Select(item => item.currentSelect)).ToJsonString();
}
