/*
 * Creates the square under the nearest canvas on the first frame, places it from the screen's top
 * right corner, and then sets the offsets of two elements given from outside.
 */
using CSGames;
using StageEngine;

namespace AppScripts;

/// <summary>Places a square by the screen's corner and two elements over its halves.</summary>
public sealed class DrawLine : Component
{
    public SceneObject go, go1;

    protected override void OnFirstFrame()
    {
        UIManager _uiManager = UIManager.Instance;
        SceneObject line = _uiManager.CreatLine(100, 100, 0, 0, 0, 1, 0);
        line.Transform.SetParent(Object.GetInParents<Canvas>().Transform, false);
        Vector3 corner = _uiManager.Right_Top_Position(-100, -100);
        _uiManager.SetUIRectPosition(line, corner.x, corner.y, corner.z);
        // With screenY at 1080 the two calls pass -540 and 20, then -20 and 540, so the ranges
        // overlap from -20 to 20.
        _uiManager.SetUIOffset(go, -20, -_uiManager.screenY / 2, 20, 20);
        _uiManager.SetUIOffset(go1, -20, -20, 20, _uiManager.screenY / 2);
    }
}
