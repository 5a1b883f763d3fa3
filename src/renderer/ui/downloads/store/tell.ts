import { showToast, type ToastKind } from '../../shell/toasts/toasts';

/** The screen says one thing at a time. */
export const tell = (kind: ToastKind, message: string): void => void showToast(kind, message, { id: 'downloads' });
