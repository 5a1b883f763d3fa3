import { type ReactNode, StrictMode } from 'react';
import { render } from 'vitest-browser-react';
import '../kit/look/look';
import { keepKeyboardPlace } from '../window/top/keyboard-place';
import { frameView, type ViewFrameOptions } from './view-frame';

keepKeyboardPlace();

/**
 * Mounts a view as the frame does, over a bridge that answers what the test says. Press and type on what it finds by role,
 * label or text, as a person would: `await view.getByRole('button', { name: 'Save' }).click()`.
 */
export async function mountView(view: ReactNode, options?: ViewFrameOptions) {
  document.documentElement.dataset.bsTheme = 'dark';
  const { bridge, store, framed } = frameView(view, options);
  const screen = await render(<StrictMode>{framed}</StrictMode>);
  return Object.assign(screen, { bridge, shell: store });
}
