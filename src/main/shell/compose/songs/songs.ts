/*
 * Builds the parts that deal with songs on top of the areas already composed, and wires them to
 * each other. The order follows need: the library comes first, then the ports over it, from which
 * the made arrangements and the slides are built; the conversions take the slides, and the channel
 * handlers take the full mixes. Composing registers the song channels, but work left over from an
 * earlier run waits for start(). After a download, arrive and convert are separate calls, each
 * given the file's id.
 */
import { randomUUID } from 'node:crypto';
import { contract } from '../../../../shared/ipc';
import { standardColour } from '../../../../shared/songs/look/standard-look';
import { createNodeFsPort } from '../../../host/disk/node-ports';
import { timers } from '../../../host/timers';
import { projectSlide } from '../../../playlists/rows/slide-row';
import { lyricDisplaySettings } from '../../../settings/settings-repository';
import { createArrangementList } from '../../../songs/arrangements/arrangement-list';
import { createMadeArrangements } from '../../../songs/arrangements/made-arrangements';
import { createSongArrivals } from '../../../songs/arrivals/song-arrivals';
import { createSongHandlers } from '../../../songs/channels/song-handlers';
import { createArrangementEditor } from '../../../songs/editor/arrangement-editor';
import { createSongLibrary } from '../../../songs/library/song-library';
import type { SongSlidePorts } from '../../../songs/slides/ports';
import { createSongSlides, type SongSlides } from '../../../songs/slides/song-slides';
import { register } from '../../../utils/register';
import type { Launch } from '../application/launch';
import { type ComposedFullMixes, composeFullMixes } from './full-mixes';
import { type ComposedVideoSongs, composeSongConversions } from './song-conversions';
import type { UnderSongs } from './song-ground';

export interface ComposedSongs {
  readonly slides: SongSlides;
  readonly openSongs: SongSlidePorts['openSongs'];
  readonly videos: ComposedVideoSongs;
  readonly fullMixes: ComposedFullMixes;
  /** A file has been downloaded: a song gets what it needs, and is answered; null for any other file. */
  arrive(fileId: string): string | null;
  /** A file has been downloaded: the slides that wait for its song become that. */
  convert(fileId: string): void;
  /** Does what was left undone when the application was last closed. */
  start(): void;
}

/** The songs on this computer, what becomes of them, and the windows' way to them. */
export function composeSongs(launch: Launch, areas: UnderSongs): ComposedSongs {
  const { online, packages, playback, playlistGround: ground } = areas;
  const { arrangements, catalogueCache, files } = areas.repositories;
  const { log } = ground;
  const { manager } = areas.downloads;
  const { settings } = launch;
  // Taken once, unlike the settings below, which are read at each call.
  const brandColour = launch.tenant.brand.standardBackgroundColor;
  // Each call takes the song source anew, and the function it returns keeps to that one source. A
  // caller with many slides can open once and look up each of them with it. Content without a song
  // gives null.
  const openSongs = () => {
    const songFor = packages.songSource();
    return (content: Parameters<typeof songFor>[0]) => songFor(content)?.download ?? null;
  };
  const library = createSongLibrary({
    files,
    readLandedSong: packages.readLandedSong,
    // An item that the cache doesn't know has no detail; it gives undefined instead of failing.
    itemDetail: (productId, variantId) => catalogueCache.getItemByVariant(productId, variantId)?.detail,
    fileExists: createNodeFsPort().exists,
  });
  // Shared by the made arrangements, the slides, the arrangement list and the editor. The
  // satisfies check holds it to the slides' ports without widening its type.
  const songPorts = {
    arrangements,
    openSongs,
    library,
    settings: {
      // Functions, not values: a changed setting counts from the next call, without composing the
      // songs again.
      lyricDisplay: () => lyricDisplaySettings(settings),
      songDownloads: () => settings.get('songs.downloads'),
      standardColour: () => standardColour(settings.get('songs.standardBackgroundColor'), brandColour),
    },
    mintId: randomUUID,
  } satisfies Partial<SongSlidePorts>;
  const made = createMadeArrangements(songPorts);
  // The order of the spreads matters: where the playlists' ground and the song ports share a name,
  // the later song ports win.
  const slides = createSongSlides({
    ...ground,
    ...ground.order,
    ...songPorts,
    projectSlide,
    onAir: playback.songOnAir,
  });

  const { isServiceActive } = playback;
  const songGround = { library, openSongs, made, settings, isServiceActive, after: timers.after, nowMs: Date.now };
  const conversions = composeSongConversions(launch, areas, songGround, slides);
  const fullMixes = composeFullMixes(launch, areas, songGround);

  const arrive = createSongArrivals({
    ...songGround,
    files,
    loadStock: online.loadStock,
    queueStockDownload: manager.queueStockDownload,
    refetch: manager.refreshDownload,
    log,
  });
  register(
    launch.channels.ipc,
    contract.songs,
    createSongHandlers({
      arrangements,
      listArrangements: createArrangementList(songPorts),
      made,
      editor: createArrangementEditor({
        ...songPorts,
        savedOnAir: playback.arrangementOnAir.saved,
        fullMixerSetOnAir: playback.arrangementOnAir.fullMixerSet,
        log,
      }),
      fetchWantedStems: fullMixes.downloadAgain,
      log,
    }),
  );
  return {
    slides,
    openSongs,
    videos: conversions.videos,
    fullMixes,
    arrive,
    convert: conversions.onFileComplete,
    // The reading of the packages is started but not awaited, so the two settle calls can't count
    // on its being finished.
    start() {
      void packages.readAll();
      conversions.settle();
      fullMixes.settle();
    },
  };
}
