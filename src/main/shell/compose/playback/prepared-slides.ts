/*
 * Turns stored playlists, arrangements and single items into slides for the session. The loader
 * prepares them from the repositories, and expand runs them through a chain built once from the
 * tenant's plugins and the default steps. Settings and the licence number are handed on as
 * functions, so they are read when needed. File lookups made for the session and the licence gate
 * go through readInService, which turns a failed read into a fallback value.
 */
import { spellingOfStoredCustomer } from '../../../../shared/account/stored-customer';
import { type Log, reasonOf } from '../../../../shared/log';
import type { BedTrack, PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { generateLocalId } from '../../../db/local-id';
import { buildExpansionChain, type ExpansionPlugin, expandPlaylist } from '../../../playback/expansion/chain';
import { DEFAULT_EXPANSION_IDS, expansionRegistry } from '../../../playback/expansion/registry';
import { packageTracks } from '../../../playback/expansion/service-music-bed';
import { filesNow } from '../../../playback/features/live-edit/file-now';
import type { LiveEditPorts } from '../../../playback/features/live-edit/live-edit';
import { createLicenceGate } from '../../../playback/prepare/licence';
import { createPlaylistLoader, type PlaylistLoader } from '../../../playback/prepare/playlist-loader';
import { prepareSingleItemSlide } from '../../../playback/prepare/single-item';
import { type ArrangementSlides, createArrangementSlides } from '../../../playback/prepare/songs/arrangement-slides';
import type { SessionPorts } from '../../../playback/session/ports/session-ports';
import { lyricDisplaySettings, padGainSetting } from '../../../settings/settings-repository';
import type { Ground } from '../application/ground';
import type { HeldLibrary } from '../library/downloads';

/** How what is stored becomes what plays. */
export interface PreparedSlides {
  readonly loader: PlaylistLoader;
  readonly arrangements: ArrangementSlides;
  /** The steps from a stored playlist to its queue. */
  readonly chain: readonly ExpansionPlugin[];
  /** The tracks of a service-music package that are on this computer now. */
  readonly packageTracks: (selection: unknown) => readonly BedTrack[];
  /** The slide as the queue would hold it: expanded alone, without its connector. */
  readonly asQueued: (slide: PreparedSlide) => PreparedSlide;
  readonly filesNow: LiveEditPorts['filesNow'];
  readonly forSession: Pick<SessionPorts, 'expand' | 'prepareSingle' | 'files'>;
}

export function composePreparedSlides(
  { tenant, settingsFile, settings, log }: Pick<Ground, 'tenant' | 'settingsFile' | 'settings' | 'log'>,
  areas: HeldLibrary,
): PreparedSlides {
  const { playlists, files, filesInService, arrangements } = areas.repositories;
  const { keptCopy } = areas.downloads.manager;
  const plugins = tenant.plugins ?? [];
  // Null may also mean that the read failed, so those who use it can't take it as proof that the
  // file is gone.
  const fileOf = (fileId: string) => readInService(() => files.getById(fileId), null, log);
  const licence = createLicenceGate({ plugins, licenceNumber: () => settings.get('ccli.licenseNumber'), fileOf });
  const loader = createPlaylistLoader({
    playlists,
    files,
    keptCopy,
    songSource: areas.packages.songSource,
    licenceLine: licence.line,
    creditsLogo: tenant.brand.subscribeLogo || null,
    songSettings: () => ({ lyrics: lyricDisplaySettings(settings), songDownloads: settings.get('songs.downloads') }),
    // Asked at each call, so a change of the stored customer needs no new loader.
    lyricSpelling: () => spellingOfStoredCustomer(settingsFile.get('customer')),
  });
  // Shared by the expansion registry and packageTracks, so both look up a package's tracks from
  // the same sources.
  const serviceMusic = { filesOf: files.getNamedFiles, feedItems: areas.serviceMusic.getItems };
  const registry = expansionRegistry({
    ...serviceMusic,
    keptCopy,
    pads: files,
    padGain: (purpose) => padGainSetting(settings, purpose),
    mintId: generateLocalId,
    log,
  });
  const chain = buildExpansionChain(plugins, registry, DEFAULT_EXPANSION_IDS);
  // The session and asQueued both use this one function, so a slide expanded alone passes through
  // the same steps as a whole playlist.
  const expand = (slides: readonly PreparedSlide[]) => expandPlaylist(slides, chain, log);

  return {
    loader,
    arrangements: createArrangementSlides({
      getArrangement: arrangements.get,
      prepareStandaloneSong: loader.prepareStandaloneSong,
    }),
    chain,
    // The call goes to the imported function; a property name makes no variable, so this doesn't
    // call itself. The same holds for filesNow below.
    packageTracks: (selection) => packageTracks(selection, serviceMusic),
    // Works on a copy, so the given slide keeps its transition. Only the first slide of the result
    // is taken: if expansion gives two, the second is dropped, and if it gives none, the given
    // slide comes back with its transition still set.
    asQueued: (slide) => expand([{ ...slide, transition: null }])[0] ?? slide,
    filesNow: (fileIds) => filesNow(files.getNamedFiles(fileIds).values(), keptCopy),
    forSession: {
      expand,
      prepareSingle: (item) => prepareSingleItemSlide(item, fileOf(item.fileId), licence.ccliOverlayTextFor(item)),
      files: { getByIds: (fileIds) => readInService(() => filesInService.getByIds(fileIds), [], log) },
    },
  };
}

/** A service goes on without what the database can't tell of its files. */
function readInService<Found>(read: () => Found, otherwise: Found, log: Log): Found {
  // Catches only what is thrown during the call; `read` must be synchronous, since a promise that
  // rejects later would pass through here.
  try {
    return read();
  } catch (failure) {
    log.warn('playback.files.read-failed', { reason: reasonOf(failure) });
    return otherwise;
  }
}
