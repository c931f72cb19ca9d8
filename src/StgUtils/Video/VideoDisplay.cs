/*
 * Draws a player's picture, or a default one, into its rectangle and passes the subtitle label on
 * to the player. OnLateFrame looks up texture, subtitles and error and marks the mesh dirty when
 * the texture or the message changed; BuildMesh then works from the fields that were set. An error
 * text takes the place of the picture: Say writes it into a child label and BuildMesh draws a
 * plain ground.
 */
using StageEngine;

namespace StgUtils;

public enum VideoScale { Stretch, Crop, Fit }

/// <summary>
/// The place on the screen where a player's picture is seen. A child "SubtitlesText" gets the subtitles; when there is nothing to see,
/// it says why.
/// </summary>
public sealed class VideoDisplay : Graphic
{
    static readonly Color32 Night = new(0x2B, 0x3A, 0x67);

    Texture shown;
    VideoScale scaleMode = VideoScale.Fit;
    Rect region = new(0, 0, 1, 1);
    Text message, subtitles;
    /// <summary>
    /// The child is looked for once, in the first late frame; one that is added later is not found.
    /// </summary>
    bool hasLooked;

    public MediaPlayer Player { get; set; }
    /// <summary>Seen while the player has no picture.</summary>
    public Texture DefaultTexture { get; set; }
    public VideoScale ScaleMode { get => scaleMode; set { scaleMode = value; MarkDirty(); } }
    /// <summary>The part of the picture that shows; (0, 0, 1, 1) is all of it.</summary>
    public Rect Region { get => region; set { region = value; MarkDirty(); } }

    protected override void OnLateFrame()
    {
        Texture next = Player != null && Player.Texture != null ? Player.Texture : DefaultTexture;
        // Only another texture object needs a new mesh; new content in the same one does not.
        if (!ReferenceEquals(next, shown))
        {
            shown = next;
            MarkDirty();
        }
        if (!hasLooked)
        {
            hasLooked = true;
            subtitles = Transform.Find("SubtitlesText")?.Get<Text>();
        }
        if (subtitles != null && Player != null) Player.ShowSubtitle(subtitles);
        // Asking for Video creates the decoder of a player that has none yet. Once the error is
        // gone, the empty text brings the picture back.
        Say(Player != null && Player.Video.Error != null ? Player.Video.Error : "");
    }

    protected override void OnDestroyed() => shown = null;

    void Say(string text)
    {
        if (message == null)
        {
            // No label is made before there is something to say.
            if (text == "") return;
            message = new SceneObject("Message", typeof(UiRect)).Add<Text>();
            message.Transform.SetParent(Transform, false);
            (message.Rect.AnchorMin, message.Rect.AnchorMax, message.Rect.SizeDelta) = (Vector2.zero, Vector2.one, new Vector2(-80, -80));
            (message.Size, message.Align, message.Wrap, message.CatchesPointer, message.Color) = (36, TextAlign.MiddleCenter,
                true, false, Color.white);
        }
        // Runs each frame, so an unchanged text must not have the mesh built again.
        if (message.Value == text) return;
        message.Value = text;
        MarkDirty();
    }

    /// <summary>
    /// Takes the whole texture, whatever Region shows of it.
    /// </summary>
    public override void SetNativeSize()
    {
        if (shown != null) Rect.SetSize(new Vector2(shown.Width, shown.Height));
    }

    protected override void BuildMesh(MeshBuilder mesh)
    {
        Rect at = Rect.LocalRect;
        if (message != null && message.Value != "")
        {
            mesh.Use(Texture.White);
            mesh.AddQuad(at, new Vector4(0, 0, 1, 1), Night);
            return;
        }
        if (shown == null) return;
        Vector4 uv = new(region.xMin, region.yMin, region.xMax, region.yMax);
        // Width by height of the visible part and of the rectangle; the lower limit prevents a
        // division by zero when the rectangle is flat.
        float wide = shown.Width * region.width / (shown.Height * region.height), own = at.width / MathF.Max(1e-3f, at.height);
        bool cutsSides = wide > own;
        if (scaleMode == VideoScale.Crop)
        {
            // Cuts the same amount from both sides, measured within the region. A 16:9 picture in
            // a square loses (1 - 0.5625) / 2, about 22 % of its width, left and right.
            float x = cutsSides ? (1 - own / wide) / 2 * region.width : 0, y = cutsSides ? 0 : (1 - wide / own) / 2 * region.height;
            uv = new Vector4(uv.x + x, uv.y + y, uv.z - x, uv.w - y);
        }
        if (scaleMode == VideoScale.Fit)
        {
            // One side fills the rectangle and the other follows from the picture. 16:9 in 1000 x
            // 1000 gives 1000 x 562.5, with 218.75 free above and below. Stretch changes neither
            // uv nor rectangle.
            float width = cutsSides ? at.width : at.height * wide, height = cutsSides ? at.width / wide : at.height;
            at = new Rect(at.x + (at.width - width) / 2, at.y + (at.height - height) / 2, width, height);
        }
        mesh.Use(shown);
        mesh.AddQuad(at, uv, Color.white);
    }
}
