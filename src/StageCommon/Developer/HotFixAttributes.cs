namespace StgComm;

// Marks for the generators of the hot-fix host: what needs an adapter, a call binding, or a registered delegate.

public sealed class HotFix_AdapterAttribute : Attribute;

public sealed class HotFix_BindingAttribute : Attribute;

public sealed class HotFix_DelegateAttribute : Attribute;
