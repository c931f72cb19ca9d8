/*
 * Turns a text script into a moving scene. The constructor sets up camera, canvas and caption and
 * reads the whole script into cues with their times; Run, called with the advancing time, carries
 * out those that are due, and Do picks the method for each command. Things that are shown live in
 * a dictionary by name, through which later commands move, label or hide them. Tweens and delayed
 * calls carry on what a cue has begun, so the engine must advance between calls of Run. Script
 * faults end in a FilmException with the line number.
 */
using System.Globalization;
using ContentBuild;
using MusicEngine.Scores;
using MusicEngine.Synth;
using StageEngine;

namespace FilmMaker;

/// <summary>Reads a film script and does what it says at its time. The commands stand in docs/lessons.md.</summary>
sealed class Director
{
    /// <summary>
    /// Line counts from 0; Fault adds 1 for the reader.
    /// </summary>
    readonly record struct Cue(double Time, int Line, string[] Words);

    readonly Workshop shop;
    readonly string script;
    /// <summary>
    /// Returns an asset by name and type; null becomes a fault in the script.
    /// </summary>
    readonly Func<string, Type, EngineObject> find;
    readonly List<Cue> cues = [];
    /// <summary>
    /// What show and zaze have put on the stage and hide has not yet taken away.
    /// </summary>
    readonly Dictionary<string, SceneObject> things = [];
    readonly Transform stage, front;
    readonly Image back, caption;
    readonly Text captionText;
    readonly AudioSource sound;
    /// <summary>
    /// The cue to do next. It moves on only after Do has returned, so during Do it is the cue at
    /// work, and IsBeginning relies on that.
    /// </summary>
    int next;

    public double End { get; }
    /// <summary>What the script has at 0 stands there in the first picture, at which the film may be held.</summary>
    bool IsBeginning => cues[next].Time == 0;

    public Director(Workshop shop, string script, Func<string, Type, EngineObject> find)
    {
        (this.shop, this.script, this.find) = (shop, script, find);
        new SceneObject("Camera").Add<Camera>().Background = Color.Parse("#BFE6FF");
        var canvas = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas), typeof(CanvasScaling));
        // The order of creation is the order of drawing: back, stage, front, caption. ChangeBack
        // counts on the back being the first child.
        back = Picture(canvas.Transform, "Back", null);
        (back.Rect.AnchorMin, back.Rect.AnchorMax, back.Rect.SizeDelta) = (Vector2.zero, Vector2.one, Vector2.zero);
        stage = Layer(canvas.Transform, "Stage");
        front = Layer(canvas.Transform, "Front");
        caption = Picture(canvas.Transform, "Caption", "ui/panel");
        caption.Type = ImageType.Sliced;
        (caption.Rect.AnchoredPosition, caption.Rect.SizeDelta) = (new(0, -276), new(1060, 126));
        captionText = Words(caption.Transform, 52, new(0, 3), new(1000, 110));
        caption.Object.Active = false;
        sound = canvas.Add<AudioSource>();

        string[] lines = File.ReadAllLines(script);
        double time = 0;
        for (int i = 0; i < lines.Length; i++)
        {
            string line = lines[i].Trim();
            if (line == "" || line[0] == '#') continue;
            // "[2.5]" sets the time for all lines up to the next bracket. It counts from the start
            // of the film, not from the previous bracket.
            if (line[0] == '[') time = Number(line.Trim('[', ']'), i);
            else if (line == "end") End = time;
            else cues.Add(new(time, i, line.Split(' ', StringSplitOptions.RemoveEmptyEntries)));
        }
        // An "end" before any time is set leaves 0 as well and is refused too.
        if (End == 0) throw new FilmException("the script has no end");
    }

    /// <summary>
    /// Invariant, so that "0.5" reads the same under every system language.
    /// </summary>
    double Number(string text, int line) =>
        double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out double number)
            ? number
            : throw Fault(line, $"'{text}' is no number");
    FilmException Fault(int line, string what) => new($"line {line + 1}: {what}");

    public void Run(double now)
    {
        // Cues run in the order of the script, and one that is not yet due holds back all after
        // it, so times should not go backwards. The small margin catches frame times that rounding
        // has left just below the cue.
        for (; next < cues.Count && cues[next].Time <= now + 1e-6; next++) Do(cues[next]);
    }

    void Do(Cue cue)
    {
        string[] words = cue.Words;
        // A missing word becomes "", which Number reports as a fault with its line.
        float At(int index) => (float)Number(words.ElementAtOrDefault(index) ?? "", cue.Line);
        string rest = string.Join(' ', words.Skip(1));
        switch (words[0])
        {
            case "back": ChangeBack(rest, cue.Line); break;
            case "say": Say(rest); break;
            case "zaze":
                // With a position it is shown anew, 260 in size unless a fifth word says
                // otherwise: "zaze happy 100 -50". With the face alone, the one already there
                // changes its picture.
                if (words.Length > 3) Show("zaze", "mascot-" + words[1], At(2), At(3), words.Length > 4 ? At(4) : 260, cue.Line);
                else Face(words[1], cue.Line);
                break;
            case "show": Show(words[1], words[2], At(3), At(4), At(5), cue.Line); break;
            case "label": Label(words[1], string.Join(' ', words.Skip(2)), cue.Line); break;
            case "move": Tween.MoveAnchored(Thing(words[1], cue.Line).Rect, new(At(2), At(3)), At(4)).SetEase(Ease.InOutSine); break;
            case "hop": Hop(Thing(words[1], cue.Line)); break;
            case "hide": Hide(words[1], cue.Line); break;
            // Semicolons part the lines of the sound recipe, as a cue has only one line.
            case "play": Play(Recipe(rest.Split(';'))); break;
            case "sing": Sing(words[1], words.Length > 2 ? (int)At(2) : 7); break;
            default: throw Fault(cue.Line, $"'{words[0]}' is no command");
        }
    }

    // What is to be seen

    static Transform Layer(Transform parent, string name)
    {
        UiRect rect = new SceneObject(name, typeof(UiRect)).Rect;
        rect.SetParent(parent, false);
        return rect;
    }

    Image Picture(Transform parent, string name, string picture, int line = 0)
    {
        Image image = new SceneObject(name, typeof(UiRect)).Add<Image>();
        image.Transform.SetParent(parent, false);
        if (picture != null) image.Sprite = Sprite(picture, line);
        return image;
    }

    Sprite Sprite(string name, int line) => find(name, typeof(Sprite)) as Sprite ?? throw Fault(line, $"there is no picture '{name}'");

    static Text Words(Transform parent, int size, Vector2 at, Vector2 box)
    {
        Text text = new SceneObject("Text", typeof(UiRect)).Add<Text>();
        text.Transform.SetParent(parent, false);
        (text.Size, text.Align, text.Color, text.Font) = (size, TextAlign.MiddleCenter, Color.Parse("#33415C"),
            Font.Get("Font/ZCOOL KuaiLe"));
        (text.Rect.AnchoredPosition, text.Rect.SizeDelta) = (at, box);
        return text;
    }

    void ChangeBack(string name, int line)
    {
        // Looked up first, so a wrong name leaves the old background untouched.
        Sprite picture = Sprite("backgrounds/" + name, line);
        if (back.Sprite != null)
        {
            // The copy is made while back still has the old picture. It lies at index 1, just
            // above the new background and below the stage, and fades away to uncover it. The
            // first background has nothing to cover and appears at once.
            Image old = EngineObject.Copy(back.Object, back.Transform.Parent).Get<Image>();
            old.Transform.SiblingIndex = 1;
            Tween.Fade(old, 0, 0.6f).OnEnd(() => EngineObject.Destroy(old.Object));
        }
        back.Sprite = picture;
    }

    void Say(string text)
    {
        // Read before Active is set: a new caption grows from nothing, a changed one only gives a
        // small jolt from 0.94. Empty text hides the caption.
        bool isNew = !caption.Object.Active;
        caption.Object.Active = text != "";
        captionText.Value = text;
        // Else the tween of the previous text would go on pulling at the same scale.
        Tween.Kill(caption.Transform);
        if (IsBeginning) return;
        caption.Transform.LocalScale = Vector3.one * (isNew ? 0 : 0.94f);
        Tween.Scale(caption.Transform, 1, 0.3f).SetEase(Ease.OutBack);
    }

    SceneObject Thing(string name, int line) => things.GetValueOrDefault(name) ?? throw Fault(line, $"'{name}' is not there");

    void Show(string name, string picture, float x, float y, float size, int line)
    {
        // A name stands for one thing; showing it again removes the old one at once, without
        // shrinking.
        if (things.Remove(name, out SceneObject old)) EngineObject.Destroy(old);
        Image image = Picture(stage, name, picture, line);
        image.PreserveAspect = true;
        (image.Rect.AnchoredPosition, image.Rect.SizeDelta) = (new(x, y), new(size, size));
        things[name] = image.Object;
        // At time 0 it keeps its full size, so that the first picture is complete.
        if (IsBeginning) return;
        image.Transform.LocalScale = Vector3.zero;
        Tween.Scale(image.Transform, 1, 0.35f).SetEase(Ease.OutBack);
    }

    void Face(string face, int line)
    {
        SceneObject zaze = Thing("zaze", line);
        zaze.Get<Image>().Sprite = Sprite("mascot-" + face, line);
        Hop(zaze);
    }

    void Label(string name, string text, int line)
    {
        SceneObject thing = Thing(name, line);
        // A child of the thing, so it moves, hops and disappears with it.
        Image plate = Picture(thing.Transform, "Label", "ui/pill");
        plate.Type = ImageType.Sliced;
        Text words = Words(plate.Transform, 40, new(0, 4), new(400, 60));
        // Set before PreferredWidth is read, as the plate's width follows the text, with 32 to
        // spare on each side. For a thing of height 260 the plate sits at -130 - 36 = -166.
        words.Value = text;
        (plate.Rect.AnchoredPosition, plate.Rect.SizeDelta) = (new(0, -thing.Rect.SizeDelta.y / 2 - 36),
            new(words.PreferredWidth + 64, 72));
    }

    static void Hop(SceneObject thing)
    {
        Transform t = thing.Transform;
        // Finishes a tween that is still running, so the punch starts from the settled scale and
        // not from one halfway.
        Tween.Complete(t);
        Tween.PunchScale(t, new Vector3(0.1f, 0.14f, 0), 0.4f, 4);
    }

    void Hide(string name, int line)
    {
        // The keys are copied, since the loop removes from the dictionary.
        string[] names = name == "all" ? [.. things.Keys] : [name];
        foreach (string each in names)
        {
            SceneObject thing = Thing(each, line);
            // Removed at once, though it still shrinks for 0.2 s: the name is free for a new show,
            // and other commands no longer find it.
            things.Remove(each);
            Tween.Scale(thing.Transform, 0, 0.2f).SetEase(Ease.InBack).OnEnd(() => EngineObject.Destroy(thing));
        }
    }

    // What is to be heard

    float[] Recipe(string[] lines)
    {
        var recipe = new SoundRecipe("film", script, 1);
        recipe.Lines.AddRange(lines.Select(line => line.Trim()));
        return recipe.Play(shop);
    }

    void Play(float[] samples) => sound.PlayOnce(new AudioClip("film", samples, 1, SoundRecipe.Rate));

    // A song: each note lights a star, as high as it sounds, with its word

    const float Ahead = 0.15f;

    /// <summary>
    /// The file is looked for beside the script. perLine is the number of notes in a row of stars
    /// and must be above 0, or the loop would not advance. The song needs at least one note in
    /// track 0.
    /// </summary>
    void Sing(string file, int perLine)
    {
        var score = new PlayedScore(ScoreFile.Read(Path.GetFullPath(Path.Combine(Path.GetDirectoryName(script), file))));
        // Words and notes are paired by position: the first word belongs to the first note of
        // track 0, and so on. Notes beyond the last word show none.
        string[] words = score.Document.Lyrics.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        NoteEvent[] notes = [.. ScoreEvents.Of(score).Where(e => e.Kind == NoteEventKind.On && e.Track == 0)];
        int lowest = notes.Min(n => n.Key);
        // Started in the same moment as the delays below, which therefore count in seconds of the
        // song.
        Play(Recipe(["score " + file]));
        for (int first = 0; first < notes.Length; first += perLine)
        {
            NoteEvent[] line = [.. notes.Skip(first).Take(perLine)];
            string[] sung = [.. words.Skip(first).Take(perLine)];
            // The time of the next row's first note, or half a second after the song for the last
            // row.
            float until = first + perLine < notes.Length ? (float)notes[first + perLine].Time : (float)score.Seconds + 0.5f;
            // The stars come a little before they are sung, when the line before is gone. Before the first there may be no time.
            float start = Math.Max(0, (float)line[0].Time - Ahead);
            // If the next row begins at 4 s, its stars come at 3.85 and this row goes at 3.8, so
            // the two never overlap.
            Tween.Delay(start, () => SingLine(line, sung, lowest, start, until - Ahead - 0.05f));
        }
    }

    /// <param name="start">When it comes and, as <paramref name="end"/>, in seconds of the song.</param>
    void SingLine(NoteEvent[] line, string[] words, int lowest, float start, float end)
    {
        Transform row = Layer(front, "Line");
        for (int i = 0; i < line.Length; i++)
        {
            // Centred and at most 160 apart: seven notes reach from -480 to 480, while ten close
            // up to 116 and reach from -522 to 522. Each semitone lifts a star by 17, so an octave
            // above the lowest note lies 204 higher.
            float x = (i - (line.Length - 1) / 2f) * MathF.Min(160, 1160f / line.Length), y = (line[i].Key - lowest) * 17 - 10;
            Image empty = Picture(row, "Note", "star-empty"), star = Picture(row, "Star", "star");
            empty.Rect.AnchoredPosition = star.Rect.AnchoredPosition = new(x, y);
            empty.Rect.SizeDelta = star.Rect.SizeDelta = new(112, 112);
            Text word = Words(row, 52, new(x, y - 92), new(150, 70));
            (word.Value, word.Color) = (words.ElementAtOrDefault(i) ?? "", Color.white.WithAlpha(0.6f));
            // The full star waits at size 0 over the empty one until its note sounds.
            star.Transform.LocalScale = Vector3.zero;
            // This method itself runs at start, so only the rest of the time is waited.
            Tween.Delay((float)line[i].Time - start, () =>
            {
                Tween.Scale(star.Transform, 1.15f, 0.25f).SetEase(Ease.OutBack);
                word.Color = Color.Parse("#FFC93C");
                // Hops along if it is on the stage; a song without it is no fault, so Thing is not
                // used here.
                if (things.TryGetValue("zaze", out SceneObject zaze)) Hop(zaze);
            });
        }
        // Takes all stars and words of the row with it, as they are its children.
        Tween.Delay(end - start, () => EngineObject.Destroy(row.Object));
    }
}
