/*
 * Sets the facts of log lines about songs: their mixes, arrangements, saves and the change from
 * video to song. Upgrade lines are mostly threaded by productId and variantId, but those about a
 * video carry only its fileId, so following one upgrade to its files needs the lines around it.
 * The entries typed FieldFacts promise no particular key. A reader of the log must allow for any
 * of them being absent.
 */
import type { FieldFacts } from '../facts';

/** Songs: their mixes, their upgrades from video, their editor. */
export interface SongEvents {
  'songs.background.queue-failed': { fileId: string; songId: string; reason: string };
  'songs.conversion.failed': { fileId: string | null; reason: string };
  'songs.download-again.stems-failed': { fileId: string; reason: string };
  'songs.downloads.convert-waits-for-service': { to: string };
  'songs.downloads.converted': { to: 'full' | 'light'; songs: number };
  'songs.downloads.freed-unplayed': FieldFacts;
  'songs.first-arrangement.failed': { fileId: string; songId: string; reason: string };
  'songs.full-extras.refetch-refused': { fileId: string; reason: string | null };
  'songs.full-mix.kept': FieldFacts;
  'songs.full-mix.none-listed': { fileId: string };
  'songs.full-mix.not-queued': { fileId: string; reason: string };
  'songs.full-mix.not-removed': { fileId: string };
  'songs.full-mix.playlist-not-asked': { playlistId: string; reason: string };
  'songs.full-mix.removed': { fileId: string };
  'songs.full-mix.removed-from-card': { fileId: string };
  'songs.full-mix.settle-failed': { reason: string };
  'songs.full-mix.size-not-read': { fileId: string; reason: string };
  'songs.full-mixer.not-set': { arrangementId: string; reason: string };
  'songs.save.refused': {
    editor: 'arrangement' | 'newArrangement' | 'slide';
    /**
     * One key for all three editors, so read it together with editor; the id alone does not say
     * what it belongs to.
     */
    id: string;
    /**
     * A fixed word to count by, while reason beside it is free text. Adding a refusal means adding
     * it here first, or the call that logs it does not compile.
     */
    refusal:
      | 'arrangementGone'
      | 'diskFull'
      | 'noName'
      | 'notASongSlide'
      | 'notDownloaded'
      | 'notStored'
      | 'revertOnAir'
      | 'unreadable';
    reason: string;
  };
  'songs.upgrade.check-not-reached': { productId: string; variantId: string; reason: string };
  'songs.upgrade.closed-without-package': { productId: string; variantId: string };
  'songs.upgrade.lapsed': { productId: string; variantId: string };
  'songs.upgrade.not-reached': { productId: string; variantId: string };
  'songs.upgrade.package-not-reached': { productId: string; variantId: string | null; reason: string };
  'songs.upgrade.requested': { productId: string; variantId: string; videos: number };
  'songs.upgrade.settle-failed': { productId: string | null; variantId: string | null; reason: string };
  'songs.upgrade.undone': { productId: string; variantId: string; slides: number };
  'songs.upgrade.upgraded': { productId: string; variantId: string; slides: number };
  'songs.upgrade.video-kept': { fileId: string };
  'songs.upgrade.video-remove-failed': { fileId: string; reason: string };
  'songs.upgrade.video-removed': { fileId: string };
  'songs.upgrade.video-restored': { fileId: string };
  'songs.upgrade.waiting-for-service': { productId: string; variantId: null };
}
