namespace CSAppScripts;

/// <summary>
/// The application around the app: it opens pages and dialogs, moves files and knows the device. Asked by method name;
/// what it has to say later it sends with <see cref="NativeBridgeHelper.Receive"/>.
/// </summary>
public interface IHost
{
    /// <summary>Null for a method without a result.</summary>
    object Call(string method, object[] arguments);
}
