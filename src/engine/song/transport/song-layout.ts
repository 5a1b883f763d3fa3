import { type FieldEvents, type Log, reasonOf } from '../../../shared/log';
import { clampLevel } from '../../../shared/values/clamp-level';
import type { RoutingInForce } from '../../bus/channel-map';
import { onOpenOutputs } from '../../bus/routing/open-outputs';
import type { CuePlay } from '../cues/cue-plan';
import type { CueSoundLibrary } from '../cues/cue-sounds';
import { createCueTrack } from '../cues/cue-track';
import { type CuePlanes, silentCuePlanes } from '../cues/render-cues';
import type { SongBuild } from '../graph/built-song';
import type { SongNodes } from '../graph/song-nodes';
import type { StemPiece } from '../pieces/stem-piece';
import { type SongOutputLayout, songOutputLayout } from '../routing/song-output-layout';

/**
 * Keeps a song on the outputs that the routing gives it. To lay it out again would interrupt it, so a routing that comes
 * while it sounds waits for its next play; until then its click is silent, for it might reach the congregation.
 */
export interface SongLayout {
  setRouting(routing: RoutingInForce): void;
  /** Makes the graph of a song, and reads its cue sounds. Rejects when it can't be made at all. */
  build(song: LaidOutSong): Promise<void>;
  /** Whether a play must wait for the song to be laid out: the layout then calls for it. */
  holdsPlay(): boolean;
  cancelPlay(): void;
  /** Silences the cues while another song is counted in; answers whether that is new. */
  leaveCues(left: boolean): boolean;
  cuePlanes(band: StemPiece, fromPlanSec: number | null, play: CuePlay): CuePlanes;
  /** Lets go of the song: whatever is still under way for it comes to nothing. */
  forget(): void;
}

export interface LaidOutSong extends Omit<SongBuild, 'layout'> {
  readonly songId: string;
}

export interface LayoutHost {
  /** Nothing of the song can be heard. */
  isQuiet(): boolean;
  /** The graph is a new one, without the song's levels and key. */
  rebuilt(): Promise<void>;
  play(): void;
  /** The song can't be laid out any more, not even in stereo. */
  lost(reason: string): void;
}

export function createSongLayout(nodes: SongNodes, log: Log, cueSounds: CueSoundLibrary, host: LayoutHost): SongLayout {
  const cues = createCueTrack();
  let layout: SongOutputLayout | null = null;
  /** What tells two layouts apart, and the last one that was tried: a failed one isn't tried again. */
  let wanted = keyOf(null, 0);
  let tried = wanted;
  let outputsSettled = true;
  let cuesLeft = false;
  let built: LaidOutSong | null = null;
  let songs = 0;
  let isLayingOut = false;
  let playFollows = false;
  let deferred: string | null = null;
  const told = new Set<string>();

  function holdCues() {
    nodes.holdCues(cuesLeft || wanted !== tried || !outputsSettled);
  }

  /** Once a song. */
  function warnOnce<Name extends 'engine.song.cue-sounds-unread' | 'engine.song.cues-unplannable'>(
    name: Name,
    facts: FieldEvents[Name],
  ) {
    if (told.has(name)) return;
    told.add(name);
    log.warn(name, facts);
  }

  async function build(song: LaidOutSong) {
    const { songId, ...nodesOf } = song;
    const of = songs;
    let laying = layout;
    tried = wanted;
    deferred = null;
    cues.clear();
    try {
      await nodes.build({ ...nodesOf, layout: laying });
    } catch (failure) {
      if (!laying) throw failure;
      log.warn('engine.song.layout-failed', { songId, reason: reasonOf(failure) });
      laying = null;
      if (of === songs) await nodes.build({ ...nodesOf, layout: null });
    }
    if (of !== songs) return;
    holdCues();
    if (laying && !nodes.laidOut) log.warn('engine.song.routing-unavailable', { songId, channels: laying.channels });
    const unread = await cues.load(cueSounds, song.sourceRate);
    if (of !== songs) return;
    if (unread.length > 0) warnOnce('engine.song.cue-sounds-unread', { songId, files: unread.join(', ') });
    built = song;
  }

  async function layOut(song: LaidOutSong) {
    const of = songs;
    isLayingOut = true;
    try {
      await build(song);
      if (of !== songs) return;
      await host.rebuilt();
      log.event('engine.song.laid-out', { songId: song.songId, channels: nodes.laidOut?.channels ?? null });
    } catch (failure) {
      if (of === songs) host.lost(reasonOf(failure));
    }
    if (of !== songs) return;
    isLayingOut = false;
    if (wanted !== tried && host.isQuiet()) {
      // Another routing has come meanwhile.
      void layOut(song);
      return;
    }
    const follows = playFollows;
    playFollows = false;
    if (follows) host.play();
  }

  return {
    setRouting({ map, monitorLevel, settled, outputs }) {
      layout = songOutputLayout(onOpenOutputs(map, outputs));
      wanted = keyOf(layout, outputs);
      outputsSettled = settled;
      nodes.setMonitorLevel(clampLevel(monitorLevel / 100));
      holdCues();
      if (wanted === tried || !built || isLayingOut) return;
      if (host.isQuiet()) {
        void layOut(built);
        return;
      }
      if (wanted !== deferred) log.event('engine.song.layout-deferred', { songId: built.songId });
      deferred = wanted;
    },
    build,
    holdsPlay() {
      const isStale = wanted !== tried && host.isQuiet();
      if (!built || !(isLayingOut || isStale)) return false;
      playFollows = true;
      if (!isLayingOut) void layOut(built);
      return true;
    },
    cancelPlay() {
      playFollows = false;
    },
    leaveCues(left) {
      if (left === cuesLeft) return false;
      cuesLeft = left;
      holdCues();
      return true;
    },
    cuePlanes(band, fromPlanSec, play) {
      try {
        return cues.planes(band, fromPlanSec, play);
      } catch (failure) {
        // The music goes on without them.
        warnOnce('engine.song.cues-unplannable', { songId: play.song.id, reason: reasonOf(failure) });
        return silentCuePlanes(band);
      }
    },
    forget() {
      nodes.setCueAudition({ click: false, calls: false });
      songs += 1;
      built = null;
      isLayingOut = false;
      playFollows = false;
      cuesLeft = false;
      told.clear();
      cues.clear();
    },
  };
}

/** Alike for routings that would build the same graph. */
function keyOf(layout: SongOutputLayout | null, opened: number): string {
  return layout ? JSON.stringify([layout, opened]) : 'stereo';
}
