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
    /// <summary>So much wider becomes the place of a wide picture, and so much narrower the request.</summary>
    [TemplateField] float widerMain, narrowerRequest;
    /// <summary>So far does the speaker of the main prompt reach into the request.</summary>
    [TemplateField] float voiceInRequest;

    /// <summary>1 once the question was answered right.</summary>
    public int state;
    public string topic_question_voiceurl = "", topic_main_voiceurl = "", topic_voiceurl = "";
    /// <summary>Of the options A and B; "0" where there is none.</summary>
    public List<string> option_voiceurlArr = ["0", "0"];
    public int[] randomArr = new int[2];

    SceneObject group;
    string[] options = [], sounds = [];
    int answer;

    public ChoiceGameNextCustom Verdict => verdict;
    public choiceGameAud Voice => topicVoice;
    public IEnumerable<SceneObject> Slots => group.getChildren();

    static string PathOf(string url) => ChoiceGameCtrl.URLtoLessonPath(url, false);

    public bool IsRight(SceneObject slot) => LookAlikes.IsRight(slot.Transform.SiblingIndex, answer, options, sounds);

    public void ParseData(ChoiceGameData data, int i)
    {
        ShowTopic(data, i);
        group = data.OptionCount[i] switch
        {
            4 => fourOptions,
            3 => threeOptions,
            _ => data.Direction[i] == 1 ? twoOptionsBeside : twoOptions,
        };
        group.setVisible(true);
        List<SceneObject> slots = [.. Slots];
        options = new[] { data.OptionA[i], data.OptionB[i], data.OptionC[i], data.OptionD[i] }[..slots.Count];
        sounds = new[] { data.AClip[i], data.BClip[i], "", "" }[..slots.Count];
        for (int k = 0; k < slots.Count; k++) slots[k].getChildren()[0].Get<ChoiceGameDrag>().Fill(options[k]);
        answer = int.Parse(data.Answer[i], System.Globalization.CultureInfo.InvariantCulture);
        SceneObject right = slots[answer];
        right.Name = right.getChildren()[0].Name = ChoiceGameDrag.RightName;
        RandomPos(slots);
    }

    void ShowTopic(ChoiceGameData data, int i)
    {
        Show(data.Topic_Resqust[i], requestText, requestPicture, null);
        Show(data.Topic_Main[i], mainText, mainPicture, mainSound.Object, Widen);
        if (data.Topic_Main[i] == "")
        {
            mainPart.setVisible(false);
            requestText.Rect.AnchoredPosition = requestPicture.Rect.AnchoredPosition = requestAlone;
        }
        (topic_question_voiceurl, topic_main_voiceurl, topic_voiceurl) =
            (SoundOf(data.Topic_Main[i]), SoundOf(data.Topic_Main_Voice[i]), SoundOf(data.Topic_Voice[i]));
        topicVoice.Object.setVisible(topic_voiceurl != "");
        topicMainVoice.Object.setVisible(topic_main_voiceurl != "");
        // Words that fill their place stay clear of the speaker in the corner, as a measure does.
        if (topic_voiceurl != "") MoveEnds(mainText.Rect, narrowerRequest - widerMain, 0);
        if (topic_main_voiceurl != "" && data.Topic_Main[i] != "") MoveEndsOfRequest(0, -voiceInRequest);
        option_voiceurlArr = [data.AClip[i] == "" ? "0" : PathOf(data.AClip[i]), data.BClip[i] == "" ? "0" : PathOf(data.BClip[i])];
    }

    /// <summary>A measure has to be read. It stays clear of the speaker in the corner.</summary>
    void Widen()
    {
        Vector2 picture = mainPicture.Sprite.Pixels.Size;
        if (picture.x <= 2 * picture.y) return;
        MoveEnds(mainPart.Rect, narrowerRequest - widerMain, narrowerRequest);
        MoveEndsOfRequest(narrowerRequest, 0);
    }

    void MoveEndsOfRequest(float left, float right)
    {
        MoveEnds(requestText.Rect, left, right);
        MoveEnds(requestPicture.Rect, left, right);
    }

    static void MoveEnds(UiRect part, float left, float right)
    {
        part.OffsetMin += new Vector2(left, 0);
        part.OffsetMax += new Vector2(right, 0);
    }

    static string SoundOf(string content) => MediaText.KindOf(content) == MediaKind.Sound ? PathOf(content) : "";

    /// <summary>As a text, a picture or a sound; without a place for sounds these are texts.</summary>
    /// <param name="shown">The picture has come.</param>
    public static void Show(string content, Text words, Image picture, SceneObject sound, Action shown = null)
    {
        MediaKind kind = MediaText.KindOf(content);
        if (kind == MediaKind.Sound && sound == null) kind = MediaKind.Words;
        words.Object.setVisible(kind == MediaKind.Words);
        picture.Object.setVisible(kind == MediaKind.Picture);
        if (sound != null) sound.setVisible(kind == MediaKind.Sound);
        if (kind == MediaKind.Words) words.Value = content;
        else if (kind == MediaKind.Picture) ImageLoader.Instance.LoadImage(PathOf(content), picture, false, shown);
    }

    /// <summary>The slots change places. Where there are two, A stays on the left.</summary>
    void RandomPos(List<SceneObject> slots)
    {
        Vector3[] places = [.. slots.Select(slot => slot.Transform.LocalPosition)];
        List<int> random = LittleGameBase.GetRandom(0, true, slots.Count - 1, true, slots.Count, ChoiceGameCtrl.instance.rm, false);
        for (int i = 0; i < slots.Count; i++) slots[i].Transform.LocalPosition = places[random[i]];
        randomArr = [random[0], random[1]];
        if (slots.Count != 2) return;
        Vector3 first = slots[0].Transform.LocalPosition;
        bool isSwapped = first.x > 0 || first.y < -400;
        slots[0].getChildren()[0].Get<ChoiceGameDrag>().ShowLetter(isSwapped ? "B" : "A");
        slots[1].getChildren()[0].Get<ChoiceGameDrag>().ShowLetter(isSwapped ? "A" : "B");
    }
}
