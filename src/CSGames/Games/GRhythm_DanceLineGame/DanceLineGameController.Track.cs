/*
 * Turns the beat times of the first track into a zigzag of tiles and keeps just the stretch around
 * the line in the scene. SpawnListData works out all tiles once per score; InitMapTile places the
 * first ones at a reset, and UpdateBoxData, called each frame of play, adds tiles ahead and parks
 * those left behind. Two indices walk the same list: boxIdIndex is the next tile to place,
 * recycleIdIndex the next to take back. Tiles and mountains come from pools that refill when
 * empty.
 */
namespace DanceLineGame;

// The path: one tile a beat, rests and tied notes too, placed ahead of the line and taken back behind it.
public sealed partial class DanceLineGameController
{
    const int lifeLength = 30, PoolBatch = 4, MountainSeed = 4;
    static readonly Vector3 leftDir = Vector3.right, upDir = Vector3.forward;

    readonly List<BeatData> bgtDataList = [];
    readonly List<TileBoxData> tileBoxDataList = [];
    readonly Dictionary<int, TileBox> screenBoxDic = [];
    VDObjectPool<TileBox> gamePool;
    VDObjectPool<TileMountain> gameMountainPool;
    SceneObject boxTempGO, mapParentGO, poolParentGO, endBoxGO;
    SceneObject[] mountainPrefas;
    Transform environmentPlaneTrans, leftDoor, rightDoor;
    int recycleIdIndex = -2, boxIdIndex;
    /// <summary>
    /// The longest tile, but at least 10. It is also how far the line must be past a tile's end
    /// before the tile is taken back.
    /// </summary>
    float maxTileBoxLength;

    /// <summary>
    /// Taken from the clock, not from the hero: 3 seconds at speed 4 make 12.
    /// </summary>
    float Travelled => gameTime * moveSpeed;

    void InitTrack()
    {
        (mapParentGO, poolParentGO, endBoxGO) = (Part("MapLayer"), Part("Pool"), Part("End"));
        environmentPlaneTrans = Part("Plane").Transform;
        (leftDoor, rightDoor) = (Part("End/door/l").Transform, Part("End/door/r").Transform);
        boxTempGO = Template("TileBox");
        mountainPrefas = [Template("mountain1"), Template("mountain2")];
        InitPool(poolParentGO);
        InitMountainPool(MountainSeed);
    }

    void InitPool(SceneObject parent)
    {
        gamePool ??= VDPoolManager.Instance.CreatePool<TileBox>();
        for (int i = 0; i < PoolBatch; i++) gamePool.Release(VDUtils.Instance.CreateVD<TileBox>(boxTempGO, parent));
    }

    void InitMountainPool(int seed)
    {
        gameMountainPool ??= VDPoolManager.Instance.CreatePool<TileMountain>();
        // Seeded anew for each batch, so every refill brings the same mix of mountains.
        var random = new Random(seed);
        for (int i = 0; i < PoolBatch; i++)
            gameMountainPool.Release(VDUtils.Instance.CreateVD<TileMountain>(mountainPrefas[random.Next(2)], poolParentGO));
    }

    void SpawnListData()
    {
        // Before the lists are cleared, as it still looks up the old tiles in them.
        RecyleTileBox(true);
        bgtDataList.Clear();
        tileBoxDataList.Clear();
        maxTileBoxLength = 10;
        float[] starts = musicScoreRender.trackRenderArr[0].beatTimeOffsetArr ?? [];
        Vector3 place = Vector3.zero;
        for (int i = 0; i < starts.Length; i++)
        {
            bool isLast = i == starts.Length - 1;
            // A tile lasts until the next beat, and the last one until the end of the score plus 2
            // units. With speed 4, starts 0, 0.5 and 1.5 and a total of 2, the lengths are 2, 4
            // and 4.
            float length = isLast ? moveSpeed * (totalTime - starts[i]) + 2 : moveSpeed * (starts[i + 1] - starts[i]);
            // Even tiles run along z and odd ones along x, so each beat is a turn. The example
            // above starts its tiles at (0,0,0), (0,0,2) and (4,0,2).
            Vector3 direct = i % 2 == 1 ? leftDir : upDir;
            var beat = new BeatData(i % 7 + 1, length);
            bgtDataList.Add(beat);
            // The scale stretches only the axis of travel: a tile of length 4 along x becomes
            // (4,1,1).
            tileBoxDataList.Add(new()
            {
                id = i,
                tune = beat.tune,
                length = length,
                direct = direct,
                pos = place,
                scale = Vector3.one - direct + direct * length,
            });
            maxTileBoxLength = MathF.Max(maxTileBoxLength, length);
            place += direct * length;
        }
    }

    void InitMapTile()
    {
        while (boxIdIndex < tileBoxDataList.Count && tileBoxDataList[boxIdIndex].Distance < lifeLength) SpawnNext();
    }

    void UpdateBoxData()
    {
        SpawnBoxData();
        RecyleTileBox(false);
        MoveGround();
    }

    void MoveGround() => environmentPlaneTrans.Position = new(GetHeroLinePos().x + 50, -20, GetHeroLinePos().z + 50);

    void SpawnBoxData()
    {
        while (boxIdIndex < tileBoxDataList.Count)
        {
            // Having travelled 12, a tile at 50 is 38 away and waits; from 20 on it is placed. A
            // tile of length 30 or more is placed as soon as its turn comes, however far off.
            bool isFar = tileBoxDataList[boxIdIndex].Distance - Travelled > lifeLength;
            if (isFar && bgtDataList[boxIdIndex].length < lifeLength) return;
            SpawnNext();
        }
    }

    void SpawnNext()
    {
        SpawnTileBox(boxIdIndex++);
        if (boxIdIndex == tileBoxDataList.Count) SetLastPos();
    }

    void SpawnTileBox(int id)
    {
        // Odd tiles, those along x, carry a mountain.
        bool hasMountain = id % 2 == 1;
        if (gamePool.countInactive == 0) InitPool(poolParentGO);
        if (hasMountain && gameMountainPool.countInactive == 0) InitMountainPool(MountainSeed);
        TileBox tile = screenBoxDic[id] = gamePool.Get();
        tile.GetRoot().Active = true;
        tile.ChangeParent(mapParentGO.Transform);
        // The last two tiles are 2 wider than the rest.
        float width = id < tileBoxDataList.Count - 2 ? safeWidth : safeWidth + 2;
        tile.SetData(tileBoxDataList[id], width, hasMountain ? gameMountainPool.Get() : null);
    }

    void RecyleTileBox(bool recyleAll)
    {
        for (; recycleIdIndex < boxIdIndex; recycleIdIndex++)
        {
            if (recycleIdIndex < 0) continue;
            TileBoxData tileData = tileBoxDataList[recycleIdIndex];
            // Tiles lie in order of distance, so the first one still needed ends the search, and
            // the next call resumes there. With a longest tile of 10, one at 8 with length 4 goes
            // once more than 22 is travelled.
            if (!recyleAll && maxTileBoxLength >= Travelled - (tileData.Distance + tileData.length)) return;
            if (!screenBoxDic.Remove(recycleIdIndex, out TileBox tile)) continue;
            if (tile.mountain != null) Park(tile.mountain, gameMountainPool);
            // Cleared so that the tile, when used again, does not hand back a mountain that is
            // already in the pool.
            tile.mountain = null;
            Park(tile, gamePool);
        }
    }

    void Park<T>(T piece, VDObjectPool<T> pool) where T : VDComponent
    {
        piece.ChangeParent(poolParentGO.Transform);
        piece.GetRoot().Active = false;
        pool.Release(piece);
    }

    /// <summary>Puts the closed gate across the end of the path.</summary>
    void SetLastPos()
    {
        endBoxGO.Active = true;
        // The doors may still be swinging open from the last GameOver, and a running tween would
        // turn them again after they are shut here.
        Tween.Kill(leftDoor);
        Tween.Kill(rightDoor);
        leftDoor.LocalEulerAngles = rightDoor.LocalEulerAngles = Vector3.zero;
        TileBoxData last = tileBoxDataList[^1];
        bool isAlongX = last.direct == leftDir;
        // A path that ends along x needs the gate turned by 90 degrees and moved one unit along z.
        endBoxGO.Transform.LocalPosition = last.pos + last.direct * last.length + (isAlongX ? Vector3.forward : Vector3.zero);
        endBoxGO.Transform.LocalEulerAngles = new(0, isAlongX ? 90 : 0, 0);
    }
}
