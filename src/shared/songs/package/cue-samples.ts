import { child } from './issue';
import type { SongPackage } from './manifest';

/** A sound file the package itself carries for its click or its spoken cues, and the field that names it. */
export interface CueSampleFile {
  field: string;
  file: string;
}

/** Packages normally carry none: the application has its own click and voices. */
export function cueSampleFiles({ cues }: Pick<SongPackage, 'cues'>): CueSampleFile[] {
  const { samples: clicks } = cues.click;
  const files: CueSampleFile[] = [];
  if (clicks !== undefined) {
    files.push({ field: 'cues.click.samples.low', file: clicks.low });
    files.push({ field: 'cues.click.samples.high', file: clicks.high });
  }
  for (const [word, file] of Object.entries(cues.voice.samples ?? {})) {
    files.push({ field: child('cues.voice.samples', word), file });
  }
  return files;
}
