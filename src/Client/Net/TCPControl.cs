namespace Larkfield;

/// <summary>The control code at the start of every packet on the game socket.</summary>
public enum TCPControl : byte
{
    CTRL_SYN = 0,
    CTRL_SYN_FAILED = 1,
    CTRL_SYNACK = 2,
    CTRL_RESYN = 3,
    CTRL_RESYN_FAILED = 4,
    CTRL_RESYNACK = 5,
    CTRL_FIN = 6,
    CTRL_BADDATA = 7,
    CTRL_DATA = 8,
    CTRL_PING = 9,
    CTRL_PONG = 10,
}
