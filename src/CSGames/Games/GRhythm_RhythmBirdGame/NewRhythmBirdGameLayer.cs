/*
 * Fits the shared runner game to a single material entry: it picks the picture and its size, sets
 * the share needed to pass and lays the strip with its score and music. The node is kept so that a
 * reset can run the same set-up again, which needs a first set-up before it. Play starts the
 * countdown, and the end reports pass or fail to the host.
 */
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>One score, and something to pick up on each pulse after the first four.</summary>
public sealed class NewRhythmBirdGameLayer : RunnerGame
{
    const int restNumber = 4, Failed = 3, Points = 3;
    const float baseNoteWidth = 120, lineSpaceHeight = 20, cursorOffset = 390, effectOffset = 1334 / 3f, customTopOffset = 80;

    [TemplateField] Sprite eight, sixteen, other;

    JsonNode curJsonNode;

    /// <summary>
    /// Pulses 0 to 3 are left out, and pulse 4 is the first that counts.
    /// </summary>
    protected override bool Counts(int pulse) => pulse >= restNumber;
    protected override float PickUpTime(float pulse) => 0.2f;
    protected override float MarkDelay => 0.2f;
    protected override (float Depth, float Seconds) Dip => (30, 0.2f);

    protected override void _InitData(JsonNode node)
    {
        curJsonNode = node;
        JsonNode material = GameMaterial.EntryOf(node);
        // The material gives percent, and the share is a fraction: 80 becomes 0.8.
        passPercentage = (float)node.Number("passRate") / 100;
        int pictureType = material.Int("picture_type");
        tipImg.Sprite = curSprite = GetNoteSprite(pictureType);
        // Half the size goes into the place below, so each size needs its own: type 3 gives 36
        // across and 61 - 100 - 80 = -119 down.
        pictureSize = pictureType switch { 3 => new(72, 122), 2 => new(92, 127), _ => new(96, 96) };
        // It begins at its pulse.
        picturePlace = pictureSize / 2 + new Vector2(0, lineSpaceHeight * -5 - customTopOffset);
        MaterialPicture.ShowOwnBackdrop(background);
        ShowBackground(material.Text("bg"));
        SetIsHidePauseButton(false);
        string PathOf(string key) => LessonUtil.URLtoLessonPath(material.Text(key), false);
        LayStrip(PathOf("bgt"), PathOf("bgMusic"), baseNoteWidth, lineSpaceHeight, cursorOffset, effectOffset);
    }

    /// <summary>The same material from its start.</summary>
    public void ResetData() => _InitData(curJsonNode);

    public BeatRender GetBeatRendeByIndex(int trackIndex, int beatIndex) => mnLayer.GetBeatRender(trackIndex, beatIndex);

    Sprite GetNoteSprite(int value) => value switch
    {
        1 => BGSpriteSet.Instance.monster,
        2 => BGSpriteSet.Instance.banana,
        3 => BGSpriteSet.Instance.diamond,
        8 => eight,
        16 => sixteen,
        _ => other,
    };

    protected override void _BranchPlay()
    {
        // A second play during a run must not count down again.
        if (!isRun) countDownPanel.Start();
    }

    protected override void OnGameOver()
    {
        SetIsHidePauseButton(true);
        _onResultCallback(IsPassed ? 0 : Failed, 0, 0, 0, 0, 0, "", "", -1, Points);
    }
}
