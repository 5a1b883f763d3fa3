import { showToast, type ToastKind } from '../../../window/toasts/toasts';

/** The screen says one thing at a time. */
export const tell = (kind: ToastKind, message: string): void => void showToast(kind, message, { id: 'downloads' });
