using StageEngine;

namespace StgComm;

/// <summary>The pictures that a rich text may show between its letters, grouped by the tags that call for them.</summary>
public sealed class SpriteAsset : EngineObject
{
    public int ID;
    public bool _IsStatic;
    public Texture texSource;
    public List<SpriteInforGroup> listSpriteGroup;
}

public sealed class SpriteInforGroup
{
    public string tag = "";
    public List<SpriteInfor> listSpriteInfor = [];
    public float width = 1, size = 24;
}

public sealed class SpriteInfor
{
    public int ID;
    public string name, tag;
    public Vector2 pivot;
    public Rect rect;
    public Sprite sprite;
    public Vector2[] uv;
}

/// <summary>Where one such picture stands in a text.</summary>
public sealed class SpriteTagInfo
{
    public int _ID;
    public string _Tag;
    public Vector2 _Size;
    public Vector3[] _Pos;
    public Vector2[] _UV;
}
