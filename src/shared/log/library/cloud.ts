/*
 * Lists the log lines about playlists that travel to and from the cloud, each name with the shape
 * of its facts. The interface flows into FieldEvents, where the build fails if a fact is not plain
 * data or if a path-like key holds a free string. Pull, push and stub lines share serverId as
 * their usual thread, while lines about a single file or item carry fileId, hash or itemId
 * instead. Lines with no id can be placed only by their neighbours in the log.
 */
import type { NoFacts } from '../facts';

/** Playlists on their way to the cloud and back. */
export interface CloudEvents {
  'cloud.delete.failed': { serverId: string; error: string };
  'cloud.delete.ok': { serverId: string };
  'cloud.download-missing.done': { downloaded: number; expired: number; playlistId: string };
  'cloud.download-missing.included-unreadable': { defaultId: string; error: string };
  'cloud.gate.version-malformed': { minAppVersion: string };
  'cloud.hydrate.half-failed': { half: 'stock' | 'store'; error: string };
  'cloud.list.failed': { error: string };
  'cloud.list.ok': { count: number };
  'cloud.list.requested': NoFacts;
  'cloud.pull.alias-sweep-failed': { error: string };
  'cloud.pull.done': {
    slides: number;
    store: number;
    stock: number;
    expired: number;
    /**
     * A failed or gated pull carries serverId without playlistId, so this is the key that joins
     * those lines to a finished pull. Both ids are plain strings: swapping them still compiles.
     */
    serverId: string;
    playlistId: string;
  };
  'cloud.pull.failed': { serverId: string; error: string };
  'cloud.pull.gated': { serverId: string; requires: string; appVersion: string };
  'cloud.pull.media-titles-failed': { error: string };
  'cloud.pull.pad-queue-failed': { error: string };
  'cloud.pull.reconcile-failed': { error: string };
  'cloud.pull.service-music-no-feed': { context: 'download-missing' | 'pull'; packages: number };
  'cloud.pull.service-music-queue-failed': { context: 'download-missing' | 'pull'; fileId: string; error: string };
  'cloud.pull.service-music-seeded': {
    /**
     * The same two words stand in the other service music lines that have a context. One name
     * serves both occasions, and this fact alone tells them apart.
     */
    context: 'download-missing' | 'pull';
    packages: number;
    referenced: number;
    queued: number;
    tracked: number;
  };
  'cloud.pull.song-document-refused': {
    /**
     * Null says that no position is known. Zero is a legal number here, so compare with null and
     * do not test for truth.
     */
    position: number | null;
    reason: 'invalid' | 'not-an-object' | 'not-text' | 'too-large' | 'unreadable';
  };
  'cloud.pull.stock-catalogue-failed': { error: string };
  'cloud.pull.stock-not-found': { itemId: string; stockKey: string | null };
  'cloud.pull.stock-queue-failed': { itemId: string; error: string };
  'cloud.pull.store-queue-failed': { itemId: string; error: string };
  'cloud.pull.stub-replaced': { serverId: string; playlistId: string };
  'cloud.pull.unknown-slideshow': { position: number | null; token: string | null };
  'cloud.pull.user-media-download-failed': { hash: string; error: string };
  'cloud.pull.user-media-expired': { count: number };
  'cloud.pull.user-media-unanswered': { count: number };
  'cloud.push.blocked': { serverId: string; requires: string; appVersion: string };
  'cloud.push.changed-elsewhere': { serverId: string };
  'cloud.push.done': { serverId: string; slides: number; userFiles: number };
  'cloud.push.multipart-complete': { parts: number; fileId: string | undefined; hash: string };
  'cloud.push.multipart-start': { size: number; parts: number; fileId: string | undefined; hash: string };
  'cloud.push.refused': { code?: string; serverId: string; slides: number; error: string };
  'cloud.push.stale-stub-dropped': { serverId: string; satisfies: string; appVersion: string };
  'cloud.push.upload-retry': {
    attempt: number;
    /**
     * The limit travels with the attempt, so 3 of 5 can still be read in a log from a version with
     * another limit.
     */
    maxAttempts: number;
    error: string;
    label: 'part' | 'put';
    /**
     * May be undefined, and JSON then drops the key. The hash is a required string here and on the
     * multipart lines, so match an upload by that.
     */
    fileId: string | undefined;
    hash: string;
  };
  'cloud.service-music.seed-failed': { context: 'download-missing' | 'pull'; error: string };
  'cloud.stubs.list-failed': { error: string };
  'cloud.stubs.pruned': { serverId: string; satisfies: string; appVersion: string };
  'cloud.stubs.remove-failed': { error: string };
  'cloud.stubs.remove-refused': { serverId: string; reason: string };
  'cloud.stubs.removed-locally': { serverId: string };
}
