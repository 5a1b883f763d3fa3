/*
 * Builds a song slide from the full-band fixture and opens a real song player on it, for tests
 * that look at words, events and sound. `songSlide` makes the slide, and `openSong` puts it into a
 * slot, sets the placement and begins to prepare it. The sound is judged by what the slot puts
 * out, as a pitch or a level, and the words by what stands in the container.
 */
import type { SongMixes } from '../../../../shared/playback/song-on-air';
import { fullBandSong } from '../../../../shared/songs/package/fixtures/full-band';
import { read, type SlotArrangement } from '../../../../shared/songs/slide/song-slot';
import { preparedSlide } from '../../../../shared/testing/prepared-slide';
import { createPitchEngine } from '../../../pitch/pitch-engine';
import { hearTone } from '../../../pitch/testing/tone';
import { measureLevels } from '../../../testing/measure-levels';
import type { EngineHost } from '../../protocol';
import { clickOf, eventsOf, openSlot, wait } from '../../testing/slot';
import { createSongPlayer } from '../song-player';

export { clickOf, wait };

export interface SongSetting {
  readonly arrangement?: Partial<SlotArrangement>;
  readonly mixes?: SongMixes;
  /** Where the stems lie in the page's folder. */
  readonly folder?: string;
  /**
   * `muted` in here decides whether the song is heard or only counted by a clock.
   */
  readonly host?: Partial<EngineHost>;
}

/** The verse of a song, then its chorus. */
export function songSlide({ arrangement, mixes, folder = '' }: SongSetting = {}) {
  // The ids are the section ids, so a test can name an item without looking it up.
  const items = ['verse-1', 'chorus'].map((sectionId) => ({ id: sectionId, sectionId, padAfter: false }));
  const id = crypto.randomUUID();
  // Only passes through `read`; the slide below gets the two items above in its place, or what the
  // setting's arrangement puts over them.
  const own = { items: [{ id, sectionId: 'verse-1' }], groups: {}, stems: {}, master: 1 };
  const content = read({ songId: fullBandSong.id, fileId: 'package', arrangement: own });
  return preparedSlide({
    slideType: 'song',
    mediaType: 'stems',
    song: {
      content: content && {
        ...content,
        arrangement: { items, groups: {}, stems: {}, master: 1, ...arrangement },
      },
      download: {
        fileId: 'package',
        song: fullBandSong,
        mixes: mixes ?? { hasSimple: true, hasFull: true },
        recordingEndSec: 50,
        membersUrl: `/${folder}`,
      },
      durationSec: 34,
      credits: { logoImage: null, licenceLine: null },
      display: { linesPerPage: 4, chords: 'off', musiciansView: 'pages' },
      lyricSpelling: null,
      plays: { songDownloads: null },
      padUrl: null,
      padKey: null,
      padLevel: 1,
    },
  });
}

/** A player that prepares a song, in a slot of its own. */
export function openSong(setting: SongSetting = {}) {
  const { context, container, log, output, record } = openSlot(setting.host);
  const slide = songSlide(setting);
  const player = createSongPlayer(context, slide, createPitchEngine({ log }));
  // Placement is set before `prepare`, so that it is known when the song opens.
  player.setPlacement?.({ main: 'stereo', splitTrack: 'stereo' });
  // Not awaited, so that a test can act on the player while the song is still opening; `ready` is
  // there for those that want it open.
  const ready = player.prepare(slide, context);
  return {
    player,
    slide,
    ready,
    events: eventsOf(player),
    record,
    /** What the log was told of the song's faults. */
    faults: () => log.lines.filter(({ level }) => level !== 'event').map(({ name }) => name),
    /** How the page begins that was shown last. */
    words: () => [...container.querySelectorAll('.qx-lyric-main')].at(-1)?.textContent?.slice(0, 12),
    /** The pitch that sounds. */
    async hertz() {
      // Records half a second of sound and finds the tone in that, so the song must already be
      // playing.
      const recording = await record();
      await wait(500);
      return hearTone(await recording.stop(), context.audioContext.sampleRate).hz;
    },
    // Rounded to three decimals, so that levels can be compared as plain numbers; NaN if nothing
    // was measured.
    level: async () => Number((await measureLevels(output, 1))[0]?.toFixed(3)),
  };
}
