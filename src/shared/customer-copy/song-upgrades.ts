/** A song that is here as its video, and could be here as a multitrack song. */
export const SONG_UPGRADE_COPY = {
  upgrade: 'Upgrade to multitrack',
  upgradeAll: 'Upgrade all available',
  upgradeAllShort: 'Upgrade all',
  upgrading: 'Upgrading to multitrack…',
  upgraded: 'Multitrack',
  undo: 'Undo upgrade',
  undoShort: 'Undo',
  confirm: 'Upgrade',
  available: 'Multitrack available',
  nothingToUpgrade: 'No downloaded songs have a multitrack version yet.',
  keepsOldVersions:
    'We will keep the old versions available for 7 days to undo if you change your mind. After this time they will be deleted and this cannot be undone.',
  notReachable: "The multitrack version can't be fetched right now. Check your connection and try again.",
  undoFailed: "The upgrade couldn't be undone. Try again.",
  trimTitle: 'Some slides will lose their trim',
  trimLead: "A multitrack song can't keep a trim, so these slides will play the whole song and be marked for review.",
} as const;

/**
 * Number and noun together, so that the title, progress and failure texts agree with the count in
 * the same way: 1 gives "1 song", while 0 and 3 give "0 songs" and "3 songs".
 */
const songs = (count: number): string => (count === 1 ? '1 song' : `${count} songs`);

export const songUpgradeAllTitle = (count: number): string => `Upgrade ${songs(count)} to multitrack?`;

/**
 * Both sentences are written out instead of using songs(), because "downloaded" stands between
 * number and noun and the verb changes too: 1 gives "song has", 2 gives "songs have". Zero takes
 * the plural and still yields a sentence, so an empty result has to be handled by the caller.
 */
export const songUpgradeBannerText = (count: number): string =>
  count === 1
    ? '1 downloaded song has a multitrack version available.'
    : `${count} downloaded songs have a multitrack version available.`;

export const songUpgradeUnderWay = (count: number): string => `Upgrading ${songs(count)} to multitrack…`;

/**
 * Takes the number that failed, not the number tried. "Couldn't" fits one song and several, so
 * only the noun has to change.
 */
export const songUpgradeNotReached = (count: number): string =>
  `${songs(count)} couldn't be upgraded right now. Check your connection and try again.`;

/**
 * Both numbers are shown as given, with no rounding or limit: 2 and 5 read "Checking 2 of 5…", and
 * a total of 0 would read "of 0". The caller keeps the first within the second.
 */
export const songUpgradeChecking = (checked: number, total: number): string => `Checking ${checked} of ${total}…`;

export const songUpgradeStarting = (started: number, total: number): string => `Starting ${started} of ${total}…`;

/** With the last day as the operator reads dates. */
export const songUpgradeUndoUntil = (day: string): string =>
  `You can undo this until ${day}. After that the old version is deleted.`;

/** The change from songs as videos to multitrack songs, in its three stages. */
export const MULTITRACK_NOTICE_COPY = {
  newTitle: 'New multitrack version',
  newBody: 'Mix each part, change the key and shape the arrangement for your service.',
  offerTitle: 'A new multitrack version is ready',
  offerBody: 'Upgrade to mix each part, change the key and shape the arrangement.',
  urgedTitle: 'This song uses the older video format',
  urgedBody: 'Video songs are being retired. Upgrade to multitrack to keep this song in your services.',
  olderFormat: 'Older video format',
} as const;
