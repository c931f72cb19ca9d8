namespace CSGames;

/// <summary>Pianists count their fingers from the thumb. Two hats with a number come at a time, one for that finger of each hand.</summary>
public sealed class KnowFingering : KeyboardLesson
{
    const float SlideTime = 0.5f, TimeToLook = 1.5f, WornSize = 0.8f;

    /// <summary>The numbers that still come, counted from 0.</summary>
    readonly List<int> _curOptions = [];
    readonly List<PointerHit> hits = [];
    int _curRightHatIndex;
    SceneObject leftHand, rightHand, hats, resultPanel;

    protected override void OnCreated()
    {
        base.OnCreated();
        SceneObject area = background.getChildByName("GameArea");
        leftHand = area.getChildByName("Hands/LeftHand");
        rightHand = area.getChildByName("Hands/RightHand");
        hats = area.getChildByName("Hats");
        resultPanel = background.getChildByName("PanelWidget/ResultPanel");
    }

    protected override void _InitData(JsonNode node)
    {
        BeginRound(node);
        DropWaits(Leave);
        resultPanel.Active = false;
        _curRightHatIndex = 0;
        _curOptions.Clear();
        // Each finger has one hat.
        IEnumerable<int> fingers = GameMaterial.EntryOf(node).At(0).At("options").Items().Select(number => number.AsInt() - 1);
        _curOptions.AddRange(fingers.Where(finger => finger >= 0 && finger < hats.Transform.ChildCount).Distinct());
        if (_curOptions.Count == 0) throw new InvalidDataException("The material asks for no finger.");
        foreach (SceneObject pair in hats.GetChilds())
        {
            pair.Active = false;
            foreach (SceneObject hat in pair.GetChilds()) PutBack(hat);
        }
        ShowNextHat();
        BranchPause();
    }

    void PutBack(SceneObject hat)
    {
        Tween.Kill(hat.Transform);
        hat.Rect.AnchoredPosition = Vector2.zero;
        hat.Transform.LocalScale = Vector3.one;
        hat.Transform.LocalEulerAngles = Vector3.zero;
        hat.Get<Image>().CatchesPointer = true;
        hat.GetOrAdd<Carried>().Dropped = pointer => Drop(hat, pointer);
    }

    void ShowNextHat()
    {
        SceneObject pair = hats.Transform.Child(_curOptions[0]).Object;
        pair.Active = true;
        pair.Transform.LocalScale = new Vector3(0.4f, 0.4f, 1);
        Tween.Scale(pair.Transform, Vector3.one, 0.3f).SetEase(Ease.OutBack);
    }

    protected override void _BranchPlay() => OpenInput(true);
    protected override void _BranchPause() => OpenInput(false);

    protected override void _BranchBack()
    {
        AudioManager.Instance.StopMp3();
        OpenInput(false);
        log("释放完毕");
    }

    // Hats

    void Drop(SceneObject hat, PointerEvent pointer)
    {
        int number = hat.Transform.Parent.SiblingIndex;
        SceneObject finger = (hat.Name == "left" ? leftHand : rightHand).Transform.Child(number).Object;
        if (!IsInputOpen || !Judge(pointer, finger))
        {
            // A pause that takes the hat out of the child's hand is no mistake, nor is a mere touch.
            if (IsInputOpen && !Carried.IsTouch(pointer.Position - pointer.PressPosition)) AnswerWrong();
            Tween.MoveAnchored(hat.Rect, Vector2.zero, SlideTime).SetEase(Ease.OutQuad);
            return;
        }
        AnswerRight();
        PutOn(hat, finger.Transform);
        if (++_curRightHatIndex == 2) EndPair(number);
    }

    bool Judge(PointerEvent pointer, SceneObject finger)
    {
        hits.Clear();
        PointerDispatcher.Current.CastAll(pointer.Position, hits);
        Transform target = finger.Transform.Child(0);
        return hits.Any(hit => hit.Object.Transform == target || (target.ChildCount > 0 && hit.Object.Transform == target.Child(0)));
    }

    static void PutOn(SceneObject hat, Transform finger)
    {
        Tween.Kill(hat.Transform);
        hat.Get<Image>().CatchesPointer = false;
        hat.Transform.Position = finger.Position;
        hat.Transform.Rotation = finger.Rotation;
        hat.Transform.LocalScale = new Vector3(WornSize, WornSize, WornSize);
        Tween.PunchScale(hat.Transform, new Vector3(0.2f, 0.2f, 0), 0.3f, 4)
            .OnEnd(() => hat.Transform.LocalScale = new Vector3(WornSize, WornSize, WornSize));
    }

    void EndPair(int number)
    {
        _curRightHatIndex = 0;
        _curOptions.Remove(number);
        if (_curOptions.Count == 0) GameOver();
        else PostGameResultToServer(false, () =>
        {
            level = 0;
            ShowNextHat();
        });
    }

    void GameOver()
    {
        logError("游戏结束");
        After(TimeToLook, Leave);
    }

    void Leave()
    {
        BranchBack();
        PostGameResultToServer(true, null);
    }
}
