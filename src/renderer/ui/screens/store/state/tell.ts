import { dismissToast, showToast, type ToastKind } from '../../../window/toasts/toasts';

const ID = 'store-export';

/** The Store says one thing at a time. It is still said when the operator has gone elsewhere. */
export const tell = (kind: ToastKind, message: string): void => void showToast(kind, message, { id: ID });

/** Stands until the outcome takes its place. */
export const tellProgress = (message: string): void => void showToast('info', message, { id: ID, duration: 0 });

export const tellNothing = (): void => dismissToast(ID);
