import { backgroundColourTitle } from '../../slides/look/colour-presets';
import { withTextPrefix } from '../../slides/look/text-title';
import type { Wording } from '../../words/wording';
import type { SlideRow } from './slide-row';

export type TitledRow = Pick<
  SlideRow,
  'slide_type' | 'background_color' | 'custom_title' | 'song' | 'product_title' | 'file_title'
>;

/** The one place where a slide is named. On its card a colour keeps its own name, which tells it from the others. */
export function slideDisplayTitle(
  row: TitledRow,
  fallback = 'Untitled',
  { onCard = false }: { readonly onCard?: boolean } = {},
): string {
  const own = row.custom_title?.trim();
  if (row.slide_type === 'background') return (!onCard && own) || backgroundColourTitle(row.background_color);
  return own || row.song?.title || row.song?.keepsake?.title || row.product_title || row.file_title || fallback;
}

/** A slide that is named by its words alone says so; a sound's words stand on its backdrop. */
export function cardTitle(row: TitledRow & Pick<SlideRow, 'text_content' | 'audio_background_type' | 'media_type'>) {
  const title = slideDisplayTitle(row, row.slide_type === 'group' ? 'Slideshow' : 'Untitled', { onCard: true });
  const isNamedByFile = row.product_title || row.file_title;
  const isSoundWithBackdrop = row.media_type === 'audio' && row.audio_background_type;
  return row.text_content && !isNamedByFile && !isSoundWithBackdrop ? withTextPrefix(title) : title;
}

/** An included playlist's slide before its details have come. A colour and a slideshow always have a name. */
export const hasNoNameYet = (row: TitledRow): boolean =>
  row.slide_type !== 'background' && row.slide_type !== 'group' && slideDisplayTitle(row, '') === '';

const LONGEST_LABEL = 80;

/** A slide in its slideshow's list: what it says, else what it is called. */
export function childLabel(row: TitledRow & Pick<SlideRow, 'text_content'>): Wording {
  const words = row.text_content?.replace(/\s+/g, ' ').trim();
  if (words) return { name: words.length > LONGEST_LABEL ? `${words.slice(0, LONGEST_LABEL - 1)}…` : words };
  const own = row.custom_title?.trim();
  if (own) return { name: own };
  return row.slide_type === 'background' ? { copy: 'Colour slide' } : { name: slideDisplayTitle(row) };
}
