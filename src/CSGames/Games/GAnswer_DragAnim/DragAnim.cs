using System.Collections;

namespace CSGames;

/// <summary>
/// A sound plays low, in the middle or high on the keyboard. The child carries the animal that belongs there on to its keys:
/// the hippo is low, the sheep in the middle, the bird high.
/// </summary>
public sealed class DragAnim : KeyboardLesson
{
    /// <summary>A picture of the dance stays for so many ticks of the animation.</summary>
    const int TicksPerPicture = 5;
    /// <summary>The feet of a carried animal are so far below the finger.</summary>
    const float FeetBelowFinger = 50;
    /// <summary>Seconds that an animal dances when its sound is missing.</summary>
    const float SilentDance = 2;

    /// <summary>An animal with the keys it belongs to.</summary>
    sealed class Animal
    {
        public string Keys;
        public int Register;
        /// <summary>Above the place of the keys, in world units.</summary>
        public float OffsetOnTablet, OffsetOnPhone;
        public SceneObject Object;
        public Image Picture, Area;
        public SpriteAnimation Dance;
        public Vector3 Start;
        /// <summary>What tells that it was carried to the wrong place.</summary>
        public Tween Shaking;
    }

    public SpriteAnimation animSheep, animHippo, animBird;
    public List<Sprite> animaSheep = [], animaHippo = [], animaBird = [];

    JsonNode _curJsonArray;
    int _curLessonGroup, _curAudioLevel;
    string _curAudioUrl = "";
    bool isDragCorrect, _isDanceing;
    Dictionary<string, AudioClip> _audioClipCache = [];
    readonly List<PointerHit> hits = [];
    Vector2 pressedAt;
    Animal hippo, sheep, bird;
    Animal[] animals;
    AudioSource player;
    Button replayButton;
    PlayBtnVoice speaker;
    Routine question, ending;

    int QuestionCount => _curJsonArray.Items().Count();

    protected override void OnCreated()
    {
        base.OnCreated();
        Init();
    }

    protected override void OnLeft() => isDragCorrect = false;

    void Init()
    {
        replayButton = background.getChildByName("PanelWidget/ButtonReplay").Get<Button>();
        speaker = replayButton.Get<PlayBtnVoice>();
        sheep = Meet("sheep", "alto", 1, 1.5f, 2, animSheep, animaSheep);
        hippo = Meet("hippo", "bass", 0, 1.2f, 1.8f, animHippo, animaHippo);
        bird = Meet("bird", "high", 2, 1.8f, 2.3f, animBird, animaBird);
        animals = [sheep, hippo, bird];
        for (int i = 0; i < animals.Length; i++) Liveliness.Breathe(animals[i].Object.Transform, 0.8f + i * 0.13f);
    }

    Animal Meet(string name, string keys, int register, float onTablet, float onPhone, SpriteAnimation dance, List<Sprite> pictures)
    {
        SceneObject o = background.getChildByName("GameArea/Anims/" + name);
        dance.isLoop = true;
        dance.frameRate = 50;
        dance.Init([.. pictures.SelectMany(p => Enumerable.Repeat(p, TicksPerPicture))]);
        return new()
        {
            Keys = keys,
            Register = register,
            OffsetOnTablet = onTablet,
            OffsetOnPhone = onPhone,
            Object = o,
            Picture = o.Get<Image>(),
            Dance = dance,
            Area = background.getChildByName($"GameArea/Piano/{keys}Area").Get<Image>(),
            Start = o.Transform.LocalPosition,
        };
    }

    // Setting up

    protected override void _InitData(JsonNode node)
    {
        BeginRound(node);
        InitViewData(node);
        InitEvent();
        _BranchPause();
    }

    void InitViewData(JsonNode node)
    {
        DropWaits(GameOver);
        StopAllRoutines();
        _isDanceing = isDragCorrect = false;
        replayButton.Interactable = true;
        _curLessonGroup = 0;
        if (player != null) player.Clip = null;
        _curJsonArray = GameMaterial.EntryOf(node);
        if (QuestionCount == 0) throw new InvalidDataException("The material has no question.");
        SetAnimLessGroup(0);
    }

    void InitEvent()
    {
        foreach (Animal animal in animals)
        {
            UIEventListener listener = UIEventListener.Get(animal.Object, false);
            listener.onDown = _ => Lift(animal);
            listener.onDrag = _ => Carry(animal);
            listener.onEndDrag = _ => Drop(animal);
        }
        replayButton.Clicked.RemoveAll();
        replayButton.Clicked.Add(() => PlayQuestion(speaker.Stop));
    }

    void SetAnimLessGroup(int index)
    {
        Reset();
        JsonNode audio = _curJsonArray.At(index).At("audios").At(0);
        _curAudioUrl = LessonUtil.URLtoLessonPath(audio.Text("audio"), false) ?? "";
        _curAudioLevel = audio.Int("audio_level");
        // A register may be asked for again after its animal was placed.
        foreach (Animal animal in animals.Where(a => a.Register == _curAudioLevel)) CallBack(animal);
    }

    /// <summary>Calls back those that are still to be placed. Who found his keys goes on dancing there.</summary>
    void Reset()
    {
        if (_curLessonGroup == 0) CallBack(hippo);
        if (_curLessonGroup < 2) CallBack(sheep);
        if (_curLessonGroup <= 2) CallBack(bird);
        _audioClipCache = [];
        if (player == null) player = Object.GetOrAdd<AudioSource>();
    }

    static void CallBack(Animal animal)
    {
        animal.Object.Transform.LocalPosition = animal.Start;
        animal.Dance.Stop();
        ShowDance(animal, false);
        animal.Area.Color = Color.white;
    }

    static void ShowDance(Animal animal, bool isDancing)
    {
        animal.Picture.Enabled = animal.Picture.CatchesPointer = !isDancing;
        animal.Dance.Object.setVisible(isDancing);
    }

    // Playing and pausing

    protected override void _BranchPlay()
    {
        OpenInput(true);
        if (_isDanceing) animals.First(a => a.Register == _curAudioLevel).Dance.Play();
        if (player.Clip != null) player.Play();
        else if (_curLessonGroup == 0 && !_isDanceing) PlayQuestion(speaker.Stop);
    }

    protected override void _BranchPause()
    {
        player.Pause();
        foreach (Animal animal in animals) animal.Dance.Pause();
        OpenInput(false);
    }

    protected override void _BranchBack()
    {
        Reset();
        player.Stop();
        player.Clip = null;
        foreach (Animal animal in animals) animal.Dance.Stop();
        StopRoutine(ending);
        OpenInput(false);
        log("释放完毕");
    }

    // Sound

    /// <summary>One that is still on its way no longer comes.</summary>
    void PlayQuestion(Action onEnd)
    {
        StopRoutine(question);
        question = StartRoutine(PlayLocalAudio(_curAudioUrl, onEnd));
    }

    IEnumerator PlayLocalAudio(string path, Action onEnd)
    {
        bool isKnown = _audioClipCache.TryGetValue(path, out AudioClip clip) && clip != null;
        if (!isKnown)
        {
            string error = null;
            bool isLoaded = false;
            var cache = _audioClipCache;
            SoundClips.Load(path, (loaded, fault) => (clip, error, isLoaded) = (loaded, fault, true));
            // In a pause it stays silent.
            yield return Wait.Until(() => isLoaded && IsInputOpen);
            if (clip == null)
            {
                logError("playLocalAudio________playLocalAudio failed" + error);
                // The animal dances without its sound, and the next question comes all the same.
                StopRoutine(ending);
                TimeEnd(SilentDance, onEnd);
                yield break;
            }
            cache[path] = clip;
            log("playLocalAudio Play");
        }
        StopRoutine(ending);
        player.Clip = clip;
        player.Play();
        // It moves when the child hears the sound again.
        if (isKnown) speaker.Play();
        TimeEnd(clip.Length, onEnd);
    }

    void TimeEnd(float seconds, Action onEnd)
    {
        if (onEnd != null) ending = StartRoutine(EndAfter(seconds, onEnd));
    }

    IEnumerator EndAfter(float seconds, Action onEnd)
    {
        yield return Unpaused(seconds);
        onEnd();
    }

    // Carrying

    void Lift(Animal animal)
    {
        pressedAt = Touches.PointerPosition;
        // It would pull the animal out of the child's hand.
        animal.Shaking?.Complete();
        animal.Object.Transform.SetLast();
    }

    void Carry(Animal animal)
    {
        if (isDragCorrect) return;
        // The animals stand in a rect that fills the screen.
        float unitsPerPixel = ((UiRect)animal.Object.Transform.Parent).Size.y / Platform.ScreenHeight;
        animal.Object.Rect.AnchoredPosition =
            (Touches.PointerPosition - new Vector2(Platform.ScreenWidth, Platform.ScreenHeight) / 2) * unitsPerPixel;
        animal.Area.Color = JudgePos(animal.Keys, out _) ? Color.Parse("#FFD84D") : Color.white;
    }

    /// <summary>
    /// Do the feet, or the finger, stand on something of that name? If not, the answer is false with what they stand on, if anything.
    /// </summary>
    bool JudgePos(string nameTest, out SceneObject hitObject)
    {
        hitObject = null;
        hits.Clear();
        PointerDispatcher.Current.CastAll(Touches.PointerPosition - new Vector2(0, FeetBelowFinger), hits);
        PointerDispatcher.Current.CastAll(Touches.PointerPosition, hits);
        foreach (PointerHit hit in hits)
        {
            if (hit.Object.Name is not ("sheep" or "hippo" or "bird")) hitObject = hit.Object;
            if (hit.Object.Name.Contains(nameTest)) return true;
        }
        return false;
    }

    void Drop(Animal animal)
    {
        if (isDragCorrect) return;
        bool isRight = JudgePos(animal.Keys, out SceneObject hitObject) && _curAudioLevel == animal.Register;
        bool isOnlyTouched = !isRight && Carried.IsTouch(Touches.PointerPosition - pressedAt);
        animal.Area.Color = Color.white;
        if (!IsInputOpen || isOnlyTouched)
        {
            // A pause that takes it out of the child's hand is no answer either.
            animal.Object.Transform.LocalPosition = animal.Start;
            return;
        }
        resultCall.dragNum++;
        if (isRight) Dance(animal, hitObject);
        else SendBack(animal, hitObject != null);
    }

    void Dance(Animal animal, SceneObject keys)
    {
        AddPoints();
        ShowDance(animal, true);
        animal.Object.Transform.Position =
            keys.Transform.Position + Vector3.up * (PlatformUtil._isIpad ? animal.OffsetOnTablet : animal.OffsetOnPhone);
        replayButton.Interactable = false;
        animal.Dance.Play();
        _isDanceing = isDragCorrect = true;
        PlayQuestion(QuestionEnd);
    }

    void SendBack(Animal animal, bool isHeard)
    {
        resultCall.wrongNum++;
        level++;
        if (isHeard) AudioManager.Instance.PlayMp3(Platform.PackagedFolder + WrongSound);
        animal.Object.Transform.LocalPosition = animal.Start;
        animal.Shaking = Liveliness.Shake(animal.Object.Transform);
    }

    // From question to question

    void QuestionEnd()
    {
        speaker.Stop();
        _isDanceing = false;
        replayButton.Interactable = true;
        _curLessonGroup++;
        if (_curLessonGroup >= QuestionCount)
        {
            After(1, GameOver);
            return;
        }
        SetAnimLessGroup(_curLessonGroup);
        PostGameResultToServer(false, () =>
        {
            isDragCorrect = false;
            level = 0;
            PlayQuestion(() =>
            {
                speaker.Stop();
                // Who guesses before having heard it all is forgiven.
                level = 0;
            });
        });
    }

    void GameOver()
    {
        resultCall.percentage = (int)Math.Round((1 - resultCall.wrongNum / (double)resultCall.dragNum) * 100);
        BranchBack();
        PostGameResultToServer(true, null);
    }
}
