namespace CServer;

public enum EConnectState { e01_wait = 1, e02_Success = 2, e03_Fail = 3 }
