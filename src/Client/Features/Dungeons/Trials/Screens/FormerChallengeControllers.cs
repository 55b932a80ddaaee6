namespace Larkfield;

// These components do nothing any more. Older layouts and scripts still name them.

public class ChallengeGroupSlotController : Component;

public class ChallengeSlotController : Component;

public class ChallengeListSlotController : Component;

public class ChallengeInfoController : Component;
