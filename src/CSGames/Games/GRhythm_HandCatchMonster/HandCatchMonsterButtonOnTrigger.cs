namespace CSGames;

public sealed class HandCatchMonsterButtonOnTrigger : CatchZone
{
    /// <summary>The one of a note's pictures that is shown; its first child is the light.</summary>
    static SceneObject PictureOf(SceneObject note) => note.GetChilds().Skip(1).FirstOrDefault(picture => picture.Active);

    public static void Highlight(SceneObject note)
    {
        if (PictureOf(note) is not SceneObject picture) return;
        SceneObject light = note.getChildByName("highLight");
        light.Active = true;
        light.Rect.SizeDelta = new Vector2(200, picture.Rect.SizeDelta.y + 150);
    }

    /// <summary>Until it has sunk below the key's lower edge.</summary>
    public static bool LiesOn(Component key, SceneObject note)
    {
        SceneObject picture = PictureOf(note);
        float top = picture.Transform.ToWorldPoint(new Vector3(0, picture.Rect.LocalRect.yMax, 0)).y;
        return top > key.Transform.ToWorldPoint(new Vector3(0, key.Rect.LocalRect.y, 0)).y;
    }

    protected override void ShowMissed(SceneObject note)
    {
        note.getChildByName("highLight").Active = false;
        if (PictureOf(note) is not SceneObject picture) return;
        picture.getChildByName("Miss").Active = true;
        note.GetOrAdd<CanvasGroup>().Alpha = 0.5f;
    }
}
