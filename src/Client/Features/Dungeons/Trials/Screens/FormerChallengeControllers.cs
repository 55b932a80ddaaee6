namespace Larkfield;

// These components do nothing any more. Older layouts and scripts still name them.

[UnusedHere]
public class ChallengeGroupSlotController : Component;

[UnusedHere]
public class ChallengeSlotController : Component;

[UnusedHere]
public class ChallengeListSlotController : Component;

[UnusedHere]
public class ChallengeInfoController : Component;
