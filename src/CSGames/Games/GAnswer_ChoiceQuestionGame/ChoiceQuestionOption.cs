namespace CSGames;

/// <summary>One of the two pictures on the stage. While it sounds, its frame glows and bars dance where its horn is.</summary>
public sealed class ChoiceQuestionOption : Component
{
    const float maxVolume = 1, minVolume = 0.5f, Beat = 0.5f;

    [TemplateField] SceneObject VolumeBg, ToReplay, OptionBg, choiceFrame;
    [TemplateField] CanvasGroup optionBox;
    [TemplateField] Image StemImg;

    [NotCopied] public InstrumentData Data { get; private set; }
    public Button Picture => OptionBg.Get<Button>();
    public Button Horn => ToReplay.Get<Button>();

    public void Show(InstrumentData data)
    {
        Data = data;
        ImageLoader.Instance.LoadImage(data.imgPath, StemImg);
        ShowSounding(false);
        ShowChosen(false);
        OptionBg.Transform.LocalScale = Vector3.zero;
        Tween.Scale(OptionBg.Transform, 1, 0.3f).SetEase(Ease.OutBack);
    }

    public void ShowChosen(bool isChosen) => choiceFrame.setVisible(isChosen);

    public void ShowSounding(bool isSounding)
    {
        VolumeBg.setVisible(isSounding);
        ToReplay.setVisible(!isSounding && Data.audioUrl != "");
        optionBox.Object.setVisible(isSounding);
        Tween.Kill(optionBox);
        List<SceneObject> bars = VolumeBg.getChildren();
        foreach (SceneObject bar in bars) Tween.Kill(bar.Transform);
        if (!isSounding) return;
        optionBox.Alpha = 1;
        Tween.Fade(optionBox, 0, Beat).Loops(-1, LoopKind.ThereAndBack);
        for (int i = 0; i < bars.Count; i++)
        {
            (float from, float to) = i == 1 ? (maxVolume, minVolume) : (minVolume, maxVolume);
            bars[i].Transform.LocalScale = new Vector3(1, from, 1);
            Tween.Scale(bars[i].Transform, new Vector3(1, to, 1), Beat).Loops(-1, LoopKind.ThereAndBack);
        }
    }

    public void Shake()
    {
        Tween.Complete(OptionBg.Transform);
        Tween.ShakeRotation(OptionBg.Transform, 1, new Vector3(8, 8, 8), 9);
    }
}
