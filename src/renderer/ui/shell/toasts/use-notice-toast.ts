import { useEffect } from 'react';
import { showToast, type ToastKind } from './toasts';

/** What a screen's store has to say in passing. */
export interface Notice {
  readonly kind: ToastKind;
  readonly message: string;
}

/** Raises each notice as a toast and tells the store, by `consume`, that it has been seen. */
export function useNoticeToast(
  notice: Notice | null,
  consume: () => void,
  { duration, id }: { readonly duration?: number; readonly id?: string } = {},
): void {
  useEffect(() => {
    if (!notice) return;
    showToast(notice.kind, notice.message, { ...(duration !== undefined && { duration }), ...(id && { id }) });
    consume();
  }, [notice, consume, duration, id]);
}
