/*
 * Wires one song's audio graph. The deck has an output for each stem and two more for the cues;
 * stems go through their own gains into the path's group inputs, and the pitched and unpitched
 * buses go through the key path back into the path. The master then passes the make-up gain on its
 * way out. The deck comes first, since all the rest hangs on its node, and whoever gets the song
 * must close it.
 */
import { crossTo, fadeTo, SOFT_EDGE_SEC } from '../../media/fade-to';
import type { CueAudition } from '../../players/song-controls';
import { deckOptions, rateCommand } from '../deck/deck-options';
import { createSongDeck, type SongDeck, type SongDeckReport } from '../deck/song-deck';
import type { KeyStages } from '../key-shift/key-stages';
import { createRoutedPath } from '../routing/routed-path';
import type { SongOutputLayout } from '../routing/song-output-layout';
import { type SongPath, stereoPath } from '../routing/song-path';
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
  /**
   * Decides for the whole group: one pitched stem takes its group's others along to the pitched
   * bus.
   */
  readonly pitched: boolean;
  readonly channels: number;
}

/** The nodes of one song on one layout. */
export interface BuiltSong {
  readonly deck: SongDeck;
  readonly path: SongPath;
  readonly key: KeyPath;
  readonly master: GainNode;
  /** One a stem. */
  readonly stems: readonly GainNode[];
  open(): void;
  fade(seconds: number): void;
  setCueLevel(level: number): void;
  setAudition(audition: CueAudition): void;
  close(): void;
}

export interface BuiltSongHost extends Pick<KeyPathHost, 'unavailable' | 'starved'> {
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
  // The same options later turn a rate into the deck's command, so they must be those it was
  // created with. The two single channels at the end are the click and the calls.
  const options = deckOptions({
    channels: [...stems.map(({ channels }) => channels), 1, 1],
    sourceRate,
    outputRate: context.sampleRate,
  });
  const deck = await createSongDeck(context, options, host.heard);
  // Outputs are numbered as the channels were listed: with 4 stems, 0 to 3 are stems, 4 is the
  // click and 5 the calls.
  const [clickOutput, callsOutput] = [stems.length, stems.length + 1];
  const buses = { pitched: new GainNode(context), unpitched: new GainNode(context) };
  const master = new GainNode(context);
  const makeUp = new GainNode(context, { gain: makeUpGain });
  let isOpen = false;

  function createPath(): SongPath {
    const ends = { buses, master, output };
    try {
      return layout ? createRoutedPath(context, layout, ends) : stereoPath(ends);
    } catch (failure) {
      // The caller gets no song to close when the routing fails, so the deck that already exists
      // is closed here.
      deck.close();
      throw failure;
    }
  }

  const path = createPath();
  master.connect(makeUp).connect(path.fromMaster);
  // Until `open`, the key path takes the song as silent and switches to a key stage without a soft
  // edge.
  const key = createKeyPath(
    context,
    stages,
    { buses, to: path.fromBuses, channels: layout?.channels ?? 2 },
    { ...host, isSounding: () => isOpen, setRate: (rate) => deck.send(rateCommand(options, rate)) },
  );

  const isPitched = (group: string) => stems.some((stem) => stem.group === group && stem.pitched);
  const stemGains = stems.map(({ group }, stem) => {
    const gain = new GainNode(context);
    deck.node.connect(gain, stem).connect(path.groupInput(group, isPitched(group) ? 'pitched' : 'unpitched'));
    return gain;
  });

  // A path without a cue input leaves the cues to the audition gains below, which start at 0.
  if (path.cueInput) for (const cue of [clickOutput, callsOutput]) deck.node.connect(path.cueInput, cue);
  const [click, calls] = [clickOutput, callsOutput].map((cue) => {
    const gain = new GainNode(context, { gain: 0 });
    deck.node.connect(gain, cue).connect(path.auditionInput);
    return gain;
  });
  // The cues sound alike whichever mix plays.
  const audible = Math.min(1, 1 / makeUpGain);

  return {
    deck,
    path,
    key,
    master,
    stems: stemGains,
    open() {
      isOpen = true;
      for (const { gain } of [buses.pitched, buses.unpitched]) fadeTo(context, gain, 1, 0);
    },
    fade(seconds) {
      // Set before the buses reach 0: the key path counts the song as silent from the start of the
      // fade.
      isOpen = false;
      for (const { gain } of [buses.pitched, buses.unpitched]) crossTo(context, gain, 0, seconds);
    },
    setCueLevel: path.setCueLevel,
    // With a make-up gain of 2 the click gets 0.49 × 0.5 = 0.245; with 0.5 the factor stops at 1
    // and it gets 0.49, so neither cue is raised above its constant.
    setAudition(audition) {
      if (click) fadeTo(context, click.gain, audition.click ? AUDITION_CLICK * audible : 0, SOFT_EDGE_SEC);
      if (calls) fadeTo(context, calls.gain, audition.calls ? AUDITION_CALLS * audible : 0, SOFT_EDGE_SEC);
    },
    close() {
      deck.close();
      // Before the buses are disconnected below: the key path takes them off a lent stage by name,
      // which throws for a connection that is already gone.
      key.close();
      path.close();
      for (const node of [...stemGains, click, calls, buses.pitched, buses.unpitched, master, makeUp])
        node?.disconnect();
    },
  };
}
