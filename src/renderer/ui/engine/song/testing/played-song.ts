import { vi } from 'vitest';
import type { StripItem } from '../../../../../shared/playback/song-on-air';
import type { SongPackage } from '../../../../../shared/songs/package/manifest';
import { createRecordingLog } from '../../../../../shared/testing/recording-log';
import { createDeckCore, type DeckCore } from '../deck/deck-core';
import { deckOptions, rateCommand } from '../deck/deck-options';
import { createFedSong } from '../feed/fed-song';
import type { SongNodes, SongNodesListener } from '../graph/song-nodes';
import type { PadVoice } from '../pads/voice/pad-voice';
import { silence } from '../planes';
import type { OpenSong } from '../transport/song-files';
import { createSongTransport, type SongTransport } from '../transport/song-transport';
import { numberedStem } from './numbered-stem';

/** Low, so that much music takes little time. */
export const RATE = 8000;
const QUANTUM = 128;
/** So many frames pass before a timer may run. */
const STEP = 256;

/** What the first stem played: recording frames on end, from a frame of the output on. */
export interface PlayedRun {
  readonly at: number;
  readonly from: number;
  readonly count: number;
}

export interface PlayedSong extends SongTransport {
  readonly nodes: SongNodes;
  readonly told: string[];
  /** How often the music was taken away. */
  dips(): number;
  /** What the pad's voice was told, with the second of it. */
  readonly pad: string[];
  /** Lets so many seconds go by, and answers what the band played in them. `each` is told the frame that sounds. */
  pass(seconds: number, each?: (frame: number) => void): Promise<PlayedRun[]>;
}

/**
 * A song on a real deck without an audio graph, its stems holding the number of each frame. Timers must be faked. `song`
 * has a band stem and a vocal one.
 */
export function playSong(song: SongPackage, items: readonly StripItem[], lengthSec: number): PlayedSong {
  const log = createRecordingLog();
  const told: string[] = [];
  const { nodes, render, dips } = deckNodes();
  const transport = createSongTransport(nodes, log, {
    cuePlanes: ({ count }) => [silence(1, count), silence(1, count)],
    sounds: () => undefined,
    ended: () => told.push('ended'),
    failed: (reason) => told.push(reason),
  });
  nodes.listen({ heard: transport.hear, keyShiftUnavailable: () => undefined, keyShiftStarved: () => undefined });
  const stems = ['band', 'vocals'].map((group) => ({ file: group, group, pitched: true }));
  const length = Math.round(lengthSec * RATE);
  const files = stems.map(() => numberedStem({ length, sampleRate: RATE }));
  const open: OpenSong = {
    song,
    on: 'full',
    stems,
    fed: createFedSong(song.id, { stems, files, rate: RATE }, log),
    build: { songId: song.id, stems: [], sourceRate: RATE, makeUpGain: 1 },
    length,
    close: () => undefined,
  };
  transport.clear(items);
  transport.take(open);

  return Object.assign(transport, {
    nodes,
    told,
    dips,
    pad: nodes.pad.told,
    async pass(seconds: number, each?: (frame: number) => void) {
      const runs: PlayedRun[] = [];
      for (let left = Math.round((seconds * RATE) / STEP); left > 0; left -= 1) {
        render(STEP, runs);
        await vi.advanceTimersByTimeAsync((1000 * STEP) / RATE);
        const last = runs.at(-1);
        if (last && last.count > STEP && last.at + last.count === nodes.currentFrame) each?.(last.from + last.count);
      }
      // Shorter, it is chance: a sound that rises or falls holds whole numbers, too.
      return runs.filter(({ count }) => count > STEP);
    },
  });
}

/** A graph that is all deck, with one stem of the band and one of the vocals. */
function deckNodes() {
  let listener: SongNodesListener | null = null;
  let frame = 0;
  let rate = 1;
  let isOpen = false;
  let fades = 0;
  const options = deckOptions({ channels: [1, 1, 1, 1], sourceRate: RATE, outputRate: RATE });
  const deck: DeckCore = createDeckCore(options);
  const pad = silentPad(() => frame / RATE);

  const nodes: SongNodes & { readonly pad: typeof pad } = {
    pad,
    outputRate: RATE,
    baseLatencySec: 0,
    get currentFrame() {
      return frame;
    },
    get rate() {
      return rate;
    },
    keyShiftLatency: 0,
    laidOut: null,
    deckFailure: null,
    listen(next) {
      listener = next;
    },
    build: async () => undefined,
    send(command) {
      const reason = deck.take(command);
      if (reason !== null) listener?.heard({ type: 'refused', run: 'run' in command ? command.run : null, reason });
    },
    setStemLevels: () => undefined,
    setMaster: () => undefined,
    setMonitorLevel: () => undefined,
    holdCues: () => undefined,
    setCueAudition: () => undefined,
    async setKeyTempo(_keyOffset, tempoPercent) {
      rate = 1 + tempoPercent / 100;
      deck.take(rateCommand(options, rate));
    },
    realignKeyShift: () => undefined,
    openBuses() {
      isOpen = true;
    },
    fadeBuses() {
      fades += 1;
      isOpen = false;
    },
    close: () => undefined,
  };

  /** Adds what can be heard to the runs. */
  function render(frames: number, runs: PlayedRun[]) {
    const end = frame + frames;
    for (; frame < end; frame += QUANTUM) {
      const outputs = options.channels.map((channels) => silence(channels, QUANTUM));
      const reports = [...deck.render(outputs, frame)];
      if (isOpen) for (const [at, sample] of (outputs[0]?.[0] ?? []).entries()) addFrame(runs, frame + at, sample);
      for (const report of reports) listener?.heard(report);
    }
  }
  return { nodes, render, dips: () => fades };
}

/** Only whole numbers are frames of the recording: all else is on its way in or out. */
function addFrame(runs: PlayedRun[], at: number, sample: number) {
  const last = runs.at(-1);
  if (sample === 0 || !Number.isInteger(sample)) return;
  if (last && last.at + last.count === at && last.from + last.count === sample) {
    runs[runs.length - 1] = { ...last, count: last.count + 1 };
  } else runs.push({ at, from: sample, count: 1 });
}

function silentPad(nowSec: () => number): PadVoice & { readonly told: string[] } {
  const told: string[] = [];
  const tell = (what: string) => told.push(`${nowSec().toFixed(1)} ${what}`);
  let isSounding = false;
  return {
    told,
    get isSounding() {
      return isSounding;
    },
    swell: {
      start(inSec) {
        tell(`swell in ${inSec.toFixed(2)}`);
        return 'started';
      },
      fade: () => undefined,
    },
    load: async () => null,
    begin(file, _level, riseSec) {
      isSounding = true;
      tell(`${file} rises ${riseSec.toFixed(1)}`);
      return true;
    },
    rise: (seconds) => void tell(`rises again ${seconds.toFixed(1)}`),
    fall(seconds) {
      isSounding = false;
      tell(`falls ${seconds.toFixed(1)}`);
    },
    setTalkLevel: () => undefined,
    setMaster: () => undefined,
    output: () => undefined,
    close: () => undefined,
  };
}
