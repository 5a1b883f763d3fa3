import { vi } from 'vitest';
import { createDeckCore } from '../deck/deck-core';
import { deckOptions, rateCommand } from '../deck/deck-options';
import type { SongDeckReport } from '../deck/song-deck';
import type { SongBuild } from '../graph/built-song';
import type { SongNodes, SongNodesListener } from '../graph/song-nodes';
import type { PadVoice } from '../pads/voice/pad-voice';
import { silence } from '../planes';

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

/** A song's graph that is all deck, each stem holding the number of its frames. Timers must be faked. */
export function deckNodes({ scale = 1 } = {}) {
  let listener: SongNodesListener | null = null;
  let frame = 0;
  let rate = 1;
  let isOpen = false;
  let fades = 0;
  let built: SongBuild | null = null;
  let options = deckOptions({ channels: [1, 1, 1, 1], sourceRate: RATE, outputRate: RATE });
  let deck = createDeckCore(options);
  const pad = silentPad(() => frame / RATE);
  const asked: string[] = [];
  const ask = (what: string) => void asked.push(what);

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
    get laidOut() {
      return built?.layout ?? null;
    },
    deckFailure: null,
    listen(next) {
      listener = next;
    },
    async build(song) {
      ask(`build ${song.stems.length} on ${song.layout?.channels ?? 'stereo'}`);
      built = song;
      options = deckOptions({
        channels: [...song.stems.map(({ channels }) => channels), 1, 1],
        sourceRate: song.sourceRate,
        outputRate: RATE,
      });
      deck = createDeckCore(options);
    },
    send(command) {
      const reason = deck.take(command);
      if (reason !== null) listener?.heard({ type: 'refused', run: 'run' in command ? command.run : null, reason });
    },
    setStemLevels: (levels, how) => ask(`stems ${levels.join(' ')}${how ? ` over ${how.easedSec}` : ''}`),
    setMaster: (level) => ask(`master ${level}`),
    setMonitorLevel: (level) => ask(`monitor ${level}`),
    holdCues: (held) => ask(held ? 'no cues' : 'cues'),
    setCueAudition: () => undefined,
    async setKeyTempo(keyOffset, tempoPercent) {
      ask(`key ${keyOffset} tempo ${tempoPercent}`);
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

  function render(runs: PlayedRun[]) {
    const end = frame + STEP;
    for (; frame < end; frame += QUANTUM) {
      const outputs = options.channels.map((channels) => silence(channels, QUANTUM));
      const reports = [...deck.render(outputs, frame)];
      if (isOpen)
        for (const [at, sample] of (outputs[0]?.[0] ?? []).entries()) addFrame(runs, frame + at, sample * scale);
      for (const report of reports) listener?.heard(report);
    }
  }

  return {
    nodes,
    /** What the engine asked of the graph. */
    asked,
    /** Tells the engine what a deck might. */
    tell: (report: SongDeckReport) => listener?.heard(report),
    /** How often the music was taken away. */
    dips: () => fades,
    /** Lets so many seconds go by, and answers what the first stem played. `each` is told the frame that sounds. */
    async pass(seconds: number, each?: (frame: number) => void): Promise<PlayedRun[]> {
      const runs: PlayedRun[] = [];
      for (let left = Math.round((seconds * RATE) / STEP); left > 0; left -= 1) {
        render(runs);
        await vi.advanceTimersByTimeAsync((1000 * STEP) / RATE);
        const last = runs.at(-1);
        if (last && last.count > STEP && last.at + last.count === frame) each?.(last.from + last.count);
      }
      // Shorter, it is chance: a sound that rises or falls holds whole numbers, too.
      return runs.filter(({ count }) => count > STEP);
    },
  };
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
  const tell = (what: string) => told.push(`${nowSec().toFixed(2)} ${what}`);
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
      tell(`${file} rises ${riseSec.toFixed(2)}`);
      return true;
    },
    rise: (seconds) => void tell(`rises again ${seconds.toFixed(1)}`),
    fall(seconds) {
      isSounding = false;
      tell(`falls ${seconds.toFixed(1)}`);
    },
    setTalkLevel: () => undefined,
    transpose: () => undefined,
    setMaster: () => undefined,
    output: () => undefined,
    close: () => undefined,
  };
}
