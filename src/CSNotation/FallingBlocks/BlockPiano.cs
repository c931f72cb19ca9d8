using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>Finds, colours and zooms the keys of the fragment "pianoKeys".</summary>
public static class BlockPiano
{
    public static SceneObject[] KeysOf(SceneObject pianoCom) =>
        [.. pianoCom.GetAllInChildren<Button>(true).Select(key => key.Object).OrderBy(key => key.Name, StringComparer.Ordinal)];

    public static SceneObject KeyOf(this IBlockPiano piano, int pitch) => piano.gos[pitch - PianoKeys.LowestPitch];

    /// <summary>The key's place among the 88, or -1.</summary>
    public static int FindPitchByKey(this IBlockPiano piano, SceneObject key) => Array.IndexOf(piano.gos, key);

    public static List<SceneObject> FindKeyGroup(this IBlockPiano piano, string endName) =>
        [.. piano.gos.Where(key => key.Name.EndsWith(endName, StringComparison.Ordinal))];

    static void Paint(SceneObject key, Color color)
    {
        Sprite blackKey = key.Tag == "white" ? null : MainAssetsManager.Load<Sprite>("Art/ui/key-black");
        PianoKeys.Paint(key.Get<Image>(), color, blackKey);
    }

    /// <summary>Pushed down under a finger, or up again; its colour stays.</summary>
    public static void ShowTouched(SceneObject key, bool isTouched)
    {
        Image image = key.Get<Image>();
        bool isWhite = key.Tag == "white";
        // The picture in which a black key shows its colour has no other state.
        if (!isWhite && image.Color != Color.white) return;
        image.Sprite = MainAssetsManager.Load<Sprite>("Art/ui/key-" + (isWhite ? "white" : "black") + (isTouched ? "-down" : ""));
    }

    public static void ChangeKeyGroupColor(IEnumerable<SceneObject> keys, Color color)
    {
        foreach (SceneObject key in keys) Paint(key, color);
    }

    public static void SetKeyGroupColor(this IBlockPiano piano, KeyGroup keyGroup, Color color) =>
        ChangeKeyGroupColor(keyGroup == KeyGroup.所有组 ? piano.gos : piano.FindKeyGroup(keyGroup.ToString()), color);

    public static void ClearKeyGroupColor(this IBlockPiano piano, KeyGroup keyGroup) => piano.SetKeyGroupColor(keyGroup, Color.white);

    /// <param name="keys">MIDI pitches; those beyond the keyboard are passed over.</param>
    public static void SetKeysColor(this IBlockPiano piano, int[] keys, Color color)
    {
        foreach (int pitch in keys ?? [])
            if (pitch - PianoKeys.LowestPitch is >= 0 and < PianoKeys.Count) Paint(piano.KeyOf(pitch), color);
    }

    public static void AddKeyMask(this IBlockPiano piano, bool show) => piano.PianoCom().getChildByName("KeyMask").Active = show;

    public static void AddSongName(this IBlockPiano piano, bool show)
    {
        foreach (int key in PianoKeys.White) piano.gos[key].Transform.Child(0).Object.Active = show;
    }

    public static SceneObject PianoCom(this IBlockPiano piano) => piano.gos[0].getParent().getParent();

    public static float WhiteKeyWidth(this IBlockPiano piano) => piano.gos[2].Rect.Size.x;

    /// <summary>Zooms so that this many white keys fill the canvas; returns the horizontal scale.</summary>
    public static float SetKeyNumber(this IBlockPiano piano, int num)
    {
        Transform pianoCom = piano.PianoCom().Transform;
        Canvas canvas = pianoCom.Object.GetInParents<Canvas>();
        if (canvas == null)
        {
            CLog.E("BlockPiano", "Please place the piano components under the canvas");
            return 1;
        }
        float scale = canvas.RootCanvas.Rect.Size.x / num / piano.WhiteKeyWidth();
        pianoCom.Parent.LocalScale = pianoCom.LocalScale with { x = scale * pianoCom.LocalScale.x };
        // The labels are not stretched with their keys.
        foreach (int key in PianoKeys.White) piano.gos[key].Transform.Child(0).Object.setScaleX(1 / MathF.Max(1, scale));
        return scale;
    }
}
