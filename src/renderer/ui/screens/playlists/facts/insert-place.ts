import { insertPosition, runningOrder, serviceRoleCard } from '../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import type { ServiceRole } from '../../../../../shared/slides/service-role';

/** Where a new slide goes: "end" is before the post-service card, and after no slide is before the first card. */
export type InsertPlace =
  | { readonly kind: 'end' }
  | { readonly kind: 'after'; readonly slideId: string | null }
  | { readonly kind: ServiceRole }
  | { readonly kind: 'slideshow'; readonly slideshowId: string };

/** The same place in the main process's terms, as the rows stand now; without a position it finds its own. */
export interface InsertTarget {
  readonly position: number | null;
  readonly groupId: string | null;
  readonly serviceRole: ServiceRole | null;
}

export function insertTarget(rows: readonly SlideRow[], place: InsertPlace): InsertTarget {
  const target = { position: null, groupId: null, serviceRole: null };
  if (place.kind === 'slideshow') return { ...target, groupId: place.slideshowId };
  if (place.kind === 'after') return { ...target, position: insertPosition(rows, place.slideId) };
  return place.kind === 'end' ? target : { ...target, serviceRole: place.kind };
}

/** The gap that the new slide will fill: gap 0 is before the first card. Null for a slide inside a slideshow. */
export function gapOf(rows: readonly SlideRow[], place: InsertPlace): number | null {
  const { cards } = runningOrder(rows);
  const post = serviceRoleCard(rows, 'post');
  const end = post ? cards.indexOf(post) : cards.length;
  switch (place.kind) {
    case 'slideshow':
      return null;
    case 'pre':
      return 0;
    case 'post':
      return cards.length;
    case 'end':
      return end;
    case 'after': {
      if (place.slideId === null) return 0;
      const before = cards.findIndex(({ id }) => id === place.slideId);
      return before < 0 ? end : before + 1;
    }
  }
}
