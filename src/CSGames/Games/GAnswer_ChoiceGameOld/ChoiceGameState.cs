namespace CSGames;

/// <summary>A question on the stage: its topic, its options, and how far the child is with it.</summary>
public sealed class ChoiceGameState : Component
{
    // Set by the template
    [TemplateField] SceneObject fourOptions, threeOptions, twoOptions, twoOptionsBeside, mainPart;
    [TemplateField] Text requestText, mainText;
    [TemplateField] Image requestPicture, mainPicture;
    [TemplateField] ChoiceGameNextCustom verdict;
    [TemplateField] ChoiceGameAudioPlay mainSound;
    [TemplateField] choiceGameAud topicVoice, topicMainVoice;
    /// <summary>The request moves here when it stands alone.</summary>
    [TemplateField] Vector2 requestAlone;

    /// <summary>1 once the question was answered right.</summary>
    public int state;
    public string topic_question_voiceurl = "", topic_main_voiceurl = "", topic_voiceurl = "";
    /// <summary>Of the options A and B; "0" where there is none.</summary>
    public List<string> option_voiceurlArr = ["0", "0"];
    public int[] randomArr = new int[2];
    /// <summary>The verdict on the latest drop.</summary>
    [NotCopied] public bool isRight;

    SceneObject group;

    public ChoiceGameNextCustom Verdict => verdict;
    public choiceGameAud Voice => topicVoice;
    public IEnumerable<SceneObject> Slots => group.getChildren();

    static string PathOf(string url) => ChoiceGameCtrl.URLtoLessonPath(url, false);

    public void Fill(ChoiceGameData.Question question)
    {
        ShowTopic(question);
        group = question.Options.Length switch { 4 => fourOptions, 3 => threeOptions, _ => question.Direction == 1 ? twoOptionsBeside : twoOptions };
        group.setVisible(true);
        List<SceneObject> slots = [.. Slots];
        for (int i = 0; i < slots.Count; i++) slots[i].getChildren()[0].Get<ChoiceGameDrag>().Fill(question.Options[i]);
        slots[question.Answer].Name = slots[question.Answer].getChildren()[0].Name = ChoiceGameDrag.RightName;
        Shuffle(slots);
    }

    void ShowTopic(ChoiceGameData.Question question)
    {
        Show(question.Topic_Resqust, requestText, requestPicture, null);
        Show(question.Topic_Main, mainText, mainPicture, mainSound.Object);
        if (question.Topic_Main == "")
        {
            mainPart.setVisible(false);
            requestText.Rect.AnchoredPosition = requestPicture.Rect.AnchoredPosition = requestAlone;
        }
        if (MediaText.KindOf(question.Topic_Main) == MediaKind.Sound) topic_question_voiceurl = PathOf(question.Topic_Main);
        if (MediaText.KindOf(question.Topic_Main_Voice) == MediaKind.Sound) topic_main_voiceurl = PathOf(question.Topic_Main_Voice);
        if (MediaText.KindOf(question.Topic_Voice) == MediaKind.Sound) topic_voiceurl = PathOf(question.Topic_Voice);
        topicVoice.Object.setVisible(topic_voiceurl != "");
        topicMainVoice.Object.setVisible(topic_main_voiceurl != "");
        option_voiceurlArr = [question.AClip == "" ? "0" : PathOf(question.AClip), question.BClip == "" ? "0" : PathOf(question.BClip)];
    }

    /// <summary>As a text, a picture or a sound; without a place for sounds these are texts.</summary>
    public static void Show(string content, Text words, Image picture, SceneObject sound)
    {
        MediaKind kind = MediaText.KindOf(content);
        if (kind == MediaKind.Sound && sound == null) kind = MediaKind.Words;
        words.Object.setVisible(kind == MediaKind.Words);
        picture.Object.setVisible(kind == MediaKind.Picture);
        if (sound != null) sound.setVisible(kind == MediaKind.Sound);
        if (kind == MediaKind.Words) words.Value = content;
        else if (kind == MediaKind.Picture) ImageLoader.Instance.LoadImage(PathOf(content), picture);
    }

    /// <summary>The slots change places. Where there are two, A stays on the left.</summary>
    void Shuffle(List<SceneObject> slots)
    {
        Vector3[] places = [.. slots.Select(slot => slot.Transform.LocalPosition)];
        List<int> random = RandomDraw.Order(slots.Count);
        for (int i = 0; i < slots.Count; i++) slots[i].Transform.LocalPosition = places[random[i]];
        randomArr = [random[0], random[1]];
        if (slots.Count != 2) return;
        Vector3 first = slots[0].Transform.LocalPosition;
        bool isSwapped = first.x > 0 || first.y < -400;
        slots[0].getChildren()[0].Get<ChoiceGameDrag>().ShowLetter(isSwapped ? "B" : "A");
        slots[1].getChildren()[0].Get<ChoiceGameDrag>().ShowLetter(isSwapped ? "A" : "B");
    }
}
