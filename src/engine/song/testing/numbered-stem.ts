import { type Planes, silence } from '../planes';
import type { StemFile } from '../stems/stem-file';

/** A mono stem whose every frame holds its own number, so that what is heard tells where it was recorded. */
export function numberedStem({ length = 2 ** 24, sampleRate = 48_000 } = {}): StemFile {
  return {
    sampleRate,
    length,
    channelCount: 1,
    async read(start, count): Promise<Planes> {
      const planes = silence(1, count);
      for (const plane of planes) {
        for (let frame = 0; frame < count; frame += 1) {
          const recorded = start + frame;
          plane[frame] = recorded >= 0 && recorded < length ? recorded : 0;
        }
      }
      return planes;
    },
    close: () => undefined,
  };
}
