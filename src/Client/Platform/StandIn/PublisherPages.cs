namespace Larkfield;
static class PublisherPages { public static void Register() { } }
