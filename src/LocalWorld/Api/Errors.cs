namespace Larkfield.LocalWorld;

/// Error codes as the client knows them; it has the texts.
static class Errors
{
    public const int ServerError = 1010, NameTaken = 1009, BadName = 1013, BadNameLength = 1014, BadArguments = 1018, AccountExists = 1025,
        AlreadyEntered = 1028, NoSuchPlayer = 7001, NotSignedIn = 7002,
        NoSuchAttachment = 6059, MailForOtherHero = 7007, MailTooOld = 7016, NoGuild = 8004;
}
