using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Draws a beat as a figure on the staff, with its ledger lines, its sign, and hidden hit icons and aiming ring.</summary>
public sealed class BGBeatNode : CCNode
{
    /// <summary>So many monsters take turns; by their place in the score, so that none gives its note away.</summary>
    const int Monsters = 6;
    public const int HighDo = 8;
    /// <summary>With the free edge of the picture; the figure itself is as high as a space of the staff.</summary>
    public const float FigureSize = 60;
    const float RingSize = 60;

    public float spaceHeight, cursorOffsetWidth;
    public BeatRender beatRender;
    public MeasureRender measureRender;
    public string gameType = "";
    /// <summary>In "rhythmGame": 0 monster, 1 banana, 2 diamond.</summary>
    public int pictureType = -1;
    public bool isAISingMusicScene, isExperienceGame;
    /// <summary>By the note's place in the scale, then the high do. The material's own pictures replace the others.</summary>
    public Sprite[] experienceGameSprArr = [];
    public string[] smallSpriteUrls = [];

    static BGSpriteSet spriteSet => BGSpriteSet.Instance;

    public void initBeatNode() =>
        gameObject = BGSpriteSet.Holder(NameOf(beatRender.beatRenderIndex), beatRender.beatOffsetWidth + cursorOffsetWidth);

    public void drawBeatNode()
    {
        if (gameType == "rhythmGame")
        {
            (Sprite picture, Vector2 size) = PictureOf(pictureType);
            BGSpriteSet.Picture(gameObject, "imageNode", picture, Vector2.zero, size, Color.white);
            drawBulletEye(0);
            return;
        }
        if (beatRender.isEmpty == 1) return;

        NoteRender note = beatRender.noteRenderArr[0];
        float y = note.positionIndex * spaceHeight / 2, width = isAISingMusicScene ? 1.4f * spaceHeight : FigureSize;
        BirdNotation.DrawLedgerLines(gameObject, beatRender.minPositionIndex, beatRender.maxPositionIndex, width + 24, spaceHeight);
        drawSign(note.positionIndex, -(width + spaceHeight) / 2 - 2);
        Image figure = isAISingMusicScene ? drawQuarter(y) : drawFigure(note, y);
        drawHitIcons(figure.Object, gameType == "birdGame" ? spriteSet.shockIcon : spriteSet.flyIcon, gameType == "birdGame" ? 1 : 2);
        drawBulletEye(y);
    }

    /// <summary>What is picked up in a rhythm game.</summary>
    public static (Sprite Picture, Vector2 Size) PictureOf(int pictureType) => pictureType switch
    {
        2 => (spriteSet.diamond, new(65, 108)),
        1 => (spriteSet.banana, new(94, 130)),
        _ => (spriteSet.monster, new(67, 61)),
    };

    Image drawFigure(in NoteRender note, float y)
    {
        Sprite sprite = gameType != "birdGame" ? spriteSet.defaultBird
            : isExperienceGame ? experienceGameSprArr.ElementAtOrDefault(note.numbered1 - 1)
            : spriteSet["monsters-" + (beatRender.beatRenderIndex % Monsters + 1)];
        Vector2 size = isExperienceGame ? new(45, 42) : new(FigureSize, FigureSize);
        Image figure = BGSpriteSet.Picture(gameObject, "imageNode", sprite, new(0, y), size, Color.white);
        int key = note.octave != 0 && note.numbered1 == 1 ? HighDo : note.numbered1;
        figure.PreserveAspect = isExperienceGame;
        if (isExperienceGame) BirdGame.ShowPicture(smallSpriteUrls.ElementAtOrDefault(key - 1) ?? "", figure);
        return figure;
    }

    /// <summary>It turns about its head; from Si upwards the stem hangs down.</summary>
    Image drawQuarter(float y)
    {
        Image quarter = BGSpriteSet.Glyph(gameObject, "imageNode", spriteSet.four, new(0, y), spaceHeight);
        quarter.Rect.Pivot = new(0.5f, 0.139f);
        if (BirdNotation.NumberOf(beatRender, measureRender) >= 7) quarter.Object.setRotation(180);
        return quarter;
    }

    void drawSign(int position, float x)
    {
        int pitch = beatRender.pitchArr[0], kind = BirdNotation.GetHalfNoteType(pitch, position, measureRender);
        if (kind < 0) return;
        BirdNotation.DrawSign(gameObject, kind == 1 ? "1" : "0", BirdNotation.Alteration(pitch, position, measureRender.clef),
            x, position, spaceHeight);
    }

    static void drawHitIcons(SceneObject figure, Sprite icon, int effectNum)
    {
        for (int k = 0; k < effectNum; k++)
            BGSpriteSet.Picture(figure, "imageNode" + k, icon, new(50 - 100 * k, 20), new(48, 48), Color.white).Object.Active = false;
    }

    void drawBulletEye(float y) =>
        BGSpriteSet.Picture(gameObject, "stringNode-1", spriteSet.bulltEye, new(0, y), new(RingSize, RingSize), Color.white)
            .Object.Active = false;
}
