/*
 * Turns a texture, a skeleton and an atlas text into a ClipPlayer for the world or a Figure for a
 * canvas. The overloads that take paths first load the three files with _LoadAssets and then call
 * their namesakes that take loaded data. Those all go through Read, which calls SkeletonReader and
 * sets the mixing time. Callers must check for null, which is how a logged failure reaches them.
 */
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>Builds moving figures from a picture, a skeleton and an atlas text. What fails is logged and gives null.</summary>
public static class SkeletalAnimUtil
{
    const string tag = "SkeletalAnimUtil", Failure = "超级错误..创建Skeletal动画失败......", Idle = "idle";
    const float WorldScale = 0.01f, DefaultMix = 0.15f;

    /// <summary>
    /// _LoadAssets answers true on failure, hence null in the first branch. The two methods below
    /// follow the same pattern.
    /// </summary>
    public static ClipPlayer CreateSkeletalAnimation(string texturePath, string skeletonJSONPath, string atlasDataPath, string name) =>
        _LoadAssets(texturePath, skeletonJSONPath, atlasDataPath, out Texture texture, out string skeleton, out string atlas)
            ? null
            : CreateSkeletalAnimation(texture, skeleton, atlas, name);

    public static Figure CreateSkeletalGraphic(string texturePath, string skeletonJSONPath,
        string atlasDataPath, Transform parent, string name) =>
        _LoadAssets(texturePath, skeletonJSONPath, atlasDataPath, out Texture texture, out string skeleton, out string atlas)
            ? null
            : CreateSkeletalGraphic(texture, skeleton, atlas, parent, name);

    public static ClipPlayer CreateSkeletalAnimator(string texturePath, string skeletonJSONPath, string atlasDataPath, string name) =>
        _LoadAssets(texturePath, skeletonJSONPath, atlasDataPath, out Texture texture, out string skeleton, out string atlas)
            ? null
            : CreateSkeletalAnimator(texture, skeleton, atlas, name);

    /// <summary>In the world, idling.</summary>
    public static ClipPlayer CreateSkeletalAnimation(Texture texture, string skeletonJSON, string atlasData, string name)
    {
        // Differs from the animator only in starting the idle clip, so scale and activation are
        // settled there.
        ClipPlayer player = CreateSkeletalAnimator(texture, skeletonJSON, atlasData, name);
        if (player != null) player.Play(Idle, true);
        return player;
    }

    /// <summary>In the world, at rest until its owner's rules and flags choose a clip.</summary>
    public static ClipPlayer CreateSkeletalAnimator(Texture texture, string skeletonJSON, string atlasData, string name)
    {
        ClipPlayer player = Read(texture, skeletonJSON, atlasData, name, false);
        if (player == null) return null;
        // Skeleton units become hundredths in the world: a figure 250 units high stands 2.5 high
        // under an unscaled parent. The scale is set before activation, so the figure is not
        // switched on at its raw size.
        player.Transform.LocalScale = new Vector3(WorldScale, WorldScale, 1);
        player.Object.Active = true;
        return player;
    }

    /// <summary>On a canvas, idling.</summary>
    public static Figure CreateSkeletalGraphic(Texture texture, string skeletonJSON, string atlasData, Transform parent, string name)
    {
        // Read comes before the UI root is made, so a failure leaves no empty object under the
        // parent. The suffix keeps the inner player's name apart from the root's.
        ClipPlayer look = Read(texture, skeletonJSON, atlasData, name + "SkeletonData", true);
        if (look == null) return null;
        UiRect root = StgUtils.StgUI_NewUtils.GetNewUI(parent, name);
        // False keeps the player's local placement instead of its place in the world. The Figure
        // is added last, when its player already hangs below the root.
        look.Transform.SetParent(root, false);
        look.Object.Active = true;
        return root.Object.Add<Figure>();
    }

    /// <summary>
    /// Only InvalidDataException, meaning unusable content, becomes a log entry and null; other
    /// exceptions pass through to the caller.
    /// </summary>
    static ClipPlayer Read(Texture texture, string skeletonJSON, string atlasData, string name, bool isUi)
    {
        try
        {
            ClipPlayer player = SkeletonReader.Read(texture, skeletonJSON, atlasData, name, isUi);
            player.MixSeconds = DefaultMix;
            return player;
        }
        catch (InvalidDataException e)
        {
            Fail(e.Message);
            return null;
        }
    }

    /// <returns>True when it failed.</returns>
    public static bool _LoadAssets(
        string texturePath, string skeletonJSONPath, string atlasDataPath, out Texture texture,
        out string skeletonJSON, out string atlasData)
    {
        (texture, skeletonJSON, atlasData) = (null, null, null);
        // Only the texture path is converted by SetWWWPath; the other two are used as given. A
        // null among those two fails File.Exists and is reported like a missing file.
        string textureFile = CString.SetWWWPath(texturePath ?? "");
        if (!File.Exists(textureFile)) return Fail("texturePath.路径错误..." + texturePath);
        if (!File.Exists(skeletonJSONPath)) return Fail("skeletonJSONPath.路径错误..." + skeletonJSONPath);
        if (!File.Exists(atlasDataPath)) return Fail("atlasDataPath.路径错误..." + atlasDataPath);

        // From here on a failure can leave both texts filled while the texture is null, so go by
        // the return value and not by the out parameters.
        skeletonJSON = File.ReadAllText(skeletonJSONPath);
        atlasData = File.ReadAllText(atlasDataPath);
        // The texture's name is the text before the first dot. The search starts at index 1 so the
        // name has at least one character, and the length test keeps an empty text from making
        // IndexOf throw.
        int dot = atlasData.Length > 1 ? atlasData.IndexOf('.', 1) : -1;
        if (dot <= 0) return Fail($"无法获取名字...{texturePath}....");
        try
        {
            // Line breaks are removed because the atlas text may start with an empty line:
            // "\nhero.png" has its dot at 5, and "\nhero" becomes "hero".
            texture = Texture.Decode(File.ReadAllBytes(textureFile), atlasData[..dot].ReplaceLineEndings(""));
            return false;
        }
        catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            return Fail($"_texturePath.路径错误...{texturePath}....{e.Message}");
        }
    }

    /// <summary>
    /// Returns true so that _LoadAssets can log and report failure in one statement.
    /// </summary>
    static bool Fail(string reason)
    {
        CLog.E(tag, Failure + reason);
        return true;
    }
}
