namespace DanceLineGame;

/// <summary>A tile of the path, with the wider, unseen ground that carries the line.</summary>
public sealed class TileBox : VDComponent
{
    const float SafeDepth = 30;

    public Solid render;
    public Vector3 safeTileVec3;
    public TileMountain mountain;

    public override void Init() => render = root.GetInChildren<Solid>(true);

    public void SetData(TileBoxData tileData, float safeTileW, TileMountain mountain)
    {
        tileData.pos.y = 0;
        transRoot.LocalPosition = tileData.pos;
        safeTileVec3 = tileData.scale + new Vector3(safeTileW, 0, safeTileW);
        SetTile(tileData.scale / 2, tileData.scale);
        SetSafeTile(tileData.scale / 2, safeTileVec3);
        this.mountain = mountain;
        mountain?.ChangeParent(transRoot);
        mountain?.SetPos(tileData.id, tileData.id);
    }

    /// <summary>The tile's top lies at height 0; its thickness hangs below and is the template's.</summary>
    public void SetTile(Vector3 localPos, Vector3 scale) => Place("Quad", new(localPos.x, 0, localPos.z), new(scale.x, 1, scale.z));

    public void SetSafeTile(Vector3 localPos, Vector3 scale) =>
        Place("safe", new(localPos.x, -0.5f * scale.y * SafeDepth, localPos.z), new(scale.x, SafeDepth, scale.z));

    void Place(string name, Vector3 position, Vector3 scale)
    {
        Transform child = transRoot.Find(name);
        (child.LocalPosition, child.LocalScale) = (position, scale);
    }

    public Color GetColor(int id) => id switch
    {
        1 => new(1, 0, 0, 1),
        2 => new(1, 0.92f, 0.016f, 1),
        3 => new(0, 1, 0, 1),
        4 => new(0, 0, 1, 1),
        5 => new(0, 1, 1, 1),
        6 => Color.white,
        7 => new(0.5f, 0.5f, 0.5f, 1),
        _ => Color.black,
    };
}

/// <summary>The layer that holds the placed tiles.</summary>
public sealed class MapLayer : VDComponent;

public sealed class WallLayer : VDComponent;
