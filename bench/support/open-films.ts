import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { makeFilm } from '../../src/renderer/ui/engine/testing/media-fixtures';
import { openRealPage } from '../../src/renderer/ui/engine/testing/real-page';

type Counted = 'crossfadeSlides' | 'crossfadeElements' | 'framesToCut';

/** A page in full HD that plays two films, and counts frames in the way that it is asked to. */
export async function openFilms() {
  const { page, module, folder, close } = await openRealPage<Record<Counted, () => Promise<number>>>(
    pathToFileURL('src/renderer/ui/engine/slide-engine/testing/shown-frames.ts'),
  );
  await page.setViewportSize({ width: 1920, height: 1080 });
  for (const name of ['first', 'second']) await makeFilm(join(folder, `${name}.mp4`), { seconds: 10 });
  return { count: (what: Counted) => module.evaluate((films, what) => films[what](), what), close };
}
