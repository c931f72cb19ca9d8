using CSUtils;
using StageEngine;

namespace StgUtils;

public enum EAssetType
{
    e00_null = 0, e01_Template = 1, e02_Sprite = 2, e03_Texture = 3, e04_TextData = 4, e11_Material = 11,
    e13_Scene = 13, e16_AudioClip = 16, e18_Shader = 18, e20_SpriteAtlas = 20, e24_RenderTexture = 24, e32_Font = 32,
    e36_Mesh = 36, e40_AnimationClip = 40, e45_Other = 45, e48_VideoClip = 48,
}

/// <summary>What an asset is by its file's suffix, and the names of a bundle folder's index files.</summary>
public static class AssetBundleUtils
{
    public const string ab_fileListFileName = "/ab-fileList.txt";
    public const string ab_relyFileName = "/ab-rely.txt";
    public const string ab_versionName = "/ab-version.xen";

    // Kinds that the engine has no class for; they keep such assets apart in the tables.
    public sealed class ShaderKind;
    public sealed class MeshKind;
    public sealed class AnimationKind;
    public sealed class VideoKind;
    public sealed class OtherKind;

    public static readonly Dictionary<string, string> o_unknownTypeDic = [];

    static readonly Dictionary<EAssetType, Type> types = new()
    {
        [EAssetType.e01_Template] = typeof(SceneObject),
        [EAssetType.e02_Sprite] = typeof(Sprite),
        [EAssetType.e04_TextData] = typeof(TextAsset),
        [EAssetType.e11_Material] = typeof(Material),
        [EAssetType.e13_Scene] = typeof(Scene),
        [EAssetType.e16_AudioClip] = typeof(AudioClip),
        [EAssetType.e18_Shader] = typeof(ShaderKind),
        [EAssetType.e20_SpriteAtlas] = typeof(SpriteAtlas),
        [EAssetType.e24_RenderTexture] = typeof(RenderTarget),
        [EAssetType.e32_Font] = typeof(Font),
        [EAssetType.e36_Mesh] = typeof(MeshKind),
        [EAssetType.e40_AnimationClip] = typeof(AnimationKind),
        [EAssetType.e45_Other] = typeof(OtherKind),
        [EAssetType.e48_VideoClip] = typeof(VideoKind),
    };

    /// <summary>Lets the kinds of assets be found by the names of their types.</summary>
    public static void __Init()
    {
        CBaseType.RegisterTxtType(typeof(OtherKind), EBaseType.e020_obj);
        CBaseType_WeProtoExtend.AddAssembly(typeof(EngineObject).Assembly);
    }

    /// <summary>Suffixes are compared exactly.</summary>
    static EAssetType KindOf(string suffix) => suffix switch
    {
        "prefab" or "xml" => EAssetType.e01_Template,
        "png" or "jpg" or "jpeg" or "tga" or "tif" or "tiff" or "psd" => EAssetType.e02_Sprite,
        "mat" => EAssetType.e11_Material,
        "scene" => EAssetType.e13_Scene,
        "mp3" or "wav" or "ogg" => EAssetType.e16_AudioClip,
        "shader" => EAssetType.e18_Shader,
        "spriteatlas" or "spriteatlasv2" => EAssetType.e20_SpriteAtlas,
        "rendertexture" => EAssetType.e24_RenderTexture,
        "txt" or "json" or "bytes" or "lua" or "asset" => EAssetType.e04_TextData,
        "ttf" or "otf" or "cginc" => EAssetType.e32_Font,
        "fbx" or "obj" or "max" or "maya" => EAssetType.e36_Mesh,
        "anim" => EAssetType.e40_AnimationClip,
        "controller" => EAssetType.e45_Other,
        "mp4" => EAssetType.e48_VideoClip,
        _ => EAssetType.e00_null,
    };

    /// <summary>Null for a suffix that is not in the table, which is noted.</summary>
    public static Type GetFileType_suffix(string suffix)
    {
        if (suffix == null) return null;
        Type type = GetType(KindOf(suffix));
        if (type == null) o_unknownTypeDic[suffix] = suffix;
        return type;
    }

    public static EAssetType GetFileType_suffix2(string suffix) => GetType(GetFileType_suffix(suffix));
    public static EAssetType GetType(Type type) => type == null ? EAssetType.e00_null : types.FirstOrDefault(t => t.Value == type).Key;
    public static Type GetType(EAssetType type) => types.GetValueOrDefault(type);

    /// <summary>Notes every picture and sound that a template uses, to be released with it.</summary>
    public static void SetRefObj(EngineObject template, Dictionary<EngineObject, string> refObjDic, bool isThoroughDelete,
        bool isDeleteFont, string tag)
    {
        if (template is not SceneObject root) return;
        string mark = $"{(isThoroughDelete ? 1 : 0)}_{tag}";
        foreach (Image image in root.GetAllInChildren<Image>(true))
        {
            if (image.Sprite == null) continue;
            refObjDic[image.Sprite] = mark;
            if (image.Sprite.Texture == null) CLog.E(mark, "错误...sprite.texture==null.." + image.Sprite.Name);
            else refObjDic[image.Sprite.Texture] = mark;
        }
        foreach (AudioSource source in root.GetAllInChildren<AudioSource>(true))
            if (source.Clip != null) refObjDic[source.Clip] = mark;
        foreach (RawImage image in root.GetAllInChildren<RawImage>(true))
            if (image.Texture != null) refObjDic[image.Texture] = mark;
    }
}

public static class ABFileTool
{
    /// <summary>A source asset as its path describes it.</summary>
    public sealed class CFileInfo
    {
        public CFileInfo(string assetsPath)
        {
            this.assetsPath = assetsPath;
            originName = newName = Path.GetFileNameWithoutExtension(assetsPath);
            onlyPath = CInt4.Get(originName);
            int dot = assetsPath.LastIndexOf('.');
            if (dot < 1) return;
            suffix = assetsPath[(dot + 1)..];
            fileType = AssetBundleUtils.GetFileType_suffix2(suffix);
        }

        public string assetsPath { get; }
        public CInt4 onlyPath { get; }
        public Dictionary<string, string> originSubName_newSubNameDic { get; set; }
        public Dictionary<CInt4, string> onlyPath_originSubNameDic { get; set; }
        public EAssetType fileType { get; }
        public string originName { get; }
        public string suffix { get; }
        public string newName { get; set; }

        public void EditorSetSub(Dictionary<string, string> newSubNames, Dictionary<CInt4, string> originSubNames) =>
            (originSubName_newSubNameDic, onlyPath_originSubNameDic) = (newSubNames, originSubNames);

        public override string ToString() => assetsPath;
    }
}
