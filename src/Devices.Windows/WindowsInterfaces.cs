/*
 * Reaches Bluetooth low energy and the geographic position by calling the Windows Runtime through
 * its binary COM interfaces. A factory or statics interface gives the first object or an nint for
 * an asynchronous operation; once awaited, its result is read through the next interface, and a
 * cast asks the same object for another of its interfaces. Events run the other way: a handler
 * class wraps a delegate, is given to an Add method, and Windows calls its Invoke. The order of
 * methods, the enum values and the struct layout are all part of the binary contract, so moving a
 * member calls or reads something else without a compile error.
 */
using System.Runtime.InteropServices;
using System.Runtime.InteropServices.Marshalling;

namespace Devices;

// The interfaces of Windows that we call, under its own names. A call is found by its place, so the ones before it stand here too, without
// their arguments; the ones after it are left out. What ends in Async returns a promise for WindowsObjects.Await.

[GeneratedComInterface, Guid("af86e2e0-b12d-4c6a-9c5a-d7aa65101e90")]
partial interface IInspectable
{
    /// <summary>
    /// These three fill places 3 to 5, after the three of IUnknown, so the first method of an
    /// interface derived from this one stands at place 6.
    /// </summary>
    void GetIids();
    void GetRuntimeClassName();
    void GetTrustLevel();
}

[GeneratedComInterface, Guid("00000035-0000-0000-c000-000000000046")]
partial interface IActivationFactory : IInspectable
{
    /// <summary>
    /// Gives the new object only as IInspectable; a cast then asks it for the interface that is
    /// wanted.
    /// </summary>
    IInspectable ActivateInstance();
}

/// <summary>
/// The numbers come from the order, here 0 to 3, and Windows returns them as plain integers. Only
/// Started means that the operation is still under way.
/// </summary>
enum AsyncStatus { Started, Completed, Canceled, Error }

[GeneratedComInterface, Guid("00000036-0000-0000-c000-000000000046")]
partial interface IAsyncInfo : IInspectable
{
    void Id();
    AsyncStatus Status();
    void ErrorCode();
    /// <summary>
    /// Asks the operation to stop; it may still end as Completed if it was already done.
    /// </summary>
    void Cancel();
}

[GeneratedComInterface, Guid("30d5a829-7fa4-4026-83bb-d75bae4ea99e")]
partial interface IClosable : IInspectable
{
    void Close();
}

[GeneratedComInterface, Guid("71af914d-c10f-484b-bc50-14bc623b3a27")]
partial interface IBufferFactory : IInspectable
{
    /// <summary>
    /// The capacity is in bytes. A new buffer has length 0 until SetLength is called, however large
    /// its capacity.
    /// </summary>
    IBuffer Create(int capacity);
}

[GeneratedComInterface, Guid("905a0fe0-bc53-11df-8c49-001e4fc686da")]
partial interface IBuffer : IInspectable
{
    void Capacity();
    int Length();
    /// <summary>
    /// Must not exceed the capacity. For 5 bytes: Create(5), write them at the address from
    /// IBufferByteAccess, then SetLength(5).
    /// </summary>
    void SetLength(int length);
}

[GeneratedComInterface, Guid("905a0fef-bc53-11df-8c49-001e4fc686da")]
partial interface IBufferByteAccess
{
    /// <summary>
    /// The bare address of the bytes, which holds only while the buffer object is alive. This
    /// interface derives from IUnknown directly, so the method stands at place 3; deriving it from
    /// IInspectable would shift it to 6.
    /// </summary>
    nint Buffer();
}

/// <summary>Says that a listener may be called from any thread.</summary>
[GeneratedComInterface, Guid("94ea2b94-e9cc-49e0-c0ff-ee64ca8f5b90")]
partial interface IAgileObject;

#region Bluetooth

[GeneratedComInterface, Guid("8b02fb6a-ac4c-4741-8661-8eab7d17ea9f")]
partial interface IBluetoothAdapterStatics : IInspectable
{
    void GetDeviceSelector();
    void FromIdAsync();
    /// <summary>
    /// The operation may succeed and still yield null, on a machine without a Bluetooth adapter.
    /// </summary>
    nint GetDefaultAsync();
}

[GeneratedComInterface, Guid("7974f04c-5f7a-4a34-9225-a855f84b1a8b")]
partial interface IBluetoothAdapter : IInspectable
{
    void DeviceId();
    void BluetoothAddress();
    void IsClassicSupported();
    /// <summary>
    /// A boolean of the Windows Runtime is one byte, not the four of a Win32 BOOL, so the width has
    /// to be named.
    /// </summary>
    [return: MarshalAs(UnmanagedType.U1)] bool IsLowEnergySupported();
    void IsPeripheralRoleSupported();
    void IsCentralRoleSupported();
    void IsAdvertisementOffloadSupported();
    nint GetRadioAsync();
}

enum RadioState { Unknown, On, Off, Disabled }

enum RadioAccessStatus { Unspecified, Allowed, DeniedByUser, DeniedBySystem }

[GeneratedComInterface, Guid("5fb6a12e-67cb-46ae-aae9-65919f86eff4")]
partial interface IRadioStatics : IInspectable
{
    void GetRadiosAsync();
    void GetDeviceSelector();
    void FromIdAsync();
    /// <summary>
    /// The operation ends in a RadioAccessStatus, as does SetStateAsync of IRadio; a refusal is
    /// thus a value to check and not an exception.
    /// </summary>
    nint RequestAccessAsync();
}

[GeneratedComInterface, Guid("252118df-b33e-416a-875f-1cf38ae2d83e")]
partial interface IRadio : IInspectable
{
    nint SetStateAsync(RadioState state);
    void AddStateChanged();
    void RemoveStateChanged();
    RadioState State();
}

/// <summary>
/// Passive is 0 and only listens; Active is 1 and also asks each advertiser for its scan response,
/// which may carry more, such as the name.
/// </summary>
enum BluetoothLEScanningMode { Passive, Active }

[GeneratedComInterface, Guid("a6ac336f-f3d3-4297-8d6c-c81ea6623f40")]
partial interface IBluetoothLEAdvertisementWatcher : IInspectable
{
    void MinSamplingInterval();
    void MaxSamplingInterval();
    void MinOutOfRangeTimeout();
    void MaxOutOfRangeTimeout();
    void Status();
    void ScanningMode();
    void SetScanningMode(BluetoothLEScanningMode mode);
    void SignalStrengthFilter();
    void SetSignalStrengthFilter();
    void AdvertisementFilter();
    void SetAdvertisementFilter();
    void Start();
    void Stop();
    /// <summary>
    /// The number returned is the token of this registration, by which Windows tells one listener
    /// from another.
    /// </summary>
    long AddReceived(IReceivedHandler handler);
}

[GeneratedComInterface, Guid("27987ddf-e596-41be-8d43-9e6731d4a913")]
partial interface IBluetoothLEAdvertisementReceivedEventArgs : IInspectable
{
    /// <summary>
    /// Signed, since strengths in dBm are normally negative: -50 is a nearer or stronger sender
    /// than -90.
    /// </summary>
    short RawSignalStrengthInDBm();
    /// <summary>
    /// The 48 bits of the address lie in the low part of the number, the same form that
    /// FromBluetoothAddressAsync takes.
    /// </summary>
    ulong BluetoothAddress();
    void AdvertisementType();
    void Timestamp();
    IBluetoothLEAdvertisement Advertisement();
}

[GeneratedComInterface, Guid("066fb2b7-33d1-4e7d-8367-cf81d0f79653")]
partial interface IBluetoothLEAdvertisement : IInspectable
{
    void Flags();
    void SetFlags();
    /// <summary>
    /// A handle to a Windows Runtime string, not a pointer to characters; whoever receives it has
    /// to read and release it as such.
    /// </summary>
    nint LocalName();
}

[GeneratedComInterface, Guid("c8cf1a19-f0b6-4bf0-8689-41303de2d9f4")]
partial interface IBluetoothLEDeviceStatics : IInspectable
{
    void FromIdAsync();
    /// <summary>
    /// May yield null when Windows can't find the device for the address.
    /// </summary>
    nint FromBluetoothAddressAsync(ulong address);
}

enum BluetoothConnectionStatus { Disconnected, Connected }

[GeneratedComInterface, Guid("b5ee2f7b-4ad8-4642-ac48-80a0b500e887")]
partial interface IBluetoothLEDevice : IInspectable
{
    void DeviceId();
    void Name();
    void GattServices();
    BluetoothConnectionStatus ConnectionStatus();
    void BluetoothAddress();
    void GetGattService();
    void AddNameChanged();
    void RemoveNameChanged();
    void AddGattServicesChanged();
    void RemoveGattServicesChanged();
    long AddConnectionStatusChanged(IConnectionStatusChangedHandler handler);
}

enum BluetoothCacheMode { Cached, Uncached }

[GeneratedComInterface, Guid("aee9e493-44ac-40dc-af33-b2c13c01ca46")]
partial interface IBluetoothLEDevice3 : IInspectable
{
    void DeviceAccessInformation();
    void RequestAccessAsync();
    void GetGattServicesAsync();
    /// <summary>
    /// Uncached asks the device itself, while Cached may answer from what Windows remembers of it.
    /// IBluetoothLEDevice3 is a further interface of the device object, reached by a cast.
    /// </summary>
    nint GetGattServicesWithCacheModeAsync(BluetoothCacheMode mode);
}

/// <summary>
/// The outcome of a request over the air. An operation can be Completed as an AsyncStatus and still
/// carry Unreachable here, so both need a look.
/// </summary>
enum GattCommunicationStatus { Success, Unreachable, ProtocolError, AccessDenied }

[GeneratedComInterface, Guid("171dd3ee-016d-419d-838a-576cf475a3d8")]
partial interface IGattDeviceServicesResult : IInspectable
{
    GattCommunicationStatus Status();
    void ProtocolError();
    /// <summary>
    /// A bare pointer to a read-only list of the services, as the generic list type has no
    /// declaration here.
    /// </summary>
    nint Services();
}

[GeneratedComInterface, Guid("ac7b7c05-b33c-47cf-990f-6b8f5577df71")]
partial interface IGattDeviceService : IInspectable
{
    void GetCharacteristics();
    void GetIncludedServices();
    void DeviceId();
    Guid Uuid();
}

[GeneratedComInterface, Guid("b293a950-0c53-437c-a9b3-5c3210c6e569")]
partial interface IGattDeviceService3 : IInspectable
{
    void DeviceAccessInformation();
    void Session();
    void SharingMode();
    void RequestAccessAsync();
    void OpenAsync();
    /// <summary>
    /// Ends in an IGattCharacteristicsResult. The cast from IGattDeviceService leads to this
    /// interface.
    /// </summary>
    nint GetCharacteristicsAsync();
}

[GeneratedComInterface, Guid("1194945c-b257-4f3e-9db7-f68bc9a9aef2")]
partial interface IGattCharacteristicsResult : IInspectable
{
    void Status();
    void ProtocolError();
    nint Characteristics();
}

enum GattWriteOption { WriteWithResponse, WriteWithoutResponse }

/// <summary>
/// Values 0, 1 and 2 go to the characteristic's descriptor. Notify sends changes without an
/// acknowledgement, Indicate waits for one.
/// </summary>
enum GattClientCharacteristicConfigurationDescriptorValue { None, Notify, Indicate }

[GeneratedComInterface, Guid("59cb50c1-5934-4f68-a198-eb864fa44e6b")]
partial interface IGattCharacteristic : IInspectable
{
    void GetDescriptors();
    void CharacteristicProperties();
    void ProtectionLevel();
    void SetProtectionLevel();
    void UserDescription();
    Guid Uuid();
    void AttributeHandle();
    void PresentationFormats();
    void ReadValueAsync();
    void ReadValueWithCacheModeAsync();
    void WriteValueAsync();
    /// <summary>
    /// WriteWithoutResponse is quicker, but its success doesn't prove that the device took the
    /// value.
    /// </summary>
    nint WriteValueWithOptionAsync(IBuffer value, GattWriteOption option);
    void ReadClientCharacteristicConfigurationDescriptorAsync();
    /// <summary>
    /// Adding a ValueChanged handler alone brings nothing from the device: it starts sending once
    /// Notify or Indicate is written here.
    /// </summary>
    nint WriteClientCharacteristicConfigurationDescriptorAsync(GattClientCharacteristicConfigurationDescriptorValue value);
    long AddValueChanged(IValueChangedHandler handler);
}

[GeneratedComInterface, Guid("d21bdb54-06e3-4ed8-a263-acfac8ba7313")]
partial interface IGattValueChangedEventArgs : IInspectable
{
    IBuffer CharacteristicValue();
}

// Windows has one generic handler; its id follows from the sender's type and from that of what is told.

[GeneratedComInterface, Guid("90eb4eca-d465-5ea0-a61c-033c8c5ecef2")]
partial interface IReceivedHandler
{
    /// <summary>
    /// Handlers derive from IUnknown alone, so Invoke stands at place 3. The sender stays a bare
    /// pointer because ReceivedHandler doesn't use it.
    /// </summary>
    void Invoke(nint sender, IBluetoothLEAdvertisementReceivedEventArgs seen);
}

[GeneratedComInterface, Guid("a90661e2-372e-5d1e-bbbb-b8a2ce0e7c4d")]
partial interface IConnectionStatusChangedHandler
{
    void Invoke(IBluetoothLEDevice sender, nint nothing);
}

[GeneratedComInterface, Guid("c1f420f6-6292-5760-a2c9-9ddf98683cfc")]
partial interface IValueChangedHandler
{
    void Invoke(nint sender, IGattValueChangedEventArgs change);
}

[GeneratedComClass]
sealed partial class ReceivedHandler(Action<IBluetoothLEAdvertisementReceivedEventArgs> heard) : IReceivedHandler, IAgileObject
{
    public void Invoke(nint sender, IBluetoothLEAdvertisementReceivedEventArgs seen) => heard(seen);
}

[GeneratedComClass]
sealed partial class ConnectionStatusChangedHandler(Action<IBluetoothLEDevice> heard) : IConnectionStatusChangedHandler, IAgileObject
{
    /// <summary>
    /// The event carries no data of its own, so the listener gets the sender and can ask it for
    /// ConnectionStatus.
    /// </summary>
    public void Invoke(IBluetoothLEDevice sender, nint nothing) => heard(sender);
}

[GeneratedComClass]
sealed partial class ValueChangedHandler(Action<byte[]> heard) : IValueChangedHandler, IAgileObject
{
    /// <summary>
    /// The bytes are taken out during the call, so the listener gets a managed array and needn't
    /// deal with the buffer.
    /// </summary>
    public void Invoke(nint sender, IGattValueChangedEventArgs change) => heard(WindowsObjects.BytesOf(change.CharacteristicValue()));
}

#endregion

#region Location

[GeneratedComInterface, Guid("a9c3bf62-4524-4989-8aa9-de019d2e551f")]
partial interface IGeolocator : IInspectable
{
    void DesiredAccuracy();
    void SetDesiredAccuracy();
    void MovementThreshold();
    void SetMovementThreshold();
    void ReportInterval();
    void SetReportInterval();
    void LocationStatus();
    /// <summary>
    /// The operation yields an IGeoposition, which WindowsLocation awaits.
    /// </summary>
    nint GetGeopositionAsync();
}

[GeneratedComInterface, Guid("c18d0454-7d41-4ff7-a957-9dffb4ef7f5b")]
partial interface IGeoposition : IInspectable
{
    IGeocoordinate Coordinate();
}

[GeneratedComInterface, Guid("ee21a3aa-976a-4c70-803d-083ea55bcbc4")]
partial interface IGeocoordinate : IInspectable
{
    void Latitude();
    void Longitude();
    void Altitude();
    double Accuracy();
    /// <summary>
    /// Null when the altitude has no known accuracy, so check it before asking for Value.
    /// </summary>
    IReferenceOfDouble AltitudeAccuracy();
    void Heading();
    void Speed();
    /// <summary>In steps of 100 ns since 1601.</summary>
    long Timestamp();
}

/// <summary>A number that may be missing.</summary>
[GeneratedComInterface, Guid("2f2d6c29-5473-5f3e-92e7-96572bb990e2")]
partial interface IReferenceOfDouble : IInspectable
{
    double Value();
}

[GeneratedComInterface, Guid("feea0525-d22c-4d46-b527-0b96066fc7db")]
partial interface IGeocoordinateWithPoint : IInspectable
{
    /// <summary>
    /// The coordinate object answers to this interface too; a cast from IGeocoordinate gets here.
    /// </summary>
    IGeopoint Point();
}

struct BasicGeoposition
{
    /// <summary>
    /// Windows fills these as three doubles in a row, 24 bytes, so their order must stay: swapping
    /// two would silently exchange their values.
    /// </summary>
    public double Latitude, Longitude, Altitude;
}

[GeneratedComInterface, Guid("6bfa00eb-e56e-49bb-9caf-cbaa78a8bcef")]
partial interface IGeopoint : IInspectable
{
    BasicGeoposition Position();
}

#endregion
