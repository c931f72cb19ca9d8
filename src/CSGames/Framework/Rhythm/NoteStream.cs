namespace CSGames;

/// <summary>
/// The notes of a round on their way to where they are played. Each is made shortly before it comes into view and taken away when it has
/// left. They lie as far apart as they sound, so that each arrives in time whatever room the notation gave it.
/// </summary>
public sealed class NoteStream
{
    readonly SceneObject content, template;
    readonly string name;
    readonly Vector2 origin, way;
    float[] times = [];
    SceneObject[] notes = [];
    float speed;
    int next, leaving;

    /// <summary>How far from their goal notes appear, and how far behind it they vanish.</summary>
    public float Ahead = 1200, Behind = 500;
    /// <summary>A note was made and is to be given its face and its lane.</summary>
    public Action<int, SceneObject> Placed;
    /// <summary>A note that nobody took has left.</summary>
    public Action<int> Missed;

    /// <param name="content">Moves with the notes; it stands where they are played.</param>
    /// <param name="way">From there to where they come from.</param>
    public NoteStream(SceneObject content, SceneObject template, string name, Vector2 way)
    {
        (this.content, this.template, this.name, this.way) = (content, template, name, way);
        origin = content.Rect.AnchoredPosition;
    }

    /// <summary>The note on the screen, or null.</summary>
    public SceneObject this[int index] => notes[index];

    public void Begin(float[] times, float speed, float time = 0)
    {
        foreach (SceneObject note in notes) if (note != null) note.Recycle();
        (this.times, this.speed, notes) = (times, speed, new SceneObject[times.Length]);
        next = leaving = 0;
        Move(time);
    }

    public void Move(float time)
    {
        float distance = time * speed;
        content.Rect.AnchoredPosition = origin - way * distance;
        for (; next < times.Length && times[next] * speed - distance < Ahead; next++)
        {
            SceneObject note = notes[next] = template.Spawn(content.Transform);
            note.Name = name + next;
            note.Rect.AnchoredPosition = way * (times[next] * speed);
            // Those that come first lie in front.
            note.Transform.SetFirst();
            Placed?.Invoke(next, note);
        }
        while (leaving < next && times[leaving] * speed - distance < -Behind) Leave(leaving++);
    }

    /// <summary>The round is over: whatever is still on the screen has been missed.</summary>
    public void End()
    {
        while (leaving < next) Leave(leaving++);
    }

    void Leave(int index)
    {
        if (notes[index] == null) return;
        Take(index).Recycle();
        Missed?.Invoke(index);
    }

    /// <summary>Out of the stream; whoever takes it lets it vanish.</summary>
    public SceneObject Take(int index)
    {
        SceneObject note = notes[index];
        notes[index] = null;
        return note;
    }
}
