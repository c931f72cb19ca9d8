/*
 * Pairs a resource with its object's active state: Show sets both, setRes changes the resource
 * alone, and Hidden switches the object off but keeps the resource.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Keeps a resource and shows or hides its object.</summary>
public sealed class VOff : Component
{
    BITResource _curBITResource;

    public void Show(BITResource bitResource)
    {
        _curBITResource = bitResource;
        Object.Active = true;
    }

    public void setRes(BITResource res) => _curBITResource = res;
    public void Hidden() => Object.Active = false;
    public bool isShowing() => Object.Active;
    public BITResource GetBITResource() => _curBITResource;
}
