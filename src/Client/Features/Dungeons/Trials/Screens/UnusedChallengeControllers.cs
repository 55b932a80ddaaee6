namespace Larkfield;

// These components do nothing. Layouts and scripts can name them.

[UnusedHere]
public class ChallengeGroupSlotController : Component;

[UnusedHere]
public class ChallengeSlotController : Component;

[UnusedHere]
public class ChallengeListSlotController : Component;

[UnusedHere]
public class ChallengeInfoController : Component;
