using System.Globalization;

namespace CSGames;

/// <summary>Little monsters come along the staff and stop above the cannon. Each is caught with the bullet of its note.</summary>
public sealed class BGTouch : BirdTask, IPointerDown
{
    /// <summary>Canvas units.</summary>
    const float BottomLine = 18, HalfSpace = 24, Stretch = 1.4f, NearestBird = 130, Entrance = 720, LeftEdge = -390, Muzzle = -120, btnSpace = 140;
    const float Approach = 0.6f, FlightTime = 0.2f, EndDelay = 1;
    const int HighDo = 8;
    static readonly string[] letters = ["", "c", "d", "e", "f", "g", "a", "b", "gc"];

    [TemplateField] SceneObject bird, barLine;
    [TemplateField] UiRect strip;
    [TemplateField] Image bulletEye, bulletObj, effectIma, tipIma, gunObj;
    [TemplateField] Sprite perfect, miss;
    [TemplateField] Text allNumText;
    [TemplateField] Companion companion;
    [TemplateField] AudioClip shotSound, wrongSound;

    /// <summary>In the order of the row, each with the number of its note.</summary>
    readonly List<(SceneObject Bullet, int Note)> bullets = [];
    SceneObject[] grid = [];
    SceneObject[] nodes = [];
    float[] places = [];
    bool[] isHit = [];
    /// <summary>The bird that comes next or waits above the cannon.</summary>
    int next;
    float scroll, speed, untilEnd;
    bool isMove, isCollision;

    public override bool IsLimited => true;
    /// <summary>The clock waits for the first bird.</summary>
    public override bool IsClockRunning => isPlaying && hasBegun;
    bool hasBegun;

    public bool IsWaiting => isPlaying && isCollision;
    /// <summary>The bullet that catches the waiting bird.</summary>
    public SceneObject RightBullet => bullets.Find(bullet => bullet.Note == noteNumberd).Bullet;
    int noteNumberd;

    protected override void OnCreated() => grid = [.. Object.GetChilds()];

    // The score

    protected override void Reset()
    {
        AdaptaBtn();
        (isHit, places) = (new bool[birds.Length], new float[birds.Length]);
        for (int i = 1; i < birds.Length; i++)
            places[i] = places[i - 1] + MathF.Max(NearestBird, (birds[i].beatOffsetWidth - birds[i - 1].beatOffsetWidth) * Stretch);
        hasBegun = false;
        ComeAgain();
    }

    /// <summary>Those that were not caught come again from the start.</summary>
    public void ComeAgain()
    {
        CancelCalls();
        foreach (SceneObject old in strip.Object.GetChilds()) DestroyNow(old);
        nodes = new SceneObject[birds.Length];
        for (int i = 0; i < birds.Length; i++)
        {
            if (!isHit[i]) nodes[i] = MakeBird(i);
            if (i > 0 && birds[i].measureRenderIndex != birds[i - 1].measureRenderIndex)
                Copy(barLine, strip).Rect.AnchoredPosition = new((places[i - 1] + places[i]) / 2, BottomLine + 4 * HalfSpace);
        }
        (isCollision, untilEnd, next) = (false, 0, -1);
        bulletEye.Object.Active = bulletObj.Object.Active = false;
        effectIma.Color = tipIma.Color = Color.white.WithAlpha(0);
        ShowCount();
        FindNext();
        scroll = next < birds.Length ? places[next] - Entrance : 0;
        MoveOn();
        strip.AnchoredPosition = new(-scroll, 0);
    }

    SceneObject MakeBird(int index)
    {
        SceneObject made = Copy(bird, strip);
        made.Name = "ccNode-" + index.ToString(CultureInfo.InvariantCulture);
        int position = Position(birds[index]);
        made.Rect.AnchoredPosition = new(places[index], BottomLine + position * HalfSpace);
        made.Transform.Find("Ledger").Object.Active = position <= -2 || position >= 10;
        // A bird in a space below or above hangs at the line beside it.
        made.Transform.Find("Ledger").LocalPosition = new(0, position % 2 == 0 ? 0 : position < 0 ? HalfSpace : -HalfSpace, 0);
        Liveliness.Breathe(made.Transform.Find("imageNode"));
        return made;
    }

    void ShowCount() => allNumText.Value = $"{correctNum}/{allBeatNum}";

    /// <summary>The bullets of this stage: those that the material lists, else one for each note of the scale.</summary>
    void AdaptaBtn()
    {
        JsonNode[] notes = [.. material.At("noteList").Items().Take(grid.Length)];
        int keyNumber = notes.Length == 0 ? grid.Length - 1 : notes.Length;
        bullets.Clear();
        for (int i = 0; i < grid.Length; i++)
        {
            grid[i].Active = i < keyNumber;
            if (i >= keyNumber) continue;
            grid[i].Rect.AnchoredPosition = new((i - (keyNumber - 1) / 2f) * btnSpace, 0);
            int note = notes.Length == 0 ? i + 1 : SoundNameConversion(notes[i].Text("name"));
            bullets.Add((grid[i], note));
            Text label = grid[i].GetInChildren<Text>(true);
            label.Value = notes.Length == 0 ? BgtExtend.pitchNameArr[note] : letters[note].ToUpperInvariant();
            label.Object.Active = notes.Length == 0 || material.Int("isShowName") == 1;
            if (notes.Length > 0 && notes[i].Text("img") != "")
                ImageLoader.Instance.LoadImage(LessonUtil.URLtoLessonPath(notes[i].Text("img"), false), grid[i].Get<Image>());
        }
    }

    static int SoundNameConversion(string name) => Math.Max(0, Array.IndexOf(letters, name));

    /// <summary>The high do has a bullet of its own where the material lists one.</summary>
    int BulletFor(int index)
    {
        int degree = Degree(birds[index]);
        return degree == 1 && birds[index].noteRenderArr[0].octave > 0 && bullets.Exists(bullet => bullet.Note == HighDo) ? HighDo : degree;
    }

    // Moving

    void FindNext()
    {
        do next++;
        while (next < birds.Length && isHit[next]);
    }

    void MoveOn()
    {
        isMove = next < birds.Length;
        if (isMove) speed = (places[next] - scroll) / Approach;
        else untilEnd = EndDelay;
    }

    protected override void OnFrame()
    {
        if (!isPlaying) return;
        if (isMove) Move();
        else if (untilEnd > 0 && (untilEnd -= Time.Delta) <= 0) game.GameOver();
    }

    void Move()
    {
        scroll = MathF.Min(places[next], scroll + speed * Time.Delta);
        strip.AnchoredPosition = new(-scroll, 0);
        for (int i = 0; i < next; i++)
            if (nodes[i] != null && places[i] - scroll < LeftEdge) Vanish(i, 1);
        if (scroll < places[next]) return;
        (isMove, isCollision, hasBegun) = (false, true, true);
        noteNumberd = BulletFor(next);
        bulletEye.Object.Active = true;
        bulletEye.Rect.AnchoredPosition = new(0, BottomLine + Position(birds[next]) * HalfSpace);
        bulletEye.Transform.LocalScale = new(1.3f, 1.3f, 1);
        Tween.Scale(bulletEye.Transform, 1, 0.3f).SetEase(Ease.OutBack);
    }

    void Vanish(int index, float scale)
    {
        SceneObject node = nodes[index];
        nodes[index] = null;
        Tween.Scale(node.Transform, scale, 0.25f);
        Tween.Fade(node.GetOrAdd<CanvasGroup>(), 0, 0.25f).OnEnd(() => Destroy(node));
    }

    // Shooting

    public void OnPointerDown(PointerEvent e)
    {
        if (!IsWaiting) return;
        var (bullet, note) = bullets.Find(one => e.Under.Transform.IsChildOf(one.Bullet.Transform));
        if (bullet == null) return;
        isCollision = false;
        bool isRight = note == noteNumberd;
        Get<AudioSource>().PlayOnce(shotSound);
        Tween.Complete(bullet.Transform);
        Tween.PunchScale(bullet.Transform, new Vector3(0.25f, 0.25f, 0), 0.4f, 4);
        Tween.Complete(gunObj.Transform);
        Tween.PunchScale(gunObj.Transform, new Vector3(0.12f, -0.2f, 0), 0.35f, 4);
        if (isRight) CountHit(); else ShowRightBullet();
        Fly(bullet, isRight);
    }

    void CountHit()
    {
        isHit[next] = true;
        score = ++correctNum;
        ShowCount();
        string folder = material.Int("type") switch { 3 => "PressClock", 2 => "PainoSound", _ => "Voice" };
        string voice = $"{Platform.PackagedFolder}/mp3/{folder}/voice{birds[next].pitchArr[0]}.mp3";
        if (File.Exists(voice)) AudioManager.Instance.PlayMp3(voice);
    }

    void ShowRightBullet()
    {
        if (RightBullet is not SceneObject right) return;
        Tween.Complete(right.Transform);
        Tween.ShakeRotation(right.Transform, 1, new Vector3(0, 0, 20));
    }

    void Fly(SceneObject bullet, bool isRight)
    {
        bulletObj.Sprite = bullet.Get<Image>().Sprite;
        bulletObj.Object.Active = true;
        bulletObj.Rect.AnchoredPosition = new(0, Muzzle);
        float height = BottomLine + Position(birds[next]) * HalfSpace;
        Tween.MoveAnchoredY(bulletObj.Rect, isRight ? height : height - 50, FlightTime).OnEnd(() => Arrive(isRight, height));
    }

    void Arrive(bool isRight, float height)
    {
        bulletObj.Object.Active = bulletEye.Object.Active = false;
        tipIma.Sprite = isRight ? perfect : miss;
        tipIma.SetNativeSize();
        ShowBriefly(tipIma);
        if (isRight)
        {
            effectIma.Rect.AnchoredPosition = new(0, height);
            effectIma.Transform.LocalScale = new(0.5f, 0.5f, 1);
            Tween.Scale(effectIma.Transform, 1.5f, 0.3f).SetEase(Ease.OutCubic);
            ShowBriefly(effectIma);
            Vanish(next, 1.7f);
            companion.Cheer();
        }
        else
        {
            Get<AudioSource>().PlayOnce(wrongSound);
            companion.Wonder();
            Tween.ShakePosition(nodes[next].Transform.Find("imageNode"), 0.4f, new Vector3(10, 0, 0));
        }
        FindNext();
        CallLater(MoveOn, isRight ? 0.15f : 0.7f);
    }

    static void ShowBriefly(Image picture)
    {
        Tween.Kill(picture);
        picture.Color = Color.white;
        Tween.Fade(picture, 0, 0.15f).SetDelay(0.5f);
    }
}
