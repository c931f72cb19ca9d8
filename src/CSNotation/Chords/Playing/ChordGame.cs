/*
 * Builds a row of twenty chord diagrams once, on the first frame, and then slides their common
 * parent to the left while the game runs. A tap flips isGameRuning, which OnFrame reads; OnFrame
 * also clears it when the row has reached its end. Nothing is listened to or judged.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;
using StgUtils;

namespace CSNotation;

/// <summary>Four ukulele chords pass by five times, to play along with. A tap starts and stops them.</summary>
public sealed class ChordGame : Component
{
    const float GAME_SPEED = 240, GAME_LEFT_OFFSET = 800, CHORD_PADDING = 200, CHORD_WIDTH = 200;
    const int Rounds = 5, Ukulele = 1;

    /// <summary>
    /// An open string has fret 0 and finger -1; the two arrays of a chord go string by string
    /// together.
    /// </summary>
    static readonly ChordInfor[] chords =
    [
        new() { name = "C", baseFret = 1, fretArr = [3, 0, 0, 0], fingerArr = [3, -1, -1, -1] },
        new() { name = "Am", baseFret = 1, fretArr = [0, 0, 0, 2], fingerArr = [-1, -1, -1, 2] },
        new() { name = "F", baseFret = 1, fretArr = [0, 1, 0, 2], fingerArr = [-1, 1, -1, 2] },
        new() { name = "G", baseFret = 1, fretArr = [2, 3, 2, 0], fingerArr = [2, 3, 1, -1] },
    ];

    public int chordType = Ukulele;
    public float gameSpeedScale = 1;
    [TemplateField] SceneObject contentNode;

    public bool isGameRuning { get; private set; }
    float GAME_VIEW_WIDTH => Rect.Size.x;

    protected override void OnCreated() => ClickListener.Get(Object).onClick = _ => isGameRuning = !isGameRuning;

    protected override void OnFirstFrame()
    {
        float x = GAME_LEFT_OFFSET;
        // Cells stand 400 apart, from 800 to 8400, and x leaves the loop at 8800.
        for (int i = 0; i < Rounds * chords.Length; i++, x += CHORD_WIDTH + CHORD_PADDING)
        {
            SceneObject cell = ChordNode.Make(contentNode.Transform, chordType, chords[i % chords.Length]).chordGameObj;
            cell.Name = "Chord" + i;
            cell.setAnchorsPoint(new Vector2(0, 0.5f));
            cell.setPosition(x, 0);
        }
        // The width becomes 8000 plus one view, so that the row can slide by exactly 8000 before
        // its right edge meets that of the view.
        contentNode.setContentSizeX(x + GAME_VIEW_WIDTH - GAME_LEFT_OFFSET);
    }

    protected override void OnFrame()
    {
        if (!isGameRuning) return;
        float x = contentNode.getPosition().x - Time.Delta * GAME_SPEED * gameSpeedScale;
        contentNode.setPositionX(x);
        // The limit is -8000 whatever the width of the view. At scale 1 that takes about 33
        // seconds from position 0.
        isGameRuning = x > GAME_VIEW_WIDTH - contentNode.Rect.Size.x;
    }
}
