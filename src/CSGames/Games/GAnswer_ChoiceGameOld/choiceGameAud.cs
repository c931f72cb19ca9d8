namespace CSGames;

/// <summary>A spoken prompt. The topic's is read out when the question comes, and then the options; the main one waits for a tap.</summary>
public sealed class choiceGameAud : Component, IPointerClick
{
    [TemplateField] bool isMain;

    /// <summary>The prompt was read since the question came.</summary>
    [NotCopied] public bool isplay;

    /// <summary>The options that are still to be read out.</summary>
    readonly Queue<string> reading = new();

    /// <summary>Of the question on the stage.</summary>
    public static choiceGameAud instance => Game?.Open?.Voice;

    static ChoiceGameCtrl Game => ChoiceGameCtrl.instance;

    ChoiceGameState question => Object.GetInParents<ChoiceGameState>();

    public void OnPointerClick(PointerEvent e) => Play();

    public void Play()
    {
        if (!Game.isPause && isMain) Speak(question.topic_main_voiceurl, null);
    }

    /// <summary>The game was paused or goes on.</summary>
    public void PlayStatusChanged()
    {
        if (Game.isPause)
        {
            Game.audio.Stop();
            if (isplay) AudioManager.Instance.StopMp3();
        }
        else if (!isplay && !AudioManager.Instance.isPlaying && question.topic_voiceurl != "")
        {
            isplay = true;
            Speak(question.topic_voiceurl, ReadOptions);
        }
        else if (!AudioManager.Instance.isPlaying) ReadOn();
    }

    /// <summary>After an advance: the prompt without the options.</summary>
    public void ReadPrompt()
    {
        if (question.topic_voiceurl != "") Speak(question.topic_voiceurl, null);
    }

    void Speak(string path, Action then)
    {
        PlayBtnVoice waves = Get<PlayBtnVoice>();
        AudioManager.Instance.PlayMp3(path, null, () =>
        {
            if (waves != null) waves.Stop();
            then?.Invoke();
        });
        waves.Play();
    }

    /// <summary>"A", its sound, "B", its sound. A prompt that a pause has cut off is read once more before them.</summary>
    void ReadOptions()
    {
        if (Game == null || Game.isPause)
        {
            isplay = false;
            return;
        }
        string letters = Platform.PackagedFolder + "/mp3/Game/ChoiceGame/";
        reading.Clear();
        if (question.option_voiceurlArr[0] == "0") return;
        for (int i = 0; i < 2; i++)
        {
            int option = question.randomArr[i];
            if (option > 1 || question.option_voiceurlArr[option] == "0") continue;
            reading.Enqueue(letters + (i == 0 ? "A.mp3" : "B.mp3"));
            reading.Enqueue(question.option_voiceurlArr[option]);
        }
        ReadOn();
    }

    /// <summary>An answer ends the reading. What a pause cuts off is read when the game goes on.</summary>
    void ReadOn()
    {
        if (this == null || Game == null || Game.isPause) return;
        if (!Game.isDrag || !question.IsRunning) reading.Clear();
        if (!reading.TryPeek(out string path)) return;
        AudioManager.Instance.PlayMp3(path, null, () =>
        {
            if (Game != null && !Game.isPause) reading.TryDequeue(out _);
            ReadOn();
        });
    }
}
