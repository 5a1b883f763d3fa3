/*
 * Checks the order in which the areas hear of a completed file, and that a throw in one does not
 * keep it from the next. Each listener writes its name and the id it got into one shared list, so
 * a single comparison shows both order and arguments. Two listeners throw: one called directly by
 * the download manager, one in the later turn.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { openDownloads } from '../../downloads/testing/open-downloads';
import { composeLandedFiles } from './landed-files';

// The file "a" turns out to be the song "grace", so the last two entries carry the song's id and
// not the file's.
it('tells every area of a downloaded file, in order and though one of them fails, and of a song once it has landed', async () => {
  const downloads = openDownloads();
  const told: string[] = [];
  const hears = (who: string) => (fileId: string) => void told.push(`${who}: ${fileId}`);
  composeLandedFiles(downloads, {
    downloads,
    playback: {
      takeServiceMusic: hears('service music'),
      takeFile: hears('service'),
      takeSlides: () => void told.push('slides'),
    },
    cloud: {
      shapes: {
        fileLanded() {
          throw new Error('disk I/O error');
        },
      },
    },
    songs: {
      fullMixes: { fileLanded: hears('full mixes'), songLanded: hears('full mixes of the song') },
      arrive(fileId) {
        told.push(`arrival: ${fileId}`);
        return 'grace';
      },
      convert: hears('conversion'),
    },
    playlists: {
      pads: {
        onSongLanded(songId) {
          told.push(`pads: ${songId}`);
          throw new Error('disk I/O error');
        },
      },
    },
  });
  await downloads.queue('a');
  // What follows a song's landing runs in a setImmediate of its own; this turn is queued behind
  // it.
  await nextTurn();
  expect(told).toEqual([
    ...['service: a', 'full mixes: a', 'arrival: a', 'conversion: a', 'slides'],
    ...['pads: grace', 'full mixes of the song: grace'],
  ]);
  // One failure comes from the cloud's listener, the other from the pads.
  expect(downloads.log.lines.filter(({ name }) => name === 'downloads.listener.failed')).toHaveLength(2);
});
