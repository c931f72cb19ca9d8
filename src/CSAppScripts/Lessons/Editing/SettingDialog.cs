using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>A dialog in which an author sets something of one resource. It keeps nothing: whoever opened it is told.</summary>
public abstract class SettingDialog : Component
{
    protected int resourcesId;
    protected BITResource bitResource;

    protected void Open(int resKey, BITResource res)
    {
        (resourcesId, bitResource) = (resKey, res);
        Object.Active = true;
    }

    protected static void OnTap(SceneObject button, Action action) => ClickListener.Get(button).onClick = _ => action();

    /// <summary>
    /// Closes, changes the resource in place and reports it with a copy of what it was. Without a listener nothing changes.
    /// </summary>
    protected void Report(object data, onSampleSettingCallback callback)
    {
        Object.Active = false;
        if (callback == null) return;
        var backup = new BITResource
        {
            id = bitResource.id,
            name = bitResource.name,
            type = bitResource.type,
            data = bitResource.data,
            obj = bitResource.obj,
        };
        bitResource.data = data;
        callback(resourcesId, bitResource, backup);
    }
}
