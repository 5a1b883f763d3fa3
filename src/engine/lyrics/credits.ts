import { creditDetailLines } from '../../shared/songs/lyrics/credit-lines';
import type { SongPackage } from '../../shared/songs/package/manifest';
import { CCLI_FADE_OUT_MS, CCLI_TOTAL_MS } from '../stack/licence-label';
import { createStageElement } from '../stack/stage-styles';
import { drawText } from './text/draw-words';

/** What is owed on the stage beside the song's own details. */
export interface SongCredits {
  readonly logoSrc: string | null;
  readonly licenceLine: string | null;
}

/** The brand's logo with the church's licence under it, and the song's own details. */
export function creditsFooter(page: Document, song: SongPackage, { logoSrc, licenceLine }: SongCredits): HTMLElement {
  const canvas = createStageElement(page, 'qx-lyric-credits');
  if (logoSrc) {
    const logo = page.createElement('img');
    logo.className = 'qx-lyric-credits-logo';
    logo.alt = '';
    logo.src = logoSrc;
    canvas.append(logo);
  }
  if (licenceLine) canvas.append(drawText(page, 'qx-lyric-credits-licence', licenceLine));
  const details = creditDetailLines(song);
  if (details.length > 0) canvas.append(drawText(page, 'qx-lyric-credits-details', details.join('\n')));
  return canvas;
}

/** How clearly the credits are seen: at the start of a play and at its end, as long as the licence on other slides. */
export function creditsOpacity(planSec: number, durationSec: number): number {
  const since = (sec: number) => Math.min(1, Math.max(0, (CCLI_TOTAL_MS - 1000 * sec) / CCLI_FADE_OUT_MS));
  return Math.max(since(planSec), durationSec > 0 ? since(durationSec - planSec) : 0);
}
