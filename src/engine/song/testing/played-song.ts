import type { StripItem } from '../../../shared/playback/song-on-air';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createFedSong } from '../feed/fed-song';
import type { SongNodes } from '../graph/song-nodes';
import { silence } from '../planes';
import type { OpenSong } from '../transport/song-files';
import { createSongTransport, type SongTransport } from '../transport/song-transport';
import { deckNodes, type PlayedRun, RATE } from './deck-nodes';
import { numberedStem } from './numbered-stem';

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
  const { nodes, pass, dips } = deckNodes();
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

  return Object.assign(transport, { nodes, told, dips, pass, pad: nodes.pad.told });
}
