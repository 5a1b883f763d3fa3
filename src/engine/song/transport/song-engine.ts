import { type Log, reasonOf } from '../../../shared/log';
import type { SongMix, StripItem } from '../../../shared/playback/song-on-air';
import type { ArrangementMix } from '../../../shared/songs/mix/channels';
import { fileLevels, MIX_EASE_SEC } from '../../../shared/songs/mix/levels';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import type { ByteSource } from '../../../shared/stem-audio/byte-source';
import { KEY_OFFSET_MAX, KEY_OFFSET_MIN, TEMPO_PERCENT_MAX, TEMPO_PERCENT_MIN } from '../../../shared/timing/key-tempo';
import { round } from '../../../shared/values/rounding';
import type { RoutingInForce } from '../../bus/channel-map';
import type { CueSoundLibrary } from '../cues/cue-sounds';
import type { SongNodes } from '../graph/song-nodes';
import type { CueAudition, LiveChange } from '../song-controls';
import { closeMixFiles, type MixFiles, openMixFiles } from '../stems/mix-files';
import { createMixLog } from './mix-log';
import { type OpenSong, openSong } from './song-files';
import { createSongLayout } from './song-layout';
import { createSongTransport, type SongTransport } from './song-transport';

/**
 * Plays one multitrack song: every stem of a mix on one clock, in an order of sections that may change while it sounds.
 * Plan seconds count from the order's first item; the count and the song's opening lead lie below 0.
 */
export interface SongEngine extends Omit<SongTransport, EngineOnly> {
  /** Opens a song in place of the one before. Rejects with the reason; settles quietly when overtaken. */
  load(load: SongLoad): Promise<void>;
  /** Without a count, a play from the top is as one from anywhere else. */
  play(countInBars?: number): void;
  setMix(mix: ArrangementMix, how?: LiveChange): void;
  /** Opens the song again on its other mix, where it rests; nothing while it plays. Rejects with the reason. */
  switchMix(on: SongMix, open: OpenMember): Promise<void>;
  /** Semitones and per cent from the recording. */
  setKeyTempo(keyOffset: number, tempoPercent: number): void;
  setRouting(routing: RoutingInForce): void;
  setCueAudition(audition: CueAudition): void;
  /** Silences the song's click and calls while another song is counted in. */
  leaveCues(left: boolean): void;
  dispose(): void;
}

type EngineOnly = 'take' | 'stop' | 'clear' | 'hear' | 'isQuiet' | 'isSounding';

export interface SongLoad {
  readonly song: SongPackage;
  readonly items: readonly StripItem[];
  readonly mix: ArrangementMix;
  readonly on: SongMix;
  readonly open: OpenMember;
}

/** Answers the bytes of a file of the song's package. */
export type OpenMember = (file: string) => Promise<ByteSource>;

export interface SongEngineOptions {
  /** Closed with the engine, its only driver. */
  readonly nodes: SongNodes;
  readonly log: Log;
  readonly cueSounds: CueSoundLibrary;
  /** The music has reached the song's end. */
  ended(): void;
  /** The song can't play any more, and has been let go. */
  failed(reason: string): void;
}

export function createSongEngine({ nodes, log, cueSounds, ended, failed }: SongEngineOptions): SongEngine {
  let open: OpenSong | null = null;
  let mix: ArrangementMix = {};
  let keyOffset = 0;
  let tempoPercent = 0;
  let countInBars = 0;
  /** What was begun for an earlier load comes to nothing. */
  let loads = 0;
  const songId = () => open?.song.id ?? null;

  const mixLog = createMixLog((line) => log.event('engine.song.mix', { ...line, playing: transport.isPlaying }));
  const layout = createSongLayout(nodes, log, cueSounds, {
    isQuiet: () => transport.isQuiet,
    rebuilt: applySound,
    play: () => play(countInBars),
    lost: fail,
  });
  const transport = createSongTransport(nodes, log, {
    cuePlanes: layout.cuePlanes,
    sounds: applyMaster,
    ended,
    failed: fail,
  });
  // The engine adds to these.
  const { play: playSong, pause: pauseSong } = transport;

  nodes.listen({
    heard: transport.hear,
    keyShiftUnavailable: (reason) => log.warn('engine.song.key-shift-unavailable', { songId: songId(), reason }),
    keyShiftStarved: ({ type: _, ...facts }) =>
      log.warn('engine.song.key-shift-starved', { songId: songId(), keyOffset, tempoPercent, ...facts }),
  });

  /** While the music goes away or rests, a level raised again would be heard as a burst. */
  function applyMaster() {
    if (transport.isSounding) nodes.setMaster(mix.master ?? 1);
  }

  function applyMix(isEased: boolean) {
    if (!open) return;
    const levels = fileLevels(mix, open.song, open.on);
    const stemLevels = open.stems.map(({ file }) => levels.get(file) ?? 1);
    nodes.setStemLevels(stemLevels, isEased ? { easedSec: MIX_EASE_SEC } : undefined);
    applyMaster();
  }

  /** What a new graph lacks. */
  async function applySound() {
    applyMix(false);
    await nodes.setKeyTempo(keyOffset, tempoPercent);
  }

  function close() {
    mixLog.flush();
    transport.stop();
    layout.forget();
    open?.close();
    open = null;
  }

  function fail(reason: string) {
    close();
    failed(reason);
  }

  /** Opens a song's files and makes its graph, unless something else has been begun meanwhile. */
  async function lay(song: SongPackage, on: SongMix, files: MixFiles, ticket: number) {
    const next = openSong(song, on, files, log);
    try {
      await layout.build(next.build);
      if (ticket === loads && nodes.deckFailure !== null) {
        throw new Error(`${song.id}'s deck failed as it was built: ${nodes.deckFailure}`);
      }
    } catch (failure) {
      next.close();
      throw failure;
    }
    if (ticket !== loads) {
      next.close();
      return;
    }
    open = next;
    await applySound();
    if (ticket !== loads) return;
    transport.take(next);
    log.event('engine.song.loaded', {
      songId: song.id,
      mix: on,
      files: next.stems.length,
      sampleRate: next.fed.rate,
      durationSec: round(transport.position.planDurationSec, 1),
    });
  }

  async function openFiles(song: SongPackage, on: SongMix, openMember: OpenMember, ticket: number) {
    const files = await openMixFiles(song, on, openMember);
    if (ticket === loads) return files;
    closeMixFiles(files);
    return null;
  }

  function play(bars: number) {
    countInBars = bars;
    if (open && !transport.isPlaying && !layout.holdsPlay()) playSong(bars);
  }

  return Object.assign(transport, {
    async load({ song, items, mix: levels, on, open: openMember }: SongLoad) {
      loads += 1;
      const ticket = loads;
      close();
      transport.clear(items);
      mixLog.songLoading(song.id, on);
      mix = levels;
      keyOffset = 0;
      tempoPercent = 0;
      const files = await openFiles(song, on, openMember, ticket);
      if (files) await lay(song, on, files, ticket);
    },
    play: (bars = 0) => play(bars),
    pause() {
      layout.cancelPlay();
      if (transport.isPlaying) mixLog.flush();
      pauseSong();
    },
    setMix(next: ArrangementMix, how?: LiveChange) {
      mixLog.changed(mix, next);
      mix = next;
      applyMix(how?.eased === true && transport.isPlaying);
    },
    async switchMix(on: SongMix, openMember: OpenMember) {
      if (!open || open.on === on || transport.isPlaying) return;
      const { song, on: was } = open;
      loads += 1;
      const ticket = loads;
      const files = await openFiles(song, on, openMember, ticket);
      if (!files) return;
      await transport.faded();
      if (ticket !== loads || transport.isPlaying) {
        closeMixFiles(files);
        return;
      }
      close();
      mixLog.songLoading(song.id, on);
      try {
        await lay(song, on, files, ticket);
      } catch (failure) {
        await reopen(song, was, openMember, ticket);
        throw failure;
      }
    },
    setKeyTempo(key: number, percent: number) {
      keyOffset = whole(key, KEY_OFFSET_MIN, KEY_OFFSET_MAX);
      tempoPercent = whole(percent, TEMPO_PERCENT_MIN, TEMPO_PERCENT_MAX);
      if (open) void nodes.setKeyTempo(keyOffset, tempoPercent);
    },
    setRouting: layout.setRouting,
    setCueAudition: nodes.setCueAudition,
    leaveCues(left: boolean) {
      if (layout.leaveCues(left) && open) log.event('engine.song.cues-left', { songId: songId(), left });
    },
    dispose() {
      loads += 1;
      close();
      nodes.listen(null);
      nodes.close();
    },
  });

  /** After a mix that couldn't be laid out: the song goes on with the one it had. */
  async function reopen(song: SongPackage, on: SongMix, openMember: OpenMember, ticket: number) {
    if (ticket === loads) mixLog.songLoading(song.id, on);
    try {
      const files = await openFiles(song, on, openMember, ticket);
      if (files) await lay(song, on, files, ticket);
    } catch (failure) {
      if (ticket === loads) fail(reasonOf(failure));
    }
  }
}

/** Cut to a whole number, and held inside its limits. */
function whole(value: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, Math.trunc(value) || 0));
}
