/*
 * Describes the log lines about playlists, their slides, and the feeds and files that slides use.
 * A caller picks a name, and the interface, by way of FieldEvents, fixes which facts go with it.
 * Slide lines are mostly threaded by slideId and file lines by fileId; playlistId is present only
 * where an entry asks for it. One name begins with 'playlist.' in the singular, so a search for
 * 'playlists.' misses it, and a name that has shipped may not be changed.
 */
import type { FieldFacts, NoFacts } from '../facts';

/** Playlists and their slides, edited. */
export interface PlaylistEvents {
  'playlists.aliases.applied': {
    aliases: number;
    rewrote: number;
    merged: number;
    slides: number;
    playlists: number;
    /**
     * A count only. Which pair failed is told by 'playlists.aliases.entry-failed', with the old id
     * and the new one.
     */
    failed: number;
  };
  'playlists.aliases.cache-clear-failed': { error: string; code: string; reason: string; pairs: number };
  'playlists.aliases.entry-failed': {
    /**
     * The error, code and reason are all required strings, so a caller whose failure has no code
     * must still supply some text. The same three keys stand on
     * 'playlists.aliases.cache-clear-failed' and 'content.fetch.alias-heal-failed'.
     */
    error: string;
    code: string;
    reason: string;
    /**
     * Old and new are both plain strings. Giving them the wrong way round compiles and makes the
     * line tell the reverse.
     */
    oldFileId: string;
    newFileId: string;
  };
  'playlists.download-missing.cloud-failed': { playlistId: string; reason: string };
  'playlists.download-missing.service-music-failed': { playlistId: string; reason: string };
  'playlists.download-missing.stock-failed': { playlistId: string; reason: string };
  'playlists.download-missing.stock-item-failed': { reason: string };
  'playlists.download-missing.user-media-failed': { playlistId: string; reason: string };
  'playlists.drop.refused': { extension: string; reason: string };
  'playlists.file.healed-on-disk': { fileId: string };
  'playlists.key.refused': { slideId: string; reason: 'auth' | 'busy' | 'offline' | 'server' };
  'playlists.key.resolved': { slideId: string; key: string };
  'playlists.key.stale-file': { slideId: string };
  'playlists.key.stock': { slideId: string; key: string };
  'playlists.pads.queued': {
    playlistId: string;
    /**
     * Overlaps with the kinds of 'playlists.slides-changed.listener-failed' but is a separate
     * list: 'slide-add' here is 'slide-added' there. A search across both lines needs both
     * spellings.
     */
    reason:
      | 'audio-added'
      | 'bed-changed'
      | 'key-resolved'
      | 'media-replaced'
      | 'slide-add'
      | 'song-landed'
      | 'transition-set'
      | 'transpose';
    /**
     * Zero is accepted, so the line by itself does not prove that a pad was queued.
     */
    queued: number;
  };
  'playlists.paste.queue-failed': { reason: string };
  'playlists.picker.add-failed': { message: string; reason: string };
  'playlists.preview.corrupt': { fileId: string; endpoint: string };
  'playlists.preview.failed': { status?: number; reason: string; endpoint: string; fileId?: string };
  'playlists.preview.purge-failed': { fileId: string; reason: string };
  'playlists.preview.recover-failed': FieldFacts;
  'playlists.save.failed': FieldFacts;
  'playlists.save.fit-collision': { slideId: string; ignored: 'audio_background_image_fit' | 'image_fit' };
  'playlists.save.group-config-ignored': { slideId: string };
  'playlists.service-feed.empty': NoFacts;
  'playlists.service-feed.unavailable': { reason: string };
  'playlists.service-music.queue': { package: string; pending: number };
  'playlists.service-music.queue-failed': { fileId: string; reason: string };
  'playlists.service-music.titles-recomputed': { playlistId: string; changed: number };
  'playlists.service-roles.rebuild-skipped': FieldFacts;
  'playlists.service-roles.repaired': { playlistId: string; moved: number; cleared: number };
  'playlists.slide-audio.remove-failed': { slideId: string; reason: string };
  'playlists.slide-session.write-back-failed': { reason: string };
  'playlists.slide-shape.heal-type-unknown': {
    /**
     * Ids and types may be null separately. A primaryType of null beside a visualType of 'image'
     * shows which end could not be told, and the id, if there is one, says which file to look up.
     */
    primaryFileId: string | null;
    visualFileId: string | null;
    primaryType: string | null;
    visualType: string | null;
    slideId: string;
  };
  'playlists.slide-shape.healed-swapped-ends': {
    playlistId: string;
    slideId: string;
    audioFileId: string | null;
    imageFileId: string | null;
  };
  'playlists.slide-shape.link-type-mismatch': { slideId: string; fileId: string; expected: string; actual: string };
  'playlists.slide-shape.relink-failed': { fileId: string; error: string };
  'playlists.slide-shape.relinked': { fileId: string; slides: number };
  'playlists.slide-shape.repaired': { playlistId: string; slides: number };
  'playlists.slide-shape.song-link-unplaced': { slideId: string; fileId: string };
  'playlists.slide.audio-removed': { slideId: string; promoted: string };
  'playlists.slide.converted-to-entry': { slideId: string; backdrop: 'color' | 'image' | 'video' };
  'playlists.slide.converted-to-slide': { slideId: string; promoted: string };
  'playlists.slide.media-changed': {
    slideId: string;
    /**
     * Null stands for no file: from null to 'f2' reads as a slide that gained one, and from 'f2'
     * to null as a slide that lost it.
     */
    from: string | null;
    to: string | null;
    keptAudioBackground: boolean;
  };
  'playlists.slide.rearranged-to-audio': {
    slideId: string;
    /**
     * Required here, unlike the nullable audioFileId of
     * 'playlists.slide-shape.healed-swapped-ends'. A caller has to rule out null before it can
     * write this line.
     */
    audioFileId: string;
    visualType: 'color' | 'image' | 'video';
  };
  'playlists.slideshow-audio.landed-after-panel-closed': FieldFacts;
  'playlists.slideshow-audio.remove-failed': { slideId: string; reason: string };
  'playlists.slideshow-background.failed': FieldFacts;
  'playlists.slideshow-drop.failed': { reason: string };
  'playlists.slides-changed.listener-failed': {
    /**
     * Names the change that was being announced, while reason carries the failure as free text.
     * Group by this one, since its words are fixed.
     */
    kind:
      | 'audio-added'
      | 'connector-set'
      | 'key-offset-saved'
      | 'key-resolved'
      | 'media-replaced'
      | 'slide-added'
      | 'slide-rewritten';
    reason: string;
  };
  'playlists.stock-feed.changed': NoFacts;
  'playlists.stock-feed.landing-unavailable': { reason: string };
  'playlists.stock-feed.revalidation-failed': { reason: string };
  'playlists.stock-feed.updated': { categories: number };
  'playlists.stock-feed.url-changed': NoFacts;
  'playlists.video-to-song': {
    slideId: string;
    /**
     * The same key stands on 'playlists.video-to-song.waiting-for-service', so the two lines can
     * be joined by it.
     */
    packageFileId: string;
    /**
     * One of four fixed words here, but free text under the same key in
     * 'playlists.video-to-song.failed'. Filter by name before counting reasons.
     */
    reason: 'forced' | 'requested' | 'upgraded' | 'waiting';
    dropped: string;
  };
  'playlists.video-to-song.failed': { slideId: string | null; reason: string };
  'playlists.video-to-song.package-not-queued': { productId: string; variantId: string | null; reason: string };
  'playlists.video-to-song.update-not-reached': { slideId: string };
  'playlists.video-to-song.waiting-for-service': { packageFileId: string };
  'playlist.slideshow.deleted': { slideId: string; playlistId: string; childCount: number };
}
