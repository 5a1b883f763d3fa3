import { crossTo, fadeTo, SOFT_EDGE_SEC } from '../../media/fade-to';
import { deckOptions, rateCommand } from '../deck/deck-options';
import { createSongDeck, type SongDeck, type SongDeckReport } from '../deck/song-deck';
import type { KeyStages } from '../key-shift/key-stages';
import { createRoutedPath } from '../routing/routed-path';
import type { SongOutputLayout } from '../routing/song-output-layout';
import { type SongBus, type SongPath, stereoPath } from '../routing/song-path';
import type { CueAudition } from '../song-controls';
import { createKeyPath, type KeyPath, type KeyPathHost } from './key-path';

/** What the graph of a song is made of. */
export interface SongBuild {
  readonly stems: readonly BuiltStem[];
  readonly sourceRate: number;
  /** Brings the mix up to the loudness of the Full one. */
  readonly makeUpGain: number;
  /** Null plays in stereo. */
  readonly layout: SongOutputLayout | null;
}

/** A stem as the deck plays it. */
export interface BuiltStem {
  readonly group: string;
  readonly pitched: boolean;
  readonly channels: number;
}

/** The nodes of one song on one layout. */
export interface BuiltSong {
  readonly deck: SongDeck;
  readonly path: SongPath;
  readonly key: KeyPath;
  /** One a stem; what it plays comes out of two nodes. */
  readonly stems: readonly (readonly GainNode[])[];
  setMaster(level: number, seconds: number): void;
  open(): void;
  fade(seconds: number): void;
  setCueLevel(level: number): void;
  setAudition(audition: CueAudition): void;
  close(): void;
}

export interface BuiltSongHost extends Pick<KeyPathHost, 'unavailable' | 'starved'> {
  /** How many outputs of the device can be heard now. */
  readonly openOutputs: number;
  heard(report: SongDeckReport): void;
}

/** Next to the band, the calls 6 dB above the click. The click peaks at full scale. */
const AUDITION_CLICK = 0.49;
const AUDITION_CALLS = 0.98;

export async function buildSong(
  context: BaseAudioContext,
  stages: KeyStages,
  { stems, sourceRate, makeUpGain, layout }: SongBuild,
  output: AudioNode,
  host: BuiltSongHost,
): Promise<BuiltSong> {
  const options = deckOptions({
    channels: [...stems.map(({ channels }) => channels), 1, 1],
    sourceRate,
    outputRate: context.sampleRate,
  });
  const deck = await createSongDeck(context, options, host.heard);
  const master = new GainNode(context);
  let isOpen = false;

  function createPath(): SongPath {
    try {
      return layout
        ? createRoutedPath(context, layout, master, output, host.openOutputs)
        : stereoPath(context, master, output);
    } catch (failure) {
      deck.close();
      throw failure;
    }
  }

  const path = createPath();
  const { straight, pitched, unpitched } = path.buses;
  const key = createKeyPath(context, stages, path, {
    ...host,
    isSounding: () => isOpen,
    setRate: (rate, how) => deck.send(rateCommand(options, rate, how)),
  });

  const isPitched = (group: string) => stems.some((stem) => stem.group === group && stem.pitched);
  const shiftedBus = (group: string) => (isPitched(group) ? pitched : unpitched);
  /** Leads one set of the deck's outputs to its buses. */
  function connectDeck(first: number, busOf: (group: string) => SongBus, cueBus: SongBus) {
    const levels = stems.map(({ group }, stem) => {
      const gain = new GainNode(context);
      deck.node.connect(gain, first + stem);
      busOf(group).connectStem(gain, group);
      return gain;
    });
    const auditions = [stems.length, stems.length + 1].map((cue) => {
      cueBus.connectCue(deck.node, first + cue);
      const audition = new GainNode(context, { gain: 0 });
      deck.node.connect(audition, first + cue).connect(cueBus.auditionInput);
      return audition;
    });
    return { levels, auditions };
  }
  const sets = [connectDeck(0, () => straight, straight), connectDeck(options.channels.length, shiftedBus, unpitched)];
  // The cues sound alike whichever mix plays.
  const audible = Math.min(1, 1 / makeUpGain);

  return {
    deck,
    path,
    key,
    stems: stems.map((_, stem) => sets.flatMap(({ levels }) => levels[stem] ?? [])),
    setMaster: (level, seconds) => fadeTo(context, master.gain, level * makeUpGain, seconds),
    open() {
      isOpen = true;
      for (const { gain } of [straight, pitched, unpitched]) fadeTo(context, gain.gain, 1, 0);
    },
    fade(seconds) {
      isOpen = false;
      for (const { gain } of [straight, pitched, unpitched]) crossTo(context, gain.gain, 0, seconds);
    },
    setCueLevel: path.setCueLevel,
    setAudition(audition) {
      const levels = [audition.click ? AUDITION_CLICK : 0, audition.calls ? AUDITION_CALLS : 0];
      for (const { auditions } of sets)
        for (const [cue, { gain }] of auditions.entries())
          fadeTo(context, gain, (levels[cue] ?? 0) * audible, SOFT_EDGE_SEC);
    },
    close() {
      deck.close();
      key.close();
      path.close();
      for (const { levels, auditions } of sets) for (const node of [...levels, ...auditions]) node.disconnect();
      master.disconnect();
    },
  };
}
