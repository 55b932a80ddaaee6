using RC;

namespace Larkfield.LocalWorld;

/// The player has no friends yet. A line goes when its handler comes.
[AwaitedCalls(
    typeof(friend.get_friend_list_res))]
static class AwaitedSocial;
