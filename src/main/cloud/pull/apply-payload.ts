/*
 * Stores a playlist of the account in the database, inside one transaction. The playlist's row is
 * made first, then its slides in the order they came, then the connectors, which need the stored
 * slides to attach to. Along the way `Found` gathers two lists: references whose files must be
 * downloaded, and references to store files that are already here. A song slide with a trusted
 * document takes its layers from that document instead of the columns. An error anywhere, such as
 * an unknown kind of slide, leaves the transaction and ends the pull.
 */
import type { CloudPullMode } from '../../../shared/ipc/cloud-sync';
import type { Log } from '../../../shared/log';
import { wireText } from '../../../shared/playlists/wire-text';
import {
  awaitedReference,
  type IncomingReference,
  SLIDESHOW_SLOTS,
  withAwaited,
} from '../../../shared/slides/awaited-files';
import type { SlideDocument } from '../../../shared/slides/document';
import { incomingDocument } from '../../../shared/slides/incoming-document';
import { project } from '../../../shared/slides/legacy/project';
import { isStaticSlide } from '../../../shared/slides/pad-key/stored-slide-key';
import { isSongSlide } from '../../../shared/songs/slide/holds-song';
import { isObject, nonEmptyString, num, recordOf, textOrNull } from '../../../shared/values/json';
import type { Db } from '../../db/db';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { CloudPlaylist } from '../account/cloud-playlist';
import { type DeserializedSlide, deserializeSlideEntry } from '../payload/read-slide';
import { type HoldsSong, readIncomingDocument, type SongDocument } from '../payload/read-song-document';
import { deserializeTransitionEntry } from '../payload/transitions';
import { type DownloadReference, type PendingReference, toDownloadRef } from '../references/download-reference';
import type { FileLookup } from '../references/file-references';

/**
 * Makes a playlist of this computer from one of the account, whole or not at all. Nothing is fetched: what isn't here
 * comes back as references, and the slides wait for it.
 */
export type ApplyPayload = (playlist: CloudPlaylist, options: ApplyOptions) => AppliedPlaylist;

export interface ApplyOptions {
  readonly mode: CloudPullMode;
  /** The playlist that "replace" takes the place of. */
  readonly existingPlaylistId?: string | null;
  /**
   * Goes before the account's name; without either, the playlist is called "Untitled".
   */
  readonly title?: string | null;
  /**
   * Without one, a replaced playlist passes on its own.
   */
  readonly description?: string | null;
  /** The included playlist that it is. */
  readonly defaultId?: string;
}

export interface AppliedPlaylist {
  readonly playlistId: string;
  /**
   * Holds an entry for each slide and slot that waits, so a file that two slides await is listed
   * twice.
   */
  readonly filesToDownload: readonly DownloadReference[];
  /** References to files of the store that have a row here. Their items may list replacements. */
  readonly resolvedStoreRefs: readonly IncomingReference[];
}

export interface ApplyPorts {
  readonly playlists: Pick<
    PlaylistRepository,
    | 'getById'
    | 'delete'
    | 'create'
    | 'update'
    | 'addSlides'
    | 'patchSlideLayers'
    | 'replaceSlideDocument'
    | 'setTransition'
  >;
  readonly userMedia: Pick<UserMediaRepository, 'handOver'>;
  readonly lookup: FileLookup;
  readonly transact: Db['transaction'];
  /** For one pull: tells of a song whether this computer has a download of it. */
  readonly songsHere: () => HoldsSong;
  readonly log: Log;
}

export function createPlaylistApply(ports: ApplyPorts): ApplyPayload {
  const { playlists, userMedia, lookup, transact, songsHere, log } = ports;

  function createPlaylist({ id: serverId, name, data }: CloudPlaylist, options: ApplyOptions): string {
    const { mode, existingPlaylistId: existingId } = options;
    // Read before the deletion, since its id, description and `defaultId` are needed afterwards.
    // If the id is missing or finds nothing, "replace" simply makes a new playlist.
    const replaced = mode === 'replace' && existingId ? playlists.getById(existingId) : null;
    if (replaced) playlists.delete(replaced.id);
    const defaultId = options.defaultId ?? replaced?.defaultId;
    const { id } = playlists.create({
      title: options.title ?? (wireText(name) || 'Untitled'),
      description: options.description ?? replaced?.description ?? null,
    });
    // Has to wait until the new playlist has its id.
    if (replaced) userMedia.handOver(replaced.id, id);
    // A duplicate gets no `serverId`, so it isn't tied to the playlist that it was copied from.
    // The duration is stored in whole seconds: 12.6 becomes 13, and a missing one 0.
    playlists.update(id, {
      finalAction: textOrNull(data.final_action) ?? 'pause',
      totalDurationSeconds: Math.round(num(data.total_duration_seconds) ?? 0),
      ...(mode !== 'duplicate' && serverId && { serverId }),
      ...(defaultId && { defaultId }),
    });
    return id;
  }

  /** By the position that the account has them at: they may be stored at others. */
  function addSlides(playlistId: string, entries: readonly IncomingReference[], found: Found): PulledSlides {
    // Keyed by the position exactly as it came, without conversion, because connectors look it up
    // by their raw `from_position`: the number 3 and the text "3" would not meet.
    const slides = new Map<unknown, SlideRecord>();
    // From a slideshow's token in the account to the id that it was given here. It fills as the
    // loop runs, so a slideshow must come before its slides.
    const slideshows = new Map<string, string>();
    const holdsSong = songsHere();
    playlists.addSlides(playlistId, (add) => {
      for (const entry of entries) {
        const { position } = entry;
        const read = deserializeSlideEntry(entry, lookup);
        const song = readSong(entry, read, { lookup, holdsSong, log });
        const groupId = slideshowOf(read, slideshows);
        // The slide isn't lost: it is added outside any slideshow.
        if (groupId === undefined)
          log.warn('cloud.pull.unknown-slideshow', { position: num(position), token: read.groupIdToken });
        // A song's document replaces the layers read from the columns. A position that isn't a
        // number is passed on as null.
        const slide = add({
          ...read,
          position: typeof position === 'number' ? position : null,
          groupId: groupId ?? null,
          serviceRole: groupId ? null : read.serviceRole,
          skipRoleRules: true,
          layers: song?.layers ?? read.layers,
        });
        // Only after adding, as the id comes from the stored slide.
        if (read.isGroupParent && read.groupIdToken !== null) slideshows.set(read.groupIdToken, slide.id);
        // If two entries claim one position, the first keeps it and gets the connector.
        if (!slides.has(position)) slides.set(position, slide);
        // The two lists don't overlap: the song's leaves out what the columns already told.
        found.take([...read.pending, ...(song?.pending ?? [])], position, slide.id);
        found.resolvedStoreRefs.push(...resolvedStoreRefsOf(entry, read.pending), ...(song?.resolvedStoreRefs ?? []));
      }
    });
    return slides;
  }

  function addConnector(entry: IncomingReference, { id, playlistId, layers }: SlideRecord, found: Found): void {
    const isStatic = isStaticTarget(layers, lookup);
    const read = deserializeTransitionEntry(entry, { isStaticTarget: isStatic, lookup });
    // There is one at most, and only for a connector of type "auto_pad".
    const [backdrop] = read.pending;
    if (backdrop) playlists.replaceSlideDocument(id, withAwaited(layers, { auto_pad_background: backdrop.ref }));
    // A pause after a still picture is stored as a "cut", and the slide itself gets the policy
    // "hold" with the rest of its timing kept. This never coincides with a pending backdrop, which
    // needs another type of connector, so the two writes to the slide can't undo each other.
    if (read.forcesHoldOnSlide) {
      playlists.patchSlideLayers(id, { timing: { ...recordOf(layers.timing), policy: 'hold' } });
    }
    playlists.setTransition({ playlistId, fromSlideId: id, ...read.transition });
    found.take(read.pending, entry.from_position, id);
    found.resolvedStoreRefs.push(...storeRefs([entry.auto_pad_background_ref], read.pending));
  }

  return (playlist, options) =>
    transact(() => {
      const playlistId = createPlaylist(playlist, options);
      const { slides, transitions } = playlist.data;
      // Made anew for each pull, and filled by the steps below before it is read.
      const found = createFound();
      const pulled = addSlides(playlistId, listIn(slides), found);
      for (const entry of listIn(transitions)) {
        const slide = pulled.get(entry.from_position);
        // A connector that leaves a position without a slide is dropped silently.
        if (slide) addConnector(entry, slide, found);
      }
      const { filesToDownload, resolvedStoreRefs } = found;
      return { playlistId, filesToDownload, resolvedStoreRefs };
    });
}

type PulledSlides = ReadonlyMap<unknown, SlideRecord>;

type Found = ReturnType<typeof createFound>;

/** The files that a playlist names. */
function createFound() {
  const filesToDownload: DownloadReference[] = [];
  const resolvedStoreRefs: IncomingReference[] = [];
  return {
    filesToDownload,
    resolvedStoreRefs,
    // Adds to the very array that is handed back, so the caller sees what was taken later too.
    take: (pending: readonly PendingReference[], position: unknown, slideId: string) =>
      void filesToDownload.push(...pending.map((reference) => toDownloadRef(reference, position, slideId))),
  };
}

/**
 * Anything but an array counts as empty, so data without slides still makes a playlist.
 */
const listIn = (value: unknown): readonly IncomingReference[] => (Array.isArray(value) ? value.map(recordOf) : []);

/** The slideshow that a slide goes into: null for none, undefined for one that hasn't come before it. */
function slideshowOf(
  { isGroupParent, groupIdToken }: DeserializedSlide,
  slideshows: ReadonlyMap<string, string>,
): string | null | undefined {
  return isGroupParent || groupIdToken === null ? null : slideshows.get(groupIdToken);
}

/** A song's own document, if the entry has one that may be trusted; null for any other slide. */
function readSong(
  entry: IncomingReference,
  { layers, pending }: DeserializedSlide,
  { lookup, holdsSong, log }: Pick<ApplyPorts, 'lookup' | 'log'> & { readonly holdsSong: HoldsSong },
): SongDocument | null {
  const verdict = incomingDocument(entry.layers);
  if (!verdict.trusted) {
    const { reason } = verdict;
    // These two reasons are the ordinary case of a slide that isn't a song or has no document, so
    // they aren't logged. After any refusal the slide keeps the layers read from its columns.
    if (reason !== 'absent' && reason !== 'not-a-song') {
      log.warn('cloud.pull.song-document-refused', { position: num(entry.position), reason });
    }
    return null;
  }
  const song = readIncomingDocument(verdict.doc, entry.layer_refs, lookup, holdsSong);
  // The song's document takes the place of the layers that held these references, so they are
  // carried over. Without this the slide would no longer know that it waits for the files its
  // columns name.
  const told = pending.map(({ slot }) => [slot, awaitedReference(layers, slot)] as const);
  return { ...song, layers: withAwaited(song.layers, Object.fromEntries(told)) };
}

/** The references of an entry to files of the store that have a row here. */
function resolvedStoreRefsOf(entry: IncomingReference, pending: readonly PendingReference[]): IncomingReference[] {
  const backgrounds = recordOf(entry.group_background_refs);
  const slideshow = SLIDESHOW_SLOTS.map((slot) => backgrounds[slot]);
  return storeRefs([entry.file_reference, entry.audio_background_ref, ...slideshow], pending);
}

function storeRefs(references: readonly unknown[], pending: readonly PendingReference[]): IncomingReference[] {
  // Compares objects, not contents. A copied reference would no longer match, and a file still to
  // be downloaded would be reported as being here.
  const isPending = (reference: object) => pending.some(({ ref }) => ref === reference);
  return references.filter(isObject).filter((reference) => reference.type === 'store' && !isPending(reference));
}

/** Whether the slide shows nothing that runs; of a file that isn't here nobody knows. */
function isStaticTarget(layers: SlideDocument, lookup: FileLookup): boolean {
  // Decided before the columns are asked, since they can't tell a song from a plain background.
  if (isSongSlide(layers)) return false;
  const { slide_type, file_id: fileId } = project(layers);
  // Null both for a slide without a file and for a file that the lookup doesn't know.
  const media_type = nonEmptyString(fileId) ? (lookup.byId(fileId)?.mediaType ?? null) : null;
  return isStaticSlide({ slide_type, media_type });
}
