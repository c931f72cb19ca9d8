namespace CSGames;

// How a question is asked and judged.
public abstract partial class ZAZEGoHomeBase
{
    void StartAnswer()
    {
        if (QuestionCount == 0) ShowMessage("还没有题目哦", plainColor);
        else if (QuestionCount < LongRoad) ShowQueIndex();
        else ShowAllMap();
    }

    void ShowAllMap() => ScrollTo(1, 2).Loops(2, LoopKind.ThereAndBack).OnEnd(ShowQueIndex);

    Tween ScrollTo(float part, float seconds) =>
        Tween.Value(
            () => scrollRoad.NormalizedPosition.x, x => scrollRoad.NormalizedPosition = new Vector2(x, 0), part, seconds,
            scrollRoad)
            .SetId(this);

    protected void ShowQueIndex()
    {
        log("当前题目 : " + _curQueIndex);
        _curListSelect = curZAZEGoHomeData.selectList[_curQueIndex - 1];
        ReadTopic();
        scrollRoad.Horizontal = true;
        Option[] options = _curListSelect.options ?? [];
        List<SceneObject> cells = [];
        for (int i = 0; i < options.Length; i++) cells.Add(AddOption(options[i], i));
        board.Open(cells, HasQuestionSound);
    }

    bool HasQuestionSound => !string.IsNullOrEmpty(_curListSelect?.question);

    void ReadTopic()
    {
        buttonReplay.setVisible(HasQuestionSound);
        isQuestionCut = HasQuestionSound && !IsInputOpen;
        if (HasQuestionSound && IsInputOpen) PlayQuestion();
        else log("没有题干音频");
    }

    void PlayQuestion() => replayBtnAni.Say(LessonUtil.SourceOf(_curListSelect.question));

    void OnReplay()
    {
        if (_curQueIndex > QuestionCount) ShowMessage("答题结束了哦", plainColor);
        else if (HasQuestionSound) PlayQuestion();
        else log("没有题干音频");
    }

    SceneObject AddOption(Option option, int index)
    {
        SceneObject cell = Copy(buttonOptionCell, buttonOptionCell.Transform.Parent);
        SceneObject picture = cell.getChildByName("Image");
        SceneObject sound = cell.getChildByName("ToggleAudioPlay");
        cell.Name = "Option" + index;
        cell.setVisible(true);
        PushBuffer(cell);
        cell.Get<Button>().Clicked.Add(() => OnOption(cell));
        cell.Transform.Parent.Get<GridLayout>().CellSize = new Vector2(option.type == Option.Picture ? 300 : 200, 150);
        switch (option.type)
        {
            case Option.Audio:
                cell.getChildByName("Letter").setVisible(true);
                picture.setVisible(true);
                picture.Get<Image>().Enabled = false;
                picture.getChildByName("Text").setText(NunberToChar(index + 1));
                sound.Get<Toggle>().Group = cell.Transform.Parent.Get<ToggleGroup>();
                sound.setVisible(true);
                sound.Name = index.ToString(System.Globalization.CultureInfo.InvariantCulture);
                ListenTo(sound, LessonUtil.SourceOf(option.option));
                break;
            case Option.Picture:
                picture.setVisible(true);
                Image shown = picture.Get<Image>();
                ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(option.option), shown, false, () =>
                {
                    if (shown.Sprite.Pixels.width >= 3.5f * shown.Sprite.Pixels.height) board.Widen(_curListSelect.options.Length);
                });
                break;
            case Option.Words:
                cell.GetInChildren<Text>().Value = option.option;
                break;
        }
        return cell;
    }

    public static string NunberToChar(int number) => number is >= 1 and <= 36 ? ((char)(number + 64)).ToString() : "数字不在转换范围内";

    // Judging

    protected virtual void OnOption(SceneObject button)
    {
        curOptionButton = button;
        int chosen = int.Parse(button.Name["Option".Length..], System.Globalization.CultureInfo.InvariantCulture);
        bool isRight = LookAlikes.IsRight(chosen, _curListSelect.answer, [.. _curListSelect.options.Select(option => option.option ?? "")]);
        dictQueList[_curQueIndex] = new() { [isRight] = _curListSelect };
        ShowAnswerState(isRight);
        replayBtnAni.Stop();
        if (!isRight) return;
        if (audioClipRightEffects.Length > 0)
            Object.GetOrAdd<AudioSource>().PlayOnce(audioClipRightEffects[RandomSource.Range(0, audioClipRightEffects.Length)]);
        scrollRoad.Horizontal = false;
        ClearBuffer("Option");
        board.Close();
    }

    void ShowAnswerState(bool isRight)
    {
        ShowMessage(isRight ? "回答正确" : "回答错误", isRight ? rightColor : wrongColor);
        if (!isRight)
        {
            AnswerMiss();
            return;
        }
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Right);
        ShowScore(score + timeAddScore);
        _curQueIndex++;
        SpawnStone(_curQueIndex - 1, _curQueIndex > QuestionCount ? AnswerOver : WalkOn);
    }

    void AnswerMiss()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Wrong);
        Missed();
        Tween.Complete(curOptionButton.Transform);
        Tween.ShakeScale(curOptionButton.Transform, 0.1f, Vector3.one);
    }
}
