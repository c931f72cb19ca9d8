/*
 * Keeps one piano key's sprite, label and the world points from which a hand finds it, and colours
 * it when pressed. PianoMono makes the keys and calls Init, then SetPos, which needs the sprite
 * and the owner that Init stores as well as the owner's measurements. ClickKey and ClearClickKey
 * then switch between the pressed and resting looks.
 */
using com.quorble.Midi;

namespace CSGames;

/// <summary>One key under the 3D hands.</summary>
public sealed class PianoKey
{
    const float LabelScale = 0.01354f;

    public SpriteRenderer spriteModel;
    public int key;
    public bool isWhite;
    public PianoMono emplyer;
    public TextMesh textMesh;
    /// <summary>Across the keyboard, in white keys from the lowest.</summary>
    public float startKeyToCurrKeyOffectUnitLen;
    /// <summary>In line with this key: on the keyboard's back line, on its front edge, and at the key's own front end.</summary>
    public Vector3 pos, pianoStartPos, keyStartPos;

    public void Init(SpriteRenderer keyModel, int key, bool isWhite, PianoMono emplyer)
    {
        (spriteModel, this.key, this.isWhite, this.emplyer) = (keyModel, key, isWhite, emplyer);
        textMesh = UITools.GetControl<TextMesh>(keyModel, "TextMesh");
        textMesh.Value = $"{key}";
        keyModel.Name = (isWhite ? "white_" : "black_") + key;
        // Black keys get the higher order, so they draw over the white ones they overlap.
        keyModel.Order = isWhite ? -10 : -9;
        ClearClickKey();
    }

    public void SetPos(Vector3 pos, float w, float h)
    {
        // The sprite's unscaled size; a sprite 2 wide gets a scale of 0.5 for a key 1 wide.
        Vector2 size = spriteModel.Sprite.LocalRect.Size;
        spriteModel.Transform.Position = this.pos = pos;
        spriteModel.Transform.LocalScale = new Vector3(w / size.x, h / size.y, 1);
        textMesh.Transform.LocalScale = Vector3.one * (LabelScale * w / size.x);
        // Taken with the white length even for a black key, so it lies on the keyboard's front
        // edge; keyStartPos uses the key's own length.
        pianoStartPos = pos - emplyer.pianoVDirection * emplyer.whiteKeyV;
        keyStartPos = pos - emplyer.pianoVDirection * h;
    }

    public void ClickKey(bool isPlaySound, bool isRight)
    {
        // A pressed black key is slightly darker than a white one, so the two stay
        // distinguishable.
        float strength = isWhite ? 1 : 0.9f;
        textMesh.Color = spriteModel.Color = isRight ? new Color(0.3f, 0.4f, strength) : new Color(strength, 0.3f, 0.1f);
        if (isPlaySound) MidiToolbox.midiToolbox_playNode([key], [127], 0, 0);
    }

    public void ClearClickKey()
    {
        spriteModel.Color = isWhite ? Color.white : Color.black;
        textMesh.Color = isWhite ? Color.white : Color.green;
    }
}
