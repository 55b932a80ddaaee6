namespace Larkfield;

// Older layouts and scripts name these components. They do nothing any more.

public class ChallengeGroupSlotController : Component;

public class ChallengeSlotController : Component;

public class ChallengeListSlotController : Component;

public class ChallengeInfoController : Component;
