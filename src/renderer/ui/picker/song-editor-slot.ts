import type { ComponentType } from 'react';

/** The Song Editor on an arrangement that isn't saved yet. */
export interface NewArrangement {
  readonly songId: string;
  readonly onClose: () => void;
}

/** The one place that names it. Until it does, a song is offered with the arrangements that it has. */
export const newArrangementSlot: { readonly Editor?: ComponentType<NewArrangement> } = {};
